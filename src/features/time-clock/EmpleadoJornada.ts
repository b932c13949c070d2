import { columna, type RegistroDe } from '#data/records/columna'

export const COLUMNAS = {
  nombre: columna.texto(),
  idSucursal: columna.referencia('id_sucursal'),
  /** He left the shop: his hours stay. */
  oculto: columna.oculto(),
}

/** Somebody whose working hours are kept. */
export type EmpleadoJornada = RegistroDe<typeof COLUMNAS>
