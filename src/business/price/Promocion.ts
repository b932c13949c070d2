import { leerLista, leerTexto } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'

const COLUMNAS_REGLA = {
  id: columna.texto(),
  /** UUID of the product: its number may differ from till to till. */
  idProducto: columna.referencia('id_producto'),
  modo: columna.opcion(['porcentaje', 'precioFijo']),
  /** Percentage, or what the customer pays for one. */
  valor: columna.numero(),
}

export const COLUMNAS_PROMOCION = {
  titulo: columna.texto(),
  tipo: columna.opcion(['porcentaje', 'monto', 'nxm']),
  /** Percentage, amount off the unit price, or the N of "N for the price of one"; its rules go before it. */
  valor: columna.numero(),
  alcance: columna.opcion(['productos', 'departamento', 'todos']),
  idDepartamento: columna.referencia('id_departamento'),
  idsProductos: {
    nombre: 'ids_productos',
    leer: (valor: unknown): readonly string[] => leerLista(valor).map(leerTexto),
    escribir: (ids: readonly string[]) => ids,
  },
  /** One for each product that has an offer of its own. */
  reglas: columna.lista(COLUMNAS_REGLA, 'items'),
  prioridad: columna.numero(),
  desde: columna.fecha(),
  hasta: columna.fecha(),
  apagada: columna.siNo(),
}

/** A season or campaign: what costs less, from when until when. */
export type Promocion = RegistroDe<typeof COLUMNAS_PROMOCION>
export type ReglaProductoPromocion = Promocion['reglas'][number]
export type ModoRegla = ReglaProductoPromocion['modo']
