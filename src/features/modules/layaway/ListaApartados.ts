import { nombreVisible } from '#business/customer/textosCliente'
import { nacimientoDe } from '#data/database/ids'
import { columna, describir, type RegistroDe } from '#data/records/columna'
import { RegistrosNube } from '#data/records/RegistrosNube'
import { TipoEncargo } from '#features/pos/TipoEncargo'
import { buscar, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    ListaApartados: RegistrosNube<Apartado>
  }
}

const LINEA = {
  nombre: columna.texto(),
  /** Of the first line, which names the customer and all that he pays. */
  total: columna.numero(),
  articulo: columna.referencia('id_producto'),
  variante: columna.referencia('id_variante'),
  cantidad: columna.numero(),
  /** What he pays for one. */
  precio: columna.numero(),
}

const COLUMNAS = {
  estado: columna.opcion(['abierto', 'entregado', 'cancelado']),
  cliente: columna.referencia('id_cliente'),
  anticipo: columna.numero(),
  total: columna.numero(),
  notas: columna.texto(),
  /** Where its goods lie. */
  sucursal: columna.referencia('id_sucursal'),
  lineas: columna.lista(LINEA),
  /** When it was handed over or cancelled. */
  movido: columna.fecha('fecha_estado'),
}

/** Goods that were put aside for a customer, who has paid a part of them. */
export type Apartado = RegistroDe<typeof COLUMNAS>

export const clienteDe = ({ cliente, lineas }: Apartado): string => {
  const conocido = cliente && buscar('ListaClientes').porUuid(cliente)
  return conocido ? nombreVisible(conocido) : (lineas[0]?.nombre ?? '')
}

/** Its UUID tells the day; those of early versions had others. */
export const fechaDe = ({ idUuid }: Apartado): Date | undefined => nacimientoDe(idUuid)

/** What was put aside: one that came from elsewhere may only tell what it comes to. */
export const articulosDe = ({ lineas, total }: Apartado) =>
  lineas.length > 1 ? lineas.slice(1) : [{ nombre: 'Apartado', cantidad: 1, precio: total }]

export const obtenerApartados = () =>
  obtener(
    'ListaApartados',
    () =>
      new RegistrosNube<Apartado>({
        tabla: 'apartados',
        tipo: 'apartado',
        titulo: 'Apartado',
        nombre: clienteDe,
        ...describir(COLUMNAS),
      }),
  )

export const apartados = new TipoEncargo<Apartado>({
  tipo: 'apartado',
  lista: obtenerApartados,
  nombrar: apartado => `Apartado de ${clienteDe(apartado)}`,
  seVende: apartado => ({
    cliente: apartado.cliente,
    nombreCliente: clienteDe(apartado),
    lineas: articulosDe(apartado),
  }),
  abierto: { estado: 'abierto' },
  vendido: () => ({ estado: 'entregado', movido: new Date() }),
  cancelado: 'cancelado',
  aparta: { modulo: 'apartado', como: apartado => ({ ...apartado, para: () => clienteDe(apartado) }) },
})
