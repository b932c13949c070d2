import { baseLocalAbierta } from './BaseLocal'

const conTrabajo = [
  'articulo_cache',
  'cliente_cache',
  'venta_local',
  'catalogo_local',
  'abono_local',
  'ingreso_local',
  // The wizard of a first day leaves its settings there, and the program notes by itself who is here.
  "outbox WHERE op NOT LIKE 'configuracion.%' AND op NOT IN ('persona.guardar', 'medio.subir')",
]

/** Whether anybody has worked in the open business yet. */
export async function hayTrabajo(): Promise<boolean> {
  const sql = conTrabajo.map(tabla => `EXISTS (SELECT 1 FROM ${tabla})`).join(' OR ')
  const filas = await baseLocalAbierta()?.consultar(`SELECT ${sql} AS hay`)
  return filas?.[0]?.hay === 1
}
