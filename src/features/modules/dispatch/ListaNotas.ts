import type { ConVenta } from '#business/document/conVentas'
import { encargoConVenta } from '#business/document/encargoConVenta'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { totalAcordado } from '#business/price/totalAcordado'
import { leerRealFlexible } from '#data/database/valores'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaNotas: RegistrosNube<NotaDespacho>
  }
}

const COLUMNAS_RENGLON = {
  articulo: columna.referencia('id_producto'),
  variante: columna.referencia('id_variante'),
  nombre: columna.texto(),
  cantidad: columna.numero(),
  /** What the customer pays for one; its row keeps that as the catalogue does. */
  precio: {
    nombre: 'precio_unitario',
    leer: (neto: unknown): number => precioConIva(leerRealFlexible(neto) ?? 0),
    escribir: precioSinIva,
  },
}

const COLUMNAS_NOTA = {
  folio: columna.texto(),
  despachador: columna.texto('nombre_despachador'),
  cliente: columna.texto('nombre_cliente'),
  renglones: columna.lista(COLUMNAS_RENGLON),
  estado: columna.opcion(['pendiente', 'cobrada', 'cancelada']),
  venta: columna.referencia('id_venta'),
  sucursal: columna.referencia('id_sucursal'),
  nota: columna.texto(),
  fecha: columna.fecha(),
}

/** What somebody gathered at a counter, to be paid at the till. */
export type NotaDespacho = RegistroDe<typeof COLUMNAS_NOTA>
export type RenglonNota = NotaDespacho['renglones'][number]

export const totalDeNota = ({ renglones }: Pick<NotaDespacho, 'renglones'>): number =>
  totalAcordado(renglones)

/** The code has no room for names that the catalogue knows: one that this till hears of later is named then. */
export const nombreDeRenglon = ({ articulo, nombre }: RenglonNota): string =>
  nombre || buscar('ListaArticulos').porUuid(articulo)?.nombre || 'Artículo'

export const folioDeNota = (idUuid: string): string => idUuid.slice(0, 8).toUpperCase()

export const obtenerNotas = () =>
  obtener(
    'ListaNotas',
    () =>
      new RegistrosNube<NotaDespacho>({
        tabla: 'notas_despacho',
        tipo: 'nota_despacho',
        titulo: 'Nota de despacho',
        nombre: ({ folio }) => `Nota ${folio}`,
        sinNumero: true,
        ...describir(COLUMNAS_NOTA),
      }),
  )

/** What a dispatcher's screen shows; whether it is his own, `recibirNota` tells. */
export const esCodigoDeNota = (texto: string): boolean => texto.startsWith('TDRA-DESP')

export const notasConVenta: ConVenta = {
  ...encargoConVenta('nota_despacho', obtenerNotas, {
    vendido: venta => ({ estado: 'cobrada' as const, venta: venta.idUuid }),
    abierto: { estado: 'pendiente', venta: '' },
  }),
  codigo: {
    es: esCodigoDeNota,
    cobrar: async texto => (await import('./till/leerNota')).cobrarCodigoDeNota(texto),
  },
}
