import type { Ajustes } from '#data/settings/ajustes'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoError, mostrarBannerAviso } from '#ui/dialogs/avisos'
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
  const { agendaTono: tono, agendaTonoRuta: ruta } = buscar('PreferenciasApp')
  if (tono === 'silencio') return true
  if (!puedeSonar()) return false
  if (tono !== 'personalizado') {
    const { notas } = TONOS[tono]
    tocarNotas(notas ?? [], { volumen: VOLUMEN })
    return notas !== undefined
  }
  try {
    tocarSonido(await leerSonido((await plataforma().archivos.leer(ruta))!), DURA_S)
    return true
  } catch {
    // The file is gone: the device's own sound is better than none.
    return false
  }
}

/** What a reminder sounds like; the answer is whether the device shall keep silent about it. */
export async function sonarRecordatorio(): Promise<boolean> {
  if (buscar('PreferenciasApp').agendaVibrar && typeof navigator !== 'undefined')
    navigator.vibrate?.(VIBRA_MS)
  return tocar()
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
  await tocar()
}

/** A reminder as it will be: whether it sounds, and whether the device shows it. */
export async function probarRecordatorio(): Promise<void> {
  const callado = await sonarRecordatorio()
  const prueba = {
    clave: 'prueba',
    titulo: 'Prueba de tono',
    cuerpo: 'Así sonarán los recordatorios',
    ruta: '/',
  }
  const mostrada = await plataforma().notificaciones.mostrar({ ...prueba, callado })
  if (!mostrada) mostrarBannerAviso({ titulo: prueba.titulo, mensaje: prueba.cuerpo, tono: 'info' })
}
