import type { AbonoCobrado } from '#business/document/AbonoVenta'
import { exigirBase } from '#data/database/BaseLocal'
import { leerJson, leerObjeto } from '#data/database/valores'
import { abonoCobradoDesdeFila } from '../filasAbono'

/** Payments that were taken off a tape: no other list has them, and whoever looks into the history asks who did it. */
export async function leerQuitadosDeCinta(): Promise<AbonoCobrado[]> {
  const filas = await exigirBase().consultar<{ id: string; json: string }>(
    `SELECT id, json FROM sync_hecho WHERE tabla = 'abonos' AND borradoEn IS NOT NULL
       AND json ->> '$.anulacion' IS NOT NULL AND coalesce(json ->> '$.grupo', '') <> ''`,
  )
  return filas.map(({ id, json }) =>
    abonoCobradoDesdeFila({ ...leerObjeto(leerJson(json)), id, eliminado: 'S' }),
  )
}
