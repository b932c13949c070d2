/*
 * Supplies reminders for the user's own pending tasks, from the start of today to nine days ahead,
 * skipping those yaLoSabe reports as known.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import type { FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { esParaMi } from '../exigirSuyo'
import { momentoDe, obtenerListaTareas } from '../ListaTareas'
import { yaLoSabe } from '../yaLoSabe'
import { cuandoTexto } from './textosTarea'

/** At its hour, to whom it is for; the day after it is no news any more. */
export const recordatorioTareas: FuenteRecordatorios = async ahora => {
  // Checked before the list is touched, as there may be no open database to load it from.
  if (!moduloEnUso('tareas') || !baseLocalAbierta()) return []
  const lista = obtenerListaTareas()
  await lista.carga
  const desde = inicioDelDia(ahora)
  // On 10 March the window ends on 19 March at 00:00, that moment included.
  const hasta = sumarDias(desde, 9)
  return lista.todos.flatMap(tarea => {
    const momento = momentoDe(tarea)
    if (!momento || tarea.estado !== 'PENDIENTE' || !esParaMi(tarea.persona)) return []
    // A recurring task is checked under its series, any other under its own UUID.
    if (momento < desde || momento > hasta || yaLoSabe(tarea, tarea.serie || tarea.idUuid, momento)) return []
    return {
      clave: `tarea:${tarea.idUuid}`,
      momento,
      hasta: sumarDias(momento, 1),
      titulo: `Tarea: ${tarea.titulo}`,
      cuerpo: tarea.descripcion || cuandoTexto(tarea),
      ruta: `/crm-tareas?id=${tarea.idUuid}`,
    }
  })
}
