/** What whoever runs the shop puts right for those who work in it. */
import { setHours } from 'date-fns'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar, elegirFecha, elegirHora } from '#ui/dialogs/dialogos'
import { pedirPinEquipo } from '#ui/dialogs/questions/DialogoPin'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { fechaCorta, formatearHora } from '#ui/text/formato'
import { verHoras } from './dialogosJornada'
import type { EmpleadoJornada } from './EmpleadoJornada'
import { ErrorJornada } from './RelojChecador'
import { salidaA, type Turno } from './turnos'

/** What speaks against it, the clock says in words of its own. */
async function hacer(accion: () => Promise<string>) {
  try {
    // accion gives back the words to show, so nothing is reported as done before it has ended.
    avisarHecho(await accion())
  } catch (error) {
    // Only refusals of the clock become a notice; any other error goes on to whoever called.
    if (!(error instanceof ErrorJornada)) throw error
    await avisoError(error.message)
  }
}

const anotar = (idEmpleado: string, momento: Date) =>
  hacer(async () => {
    // The caller names just a moment. Whether it was an entry or an exit is settled by the clock,
    // so the notice reads type and hour from the saved record.
    const { tipo, horaEquipo } = await buscar('RelojChecador').anotar(idEmpleado, momento)
    const que = tipo === 'salida' ? 'Salida' : 'Entrada'
    return `${que} anotada: ${fechaCorta(horaEquipo)}, ${formatearHora(horaEquipo)}`
  })

async function anotarOlvidada({ idUuid, nombre }: EmpleadoJornada) {
  // Days to come are ruled out here, but a later hour of today isn't: that one anotar refuses.
  const dia = await elegirFecha({ titulo: `¿Qué día no checó ${nombre}?`, hasta: new Date() })
  const momento =
    dia && (await elegirHora({ titulo: '¿A qué hora llegó o salió?', inicial: setHours(dia, 9) }))
  // Leaving either question unanswered ends it here, with nothing noted.
  if (momento) await anotar(idUuid, momento)
}

async function cambiarPin(empleado: EmpleadoJornada) {
  const pin = await pedirPinEquipo({
    titulo: `Nuevo PIN de ${empleado.nombre}`,
    mensaje: 'Vale en este equipo, para registrar su entrada y salida.',
    cancelar: 'Cancelar',
  })
  if (!pin) return
  await hacer(async () => {
    await buscar('RelojChecador').cambiarPin(empleado, pin)
    return `PIN de ${empleado.nombre} guardado en este equipo`
  })
}

async function darDeBaja(empleado: EmpleadoJornada) {
  const si = await confirmar(
    `¿Dar de baja a ${empleado.nombre}?`,
    'Ya no podrá checar. Sus horas se conservan; si regresa, dalo de alta con el mismo nombre.',
    { confirmar: 'Dar de baja' },
  )
  if (!si) return
  await hacer(async () => {
    // Only marks the record as hidden, so agregarEmpleado can find it by name later and bring it
    // back.
    await buscar('RelojChecador').darDeBaja(empleado)
    return `${empleado.nombre} ya no está en la lista`
  })
}

export const accionesEmpleado = (empleado: EmpleadoJornada): AccionEncabezado[] => [
  { icono: 'schedule', etiqueta: 'Horas de la semana', alPresionar: () => verHoras(empleado) },
  {
    icono: 'more_time',
    etiqueta: 'Anotar entrada o salida olvidada',
    // Here it isn't known which shift lacks a press; where it is, accionesTurno offers the exit
    // directly.
    alPresionar: () => anotarOlvidada(empleado),
  },
  { icono: 'pin_outlined', etiqueta: 'Nuevo PIN', alPresionar: () => cambiarPin(empleado) },
  { icono: 'person_off_outlined', etiqueta: 'Dar de baja', alPresionar: () => darDeBaja(empleado) },
]

async function anotarSalida({ idEmpleado, entrada }: Turno) {
  const hora = await elegirHora({ titulo: '¿A qué hora salió?', inicial: entrada.horaEquipo })
  // The entry is known, so only the hour is asked and salidaA makes the moment from both. No hour
  // means that he gave up, and nothing is said; an hour that yields no moment gets the notice
  // below.
  const salida = hora && salidaA(entrada, hora)
  if (salida) await anotar(idEmpleado, salida)
  else if (hora) await avisoError('Entre esa hora y su entrada no cabe un turno: revísala.')
}

/**
 * Taking the exit leaves the shift open; taking the shift removes its entry too.
 */
async function quitar(turno: Turno, que: 'salida' | 'turno') {
  const { entrada, salida } = turno
  const hora = formatearHora((que === 'salida' ? salida : entrada)?.horaEquipo)
  const si = await confirmar(
    que === 'salida' ? `¿Quitar la salida de ${hora}?` : `¿Eliminar el turno de ${hora}?`,
    que === 'salida' ? 'Para cuando alguien checó de más.' : 'Sus horas ya no contarán.',
    { confirmar: que === 'salida' ? 'Quitar' : 'Eliminar', destructiva: true },
  )
  if (!si) return
  await hacer(async () => {
    // For 'salida' the list is [false, salida] and ends as the exit alone; a whole shift that is
    // still open is [entrada, undefined] and ends as its entry. The entry comes first because the
    // clock's quitar takes employee and hour from the first one.
    const sobran = [que === 'turno' && entrada, salida].filter(una => una !== undefined && una !== false)
    await buscar('RelojChecador').quitar(sobran)
    return que === 'salida' ? 'Salida quitada' : 'Turno eliminado'
  })
}

export const accionesTurno = (turno: Turno): AccionEncabezado[] => [
  turno.salida
    ? { icono: 'undo', etiqueta: 'Quitar la salida', alPresionar: () => quitar(turno, 'salida') }
    : { icono: 'logout', etiqueta: 'Anotar su salida', alPresionar: () => anotarSalida(turno) },
  { icono: 'delete_outlined', etiqueta: 'Eliminar turno', alPresionar: () => quitar(turno, 'turno') },
]
