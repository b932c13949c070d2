import { reaction } from 'mobx'
import { leerTexto } from '#data/database/valores'
import { horaDeNube } from '#data/sync/MonitorConexion'
import { asegurarPermiso } from '#features/settings/puertas'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta } from '#nav/routes/navegador'
import type { AvisoPlaneado } from '#platform/Notificaciones'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import type { FuenteRecordatorios, Recordatorio } from '../Recordatorio'
import { avisarConTono } from '../tonos'

declare module '#registry' {
  interface Servicios {
    Recordatorios: Recordatorios
  }
}

const CADA_MS = 30_000
const MOSTRADOS = 'recordatorios.mostrados'
/** Of the device, whatever business is open. */
const PREGUNTADO = 'app.notificaciones.permiso_ofrecido'
/** No clock says how old they are: one that was wrong for an hour would let all remind again. */
const SE_RECUERDAN = 1000
/** Whoever opens the program less often than that has other reminders. */
const DIAS_ENCARGADOS = 8

/**
 * Reminds of what the areas hand in, each thing once. It looks again and again instead of waiting for a moment: no timer is
 * right after a changed clock, a sleeping machine or a month.
 */
export class Recordatorios {
  private revision: Promise<void> | undefined
  /** The device may have reminded of something by itself meanwhile. */
  private ausente = true
  private readonly reloj = setInterval(() => void this.revisar(), CADA_MS)
  private readonly finales: (() => void)[]

  constructor(private readonly fuentes: readonly FuenteRecordatorios[]) {
    this.finales = [
      plataforma().vida.alCambiar(estado => {
        if (estado === 'resumed') void this.volver()
        if (estado === 'paused') void this.encargar()
      }),
      plataforma().notificaciones.alTocar(abrir),
      reaction(
        () => buscar('EstadoSesion').tieneSesion,
        dentro => void (dentro ? this.revisar() : this.callar()),
        { fireImmediately: true },
      ),
    ]
  }

  revisar(): Promise<void> {
    this.revision ??= this.buscarVencidos().finally(() => {
      this.revision = undefined
    })
    return this.revision
  }

  private volver(): Promise<void> {
    this.ausente = true
    return this.revisar()
  }

  /** What was told to one isn't for whoever comes next. */
  private async callar() {
    const { notificaciones } = plataforma()
    await notificaciones.sinPrograma?.planear([])
    await notificaciones.quitarTodas()
  }

  /** The user turns to something else, and perhaps closes the program: the device knows what is due in the next days. */
  private async encargar() {
    const { sinPrograma } = plataforma().notificaciones
    const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
    if (!sinPrograma || !tieneSesion) return
    const ahora = new Date()
    const mediodias = Array.from(
      { length: DIAS_ENCARGADOS },
      (_, i) => new Date(ahora.getFullYear(), ahora.getMonth(), ahora.getDate() + i, 12),
    )
    const mostrados = leerMostrados()
    const avisos = new Map<string, AvisoPlaneado>()
    // At noon this morning's are over. The later answer holds: the device wakes up seldom, and then "now" is past.
    for (const momento of [ahora, ...mediodias.filter(mediodia => mediodia > ahora)])
      for (const uno of await this.pedir(momento)) {
        const clave = claveDe(uno, usuarioActual.usuario)
        const { titulo, cuerpo, ruta, momento: desde, hasta } = uno
        if (!mostrados.includes(clave))
          avisos.set(clave, { clave, titulo, cuerpo, ruta, desde: +desde, hasta: +hasta })
      }
    // He may have signed out meanwhile.
    if (buscar('EstadoSesion').tieneSesion) await sinPrograma.planear([...avisos.values()])
  }

  /** What there is to tell whoever works here, as of a given moment. */
  private async pedir(ahora: Date): Promise<readonly Recordatorio[]> {
    const respuestas = await Promise.allSettled(this.fuentes.map(async fuente => fuente(ahora)))
    return respuestas
      .flatMap(respuesta => (respuesta.status === 'fulfilled' ? respuesta.value : []))
      .filter(({ ruta, hasta }) => hasta > ahora && seLeOfrece(ruta))
  }

  alCerrar() {
    clearInterval(this.reloj)
    for (const terminar of this.finales) terminar()
  }

  private async buscarVencidos() {
    const sesion = buscar('EstadoSesion')
    if (!sesion.tieneSesion) return
    const { usuario } = sesion.usuarioActual
    const ahora = new Date(horaDeNube())
    const todos = await this.pedir(ahora)
    // Somebody else may be at the till by now.
    if (!sesion.tieneSesion || sesion.usuarioActual.usuario !== usuario) return
    const solos = this.ausente ? await plataforma().notificaciones.sinPrograma?.tomarMostrados() : []
    this.ausente = false
    const mostrados = [...leerMostrados(), ...(solos ?? [])]
    const nuevos = todos.filter(uno => uno.momento <= ahora && !mostrados.includes(claveDe(uno, usuario)))
    if (nuevos.length || solos?.length) {
      // First of all: who is reminded twice after a power cut soon reads nothing any more.
      const claves = [...mostrados, ...nuevos.map(uno => claveDe(uno, usuario))]
      await plataforma().preferencias.guardar(MOSTRADOS, claves.slice(-SE_RECUERDAN))
      // In the morning there are several: all at once they would only be loud.
      for (const [i, uno] of nuevos.entries()) await mostrar(uno, claveDe(uno, usuario), i > 0)
    }
    if (todos.length) await ofrecerPermiso()
  }
}

const leerMostrados = (): readonly string[] => {
  const guardados = plataforma().preferencias.leer(MOSTRADOS)
  return Array.isArray(guardados) ? guardados.map(leerTexto) : []
}

const claveDe = ({ clave, momento }: Recordatorio, usuario: string) =>
  `${usuario}:${clave}@${momento.toISOString()}`

async function mostrar({ titulo, cuerpo, ruta }: Recordatorio, clave: string, callado: boolean) {
  if (await avisarConTono({ clave, titulo, cuerpo, ruta, callado })) return
  mostrarBannerAviso({
    titulo,
    mensaje: cuerpo,
    tono: 'info',
    segundos: 12,
    insiste: true,
    accion: { etiqueta: 'Ver', alPresionar: () => abrir(ruta) },
  })
}

/** Signing in may come first: the page is remembered until then. */
const abrir = (ruta: string) => void abrirRuta(ruta)

/** As soon as there is something to remind of, and once: a browser asks only where the user has pressed something. */
async function ofrecerPermiso() {
  const { preferencias, permisos } = plataforma()
  if (
    avisos.banner ||
    preferencias.leer(PREGUNTADO) ||
    (await permisos.estado('notificaciones')) !== 'negado'
  )
    return
  await preferencias.guardar(PREGUNTADO, true)
  mostrarBannerAviso({
    titulo: 'Recordatorios',
    mensaje: 'Permite las notificaciones para enterarte aunque estés en otra ventana.',
    tono: 'info',
    segundos: 12,
    espera: true,
    accion: { etiqueta: 'Permitir', alPresionar: () => asegurarPermiso('notificaciones') },
  })
}
