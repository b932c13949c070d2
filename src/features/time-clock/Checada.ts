import { columna, type RegistroDe } from '#data/records/columna'

export const COLUMNAS = {
  idEmpleado: columna.referencia('id_empleado'),
  idSucursal: columna.referencia('id_sucursal'),
  tipo: columna.opcion(['entrada', 'salida']),
  /** By the clock of the till where it was made. */
  horaEquipo: columna.fecha('hora_equipo'),
  /** When the cloud heard of it, by its own clock. */
  horaServidor: columna.fecha('hora_servidor'),
  /** Whoever runs the shop wrote it down for somebody who had forgotten it. */
  anotadaPor: columna.texto('anotada_por'),
}

/** Somebody came or went. */
export type Checada = RegistroDe<typeof COLUMNAS>
