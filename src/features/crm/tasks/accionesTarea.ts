/*
 * Carries out what the user does to an existing task or series: settle it, add a note, move it,
 * link a sheet, or stop a series. Each write hands the list a changed copy together with the row
 * it was made from. The functions that return a boolean ask first and return true only after
 * saving, so false means the user backed out and nothing was written. The success notice comes
 * after the save, so a failed one doesn't announce success.
 */
import { makeAutoObservable } from 'mobx'
import { folioDeUuid } from '#data/database/ids'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { esperaInternet } from '#data/sync/operaciones'
import { tienePermiso } from '#nav/access/permisos'
import { avisarHecho } from '#ui/dialogs/avisos'
import { confirmarSiNo, elegirFecha, elegirHora } from '#ui/dialogs/dialogos'
import { fechaCorta, fechaIso, formatearHora } from '#ui/text/formato'
import { avisarPorSubir } from '../avisarPorSubir'
import { obtenerSeriesTareas, type SerieTareas } from '../ListaSeriesTareas'
import { momentoDe, notaNueva, obtenerListaTareas, type Tarea } from '../ListaTareas'
import { elegirHoja } from '../sheets/elegirHoja'

export const puedeLiquidar = () => tienePermiso('acc.tareas.liquidar')
export const puedeCrearTareas = () => tienePermiso('acc.tareas.crear')

/** True once it is settled. */
export async function liquidar(tarea: Tarea): Promise<boolean> {
  if (
    !(await confirmarSiNo('Liquidar tarea', `¿Marcar "${tarea.titulo}" como liquidada?`, { si: 'Liquidar' }))
  )
    return false
  // Checked after the dialog, since the permission may have changed while it was open.
  if (!puedeLiquidar()) throw new ErrorExplicado('No puedes liquidar tareas')
  await obtenerListaTareas().guardar({ ...tarea, estado: 'COMPLETADA', completadaEn: new Date() }, tarea)
  // The task is already saved at this point; only the wording differs, telling whoever waits for
  // the network that the upload comes later.
  if (esperaInternet()) avisarPorSubir('Tarea liquidada', 'Se sincronizará al volver la red')
  else avisarHecho('Tarea liquidada')
  return true
}

/** What somebody writes about a task. */
export class NotaEnCurso {
  texto = ''

  /**
   * Holds the task's UUID, not the task itself, so that saving starts from the row as it is then.
   */
  constructor(private tarea: string) {
    // The UUID never changes, so it isn't observed; autoBind lets the methods be handed over as
    // event handlers.
    makeAutoObservable<this, 'tarea'>(this, { tarea: false }, { autoBind: true })
  }

  escribir(texto: string) {
    this.texto = texto
  }

  async guardar(): Promise<void> {
    const texto = this.texto.trim()
    const lista = obtenerListaTareas()
    const tarea = lista.porUuid(this.tarea)
    // A blank note, or a task no longer in the list, saves nothing and leaves the text as it was.
    if (!texto || !tarea) return
    // The note is appended to the notes of the row just looked up, so those added while this one
    // was being written are kept.
    await lista.guardar({ ...tarea, notas: [...tarea.notas, notaNueva(texto, nombreUsuario())] }, tarea)
    // Emptied only after the save, so a failure leaves the text for another try.
    this.escribir('')
    avisarHecho('Nota agregada')
  }

  /** Who leaves says what becomes of it. */
  async preguntar(): Promise<void> {
    if (!this.texto.trim()) return
    const si = await confirmarSiNo('Nota sin guardar', '¿Agregar a la tarea la nota que escribiste?', {
      si: 'Guardar nota',
      no: 'Descartar',
    })
    // A "no" writes nothing to the task; the text itself isn't emptied here.
    if (si) await this.guardar()
  }
}

/**
 * The keys are the destinations pasarTarea accepts, so a new one needs its texts here and its day
 * there.
 */
const PASOS = {
  hoy: {
    titulo: 'Dejar pendiente hoy',
    pregunta: (titulo: string) => `¿Dejar "${titulo}" como pendiente de hoy?`,
    si: 'Pendiente (hoy)',
    hecho: 'Reprogramada para hoy',
  },
  manana: {
    titulo: 'Pasar para mañana',
    pregunta: (titulo: string) => `¿Reprogramar "${titulo}" para mañana?`,
    si: 'Para mañana',
    hecho: 'Reprogramada para mañana',
  },
}

export async function pasarTarea(tarea: Tarea, destino: keyof typeof PASOS): Promise<boolean> {
  const { titulo, pregunta, si, hecho } = PASOS[destino]
  if (!(await confirmarSiNo(titulo, pregunta(tarea.titulo), { si }))) return false
  // Worked out after the answer, so a dialog left open past midnight still counts from the right
  // day. Only the day changes; the hour stays.
  const dia = fechaIso(sumarDias(new Date(), destino === 'hoy' ? 0 : 1))
  await obtenerListaTareas().guardar({ ...tarea, dia }, tarea)
  avisarHecho(hecho)
  return true
}

export async function reprogramar(tarea: Tarea): Promise<boolean> {
  const hoy = inicioDelDia(new Date())
  const antes = momentoDe(tarea) ?? hoy
  // The picker starts at the task's own day but never before today: a task of 3 March opened on 10
  // March starts at 10 March.
  const dia = await elegirFecha({
    titulo: 'Nueva fecha de la tarea',
    inicial: new Date(Math.max(+antes, +hoy)),
    desde: hoy,
  })
  // Without a date the hour isn't asked, and the check below covers leaving either dialog. The old
  // hour is offered first, even for a late task.
  const hora = dia && (await elegirHora({ titulo: 'Hora del recordatorio', inicial: antes }))
  if (!hora) return false
  const cuando = `${fechaCorta(dia)} a las ${formatearHora(hora)}`
  const si = await confirmarSiNo('Reprogramar tarea', `¿Reprogramar "${tarea.titulo}" al ${cuando}?`, {
    si: 'Reprogramar',
  })
  if (!si) return false
  // The hour is stored as padded text: five past nine becomes "09:05".
  const enHHMM = [hora.getHours(), hora.getMinutes()].map(n => String(n).padStart(2, '0')).join(':')
  await obtenerListaTareas().guardar({ ...tarea, dia: fechaIso(dia), hora: enHHMM }, tarea)
  avisarHecho(`Reprogramada para ${cuando}`)
  return true
}

/**
 * Linking and unlinking both go through here and change nothing but the sheet.
 */
const enHoja = (tarea: Tarea, hoja: string) => obtenerListaTareas().guardar({ ...tarea, hoja }, tarea)

export async function vincularHoja(tarea: Tarea): Promise<void> {
  const hoja = await elegirHoja('Vincular hoja de trabajo')
  if (!hoja) return
  await enHoja(tarea, hoja.idUuid)
  avisarHecho(`Vinculada a hoja #${folioDeUuid(hoja.idUuid)}`)
}

export async function desvincularHoja(tarea: Tarea): Promise<void> {
  await enHoja(tarea, '')
  avisarHecho('Desvinculada')
}

/** True once it makes no more tasks. */
export async function desactivarSerie(serie: SerieTareas): Promise<boolean> {
  const si = await confirmarSiNo(
    'Desactivar serie',
    '¿Dejar de generar esta repetición? Las tareas ya creadas no se borran.',
    { si: 'Desactivar' },
  )
  if (!si) return false
  // The series is hidden, not deleted, and no task is touched.
  await obtenerSeriesTareas().guardar({ ...serie, oculto: true }, serie)
  avisarHecho('Serie desactivada (ya no se repetirá)')
  return true
}
