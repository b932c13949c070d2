import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { fechaDeUuid } from '#data/database/ids'
import type { FuenteRecordatorios } from '#features/notifications/Recordatorio'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { inicioDelDia, sumarDias } from '../agenda/diasCalendario'
import { esParaMi } from '../exigirSuyo'
import { momentoDe, obtenerListaTareas, type Tarea } from '../ListaTareas'
import { cuandoTexto } from './textosTarea'

/** Its hour was over when it was noted, as where nobody chose one: whoever did that knows of it. */
const yaLaSabe = ({ idUuid, serie, creador }: Tarea, momento: Date) =>
  creador !== '' && obtenerListaUsuarios().esMio(creador) && momento <= fechaDeUuid(serie || idUuid)

/** At its hour, to whom it is for; the day after it is no news any more. */
export const recordatorioTareas: FuenteRecordatorios = async ahora => {
  if (!moduloEnUso('tareas') || !baseLocalAbierta()) return []
  const lista = obtenerListaTareas()
  await lista.carga
  const desde = inicioDelDia(ahora)
  const hasta = sumarDias(desde, 9)
  return lista.todos.flatMap(tarea => {
    const momento = momentoDe(tarea)
    if (!momento || tarea.estado !== 'PENDIENTE' || !esParaMi(tarea.persona)) return []
    if (momento < desde || momento > hasta || yaLaSabe(tarea, momento)) return []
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
