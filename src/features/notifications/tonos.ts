import type { Ajustes } from '#data/settings/ajustes'
import type { AvisoEquipo } from '#platform/Notificaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisarHecho, avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
import { leerSonido, puedeSonar, tocarNotas, tocarSonido } from '#ui/sonidos'

export type TonoRecordatorio = Ajustes['agendaTono']

interface Tono {
  readonly etiqueta: string
  readonly detalle: string
  /** Hz. Without any the device makes its own sound, or none. */
  readonly notas?: readonly number[]
}

/** In the order in which they are offered. */
export const TONOS: Readonly<Record<Exclude<TonoRecordatorio, 'personalizado'>, Tono>> = {
  predeterminado: { etiqueta: 'Predeterminado', detalle: 'El de las notificaciones de este equipo' },
  notificacion: { etiqueta: 'Notificación', detalle: 'Dos notas suaves', notas: [880, 1319] },
  alarma: {
    etiqueta: 'Alarma',
    detalle: 'Se oye desde la bodega',
    notas: [988, 740, 988, 740, 988, 740, 988, 740],
  },
  timbre: {
    etiqueta: 'Timbre / llamada',
    detalle: 'Como un teléfono',
    notas: [1047, 1319, 1047, 1319, 1047, 1319, 1047, 1319, 1047, 1319],
  },
  silencio: { etiqueta: 'Silencio', detalle: 'Solo se ve el aviso' },
}

const ARCHIVO = 'tonos_agenda/propio'
const TIPOS = ['.mp3', '.wav', '.ogg', '.m4a', '.aac']
const DURA_S = 8
const VOLUMEN = 0.3
const VIBRA_MS = [250, 120, 250]

/** Plays the tone of the reminders; false where that is left to the device. */
async function tocar(): Promise<boolean> {
  const { agendaTono: tono } = buscar('PreferenciasApp')
  if (tono === 'silencio') return true
  if (!puedeSonar()) return false
  if (tono !== 'personalizado') {
    const { notas } = TONOS[tono]
    tocarNotas(notas ?? [], { volumen: VOLUMEN })
    return notas !== undefined
  }
  // Where the file is gone, the device's own sound is better than none.
  const sonido = await leerPropio()
  if (sonido) tocarSonido(sonido, DURA_S)
  return sonido !== undefined
}

/** Nothing where it can't be read, whatever the reason: no reminder is lost over its sound. */
async function leerPropio(): Promise<AudioBuffer | undefined> {
  try {
    const bytes = await plataforma().archivos.leer(buscar('PreferenciasApp').agendaTonoRuta)
    return bytes && (await leerSonido(bytes))
  } catch {
    return undefined
  }
}

/** With the tone that was chosen for reminders. False where the device showed nothing: the program itself must tell it. */
export async function avisarConTono(aviso: AvisoEquipo): Promise<boolean> {
  if (aviso.callado) return plataforma().notificaciones.mostrar(aviso)
  if (buscar('PreferenciasApp').agendaVibrar && typeof navigator !== 'undefined')
    navigator.vibrate?.(VIBRA_MS)
  const callado = await tocar()
  const mostrado = await plataforma().notificaciones.mostrar({ ...aviso, callado })
  // The device sounds only for what it shows.
  if (!mostrado && !callado) tocarNotas(TONOS.notificacion.notas!, { volumen: VOLUMEN })
  return mostrado
}

/** Somebody's own sound: a copy stays on this device. */
export async function elegirTonoPropio(): Promise<void> {
  const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: TIPOS })
  if (!archivo) return
  try {
    await leerSonido(archivo.bytes)
  } catch (error) {
    return avisoError('No se pudo leer el archivo de audio', { titulo: 'Tono de avisos', error })
  }
  await plataforma().archivos.guardar(ARCHIVO, archivo.bytes)
  await buscar('PreferenciasApp').cambiar({
    agendaTonoRuta: ARCHIVO,
    agendaTonoNombre: archivo.nombre,
    agendaTono: 'personalizado',
  })
  avisarHecho(`Tono guardado: ${archivo.nombre}`, 'Tono de avisos')
  await tocar()
}

/** A reminder as it will be: whether it sounds, and whether the device shows it. */
export async function probarRecordatorio(): Promise<void> {
  const { agendaTono, agendaTonoNombre } = buscar('PreferenciasApp')
  if (agendaTono === 'personalizado' && puedeSonar() && !(await leerPropio()))
    return avisoError(`No se pudo reproducir: ${agendaTonoNombre}. Vuelve a elegir el tono (Elegir tono…).`, {
      titulo: 'Tono de avisos',
    })
  const titulo = 'Prueba de tono'
  const cuerpo = agendaTono === 'silencio' ? 'El tono está en silencio' : 'Así sonarán los recordatorios'
  if (!(await avisarConTono({ clave: 'prueba', titulo, cuerpo, ruta: '/' })))
    mostrarBannerAviso({ titulo, mensaje: cuerpo, tono: 'info' })
}
