import { uuidDeNombre } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosConfiguracion } from '#data/records/RegistrosConfiguracion'
import { vendeParaAutos } from '#features/autoparts/vendeParaAutos'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaCambios: RegistrosConfiguracion<Cambio>
    ListaIncompatibilidades: RegistrosConfiguracion<Incompatibilidad>
  }
}

const LINEA = {
  /** Of what came back: which piece of the ticket it was, see `loQueTiene`. */
  de: columna.texto(),
  articulo: columna.referencia(),
  variante: columna.referencia(),
  nombre: columna.texto(),
  cantidad: columna.numero(),
  /** What the customer paid for one, or pays now. */
  precio: columna.numero(),
  /** The same without VAT, and what one cost the shop. */
  sinIva: columna.numero('sin_iva'),
  costo: columna.numero(),
  /** Who sold it, by which campaign, and what one cost less than on the price list. */
  vendedor: columna.texto(),
  promocion: columna.referencia(),
  rebajado: columna.numero(),
  /** Out of which batches it went, or into which it came back, as a producer is paid for his. */
  lotes: columna.lista({
    lote: columna.referencia(),
    cantidad: columna.numero(),
    costo: columna.numero(),
    /** What its customer paid for one, whatever he got back for it. */
    pagado: columna.numero(),
  }),
}
export type LineaCambio = RegistroDe<typeof LINEA> extends infer R ? Omit<R, 'idUuid'> : never

const FORMAS = {
  efectivo: 'Reembolso en efectivo',
  tarjeta: 'Reembolso a su tarjeta',
  transferencia: 'Reembolso por transferencia',
  abono_cuenta_taller: 'Abonar a saldo a favor del taller',
  mano_a_mano: 'Mano a mano',
} as const

/** Only who sells car parts has workshops as customers. */
export const nombreForma = (forma: keyof typeof FORMAS): string =>
  forma === 'abono_cuenta_taller' && !vendeParaAutos() ? 'Abonar a su saldo a favor' : FORMAS[forma]

const COLUMNAS = {
  fecha: columna.fecha(),
  /** Where the customer came; empty: to the first branch. */
  sucursal: columna.referencia('id_sucursal'),
  folio: columna.texto(),
  idVenta: columna.referencia('id_venta'),
  folioVenta: columna.texto('folio_venta'),
  cliente: columna.referencia('id_cliente'),
  nombreCliente: columna.texto('nombre_cliente'),
  entro: columna.lista(LINEA),
  /** The numbers of what came back, one a line: since then it may have been moved, or sold and brought back again. */
  seriesQueEntraron: columna.texto('series_entraron'),
  salio: columna.lista(LINEA),
  /** What came back can't be sold again. */
  danada: columna.siNo(),
  /** Which of its documents moved goods, as "entrada salida", or "nada"; older ones don't tell. */
  movio: columna.texto(),
  forma: columna.opcion(Object.keys(FORMAS) as [keyof typeof FORMAS]),
  /** The money that he got back; older ones don't tell, it was all in that form. */
  devuelto: columna.lista({
    forma: columna.opcion(['EFECTIVO', 'TARJETA', 'TRANSFERENCIA']),
    monto: columna.numero(),
  }),
  motivo: columna.texto(),
  autorizo: columna.texto(),
  /** On which device it was done; older ones don't tell. */
  equipo: columna.texto('origen_equipo_id'),
}

/** What a customer brought back, and what he got for it. */
export type Cambio = RegistroDe<typeof COLUMNAS>

export const obtenerCambios = () =>
  obtener(
    'ListaCambios',
    () =>
      new RegistrosConfiguracion<Cambio>({
        entrada: 'cambio',
        tipo: 'cambio',
        titulo: 'Cambio o devolución',
        nombre: ({ folio }) => folio,
        claves: { venta: ({ idVenta }) => [idVenta] },
        sinNumero: true,
        ...describir(COLUMNAS),
      }),
  )

const DE_VEHICULO = {
  fecha: columna.fecha(),
  articulo: columna.referencia('id_producto'),
  nombre: columna.texto(),
  vehiculo: columna.texto(),
  motivo: columna.texto(),
  folioVenta: columna.texto('folio_venta'),
}

/** A part that didn't fit a vehicle: the next customer needn't find out. */
export type Incompatibilidad = RegistroDe<typeof DE_VEHICULO>

export const obtenerIncompatibilidades = () =>
  obtener(
    'ListaIncompatibilidades',
    () =>
      new RegistrosConfiguracion<Incompatibilidad>({
        entrada: 'incompatibilidad',
        tipo: 'incompatibilidad',
        titulo: 'Incompatibilidad',
        nombre: ({ nombre, vehiculo }) => `${nombre} ✕ ${vehiculo}`,
        sinNumero: true,
        ...describir(DE_VEHICULO),
      }),
  )

/** What came in and what goes out are two documents of the warehouse. */
export const documentosDe = (cambio: Pick<Cambio, 'idUuid'>) => ({
  entrada: uuidDeNombre(`cambio:entra:${cambio.idUuid}`),
  salida: uuidDeNombre(`cambio:sale:${cambio.idUuid}`),
})
