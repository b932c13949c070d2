import { makeAutoObservable, observableRef } from 'mobx'
import { createElement } from 'react'
import { ErrorApi } from '#data/cloud/errores'
import { AVISO, abrirEmergente, navegador } from '#nav/routes/navegador'
import { trasDibujo } from '#nav/routes/trasDibujo'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { generoDe } from '../lists/NombreRegistros'
import type { TonoAviso } from '../tonos'
import { vistaPerezosa } from '../vistaPerezosa'

export interface AccionAviso {
  etiqueta: string
  alPresionar: () => unknown
  /** Only so long is it offered; the words stay. */
  mientras?: () => boolean
}

export interface OpcionesAviso {
  accion?: AccionAviso
  /** The caught failure: for the console, never for the user. */
  error?: unknown
  segundos?: number
  color?: string
  /** Nobody asked for it: what only repeats that there is no session in the cloud is then left out. */
  deFondo?: boolean
}

interface OpcionesAvisoTono {
  titulo?: string
  error?: unknown
}

export interface Banner {
  id: number
  titulo: string
  mensaje: string
  tono: TonoAviso
  segundos: number
  color?: string
  /** In place of the sign of its tone. */
  icono?: string
  accion?: AccionAviso
  /** It comes back once later words have gone by, until somebody has dealt with it or had its time to read it. */
  insiste?: boolean
  /** Nobody asked for it: it covers no other words, comes once they have gone by, and then insists. */
  espera?: boolean
  /** Only so long does it still come. */
  mientras?: () => boolean
}

const TONOS: [TonoAviso, RegExp][] = [
  ['error', /error|fall|no se pudo|sin conexi|rechaz/],
  ['aviso', /aviso|atenci|validaci|advertencia|cuidado|requerido|falta|pendiente|permiso/],
  ['exito', /^ok$|listo|[ée]xito|guardad|actualizad|eliminad|enviad|copiad|creado|creada|hecho/],
]

/** The tone that the words of a title have. */
export function tonoAviso(titulo: string): TonoAviso {
  const texto = titulo.trim().toLowerCase()
  return TONOS.find(([, patron]) => patron.test(texto))?.[0] ?? 'info'
}

const SIN_CUENTA =
  /modo sin cuenta|datos solo en este equipo|todo se queda en este equipo|trabajas sin cuenta|sin conexión a la nube|api en pausa|trabajas en este equipo|se guardan aquí|crea una cuenta para respaldarlos/
const SIN_SESION = /sesi[óo]n no disponible|a[úu]n no est[áa] disponible en la nube/
const FALLA = /error|fall|no se pudo|no se pudieron|no se puede|sin conexi|rechaz/
const PAUSA_SIN_CUENTA_MS = 12_000
/** Nobody reads what comes back for less. */
const VISTAZO_S = 1

/** The one banner on screen; `CapaAvisos` draws it. */
class Avisos {
  banner: Banner | undefined
  #debajo: readonly Banner[] = []
  #ultimo = 0
  /** Since when the one on screen stands there. */
  #desdeMs = 0
  /** For how long the one that is drawn has been read: under a mouse its time stands still. */
  reloj: { readonly id: number; leidoMs(): number } | undefined
  #sinCuentaMs = Number.NEGATIVE_INFINITY

  constructor() {
    makeAutoObservable(this, { banner: observableRef, reloj: false, porAtender: false })
  }

  poner(banner: Omit<Banner, 'id'>) {
    this.#ultimo += 1
    if (banner.espera && this.banner) {
      this.#debajo = [{ id: this.#ultimo, ...banner }, ...this.#debajo]
      return
    }
    // Of two tasks at the same hour only the titles differ.
    const loMismo = ({ titulo, mensaje }: Banner) => titulo === banner.titulo && mensaje === banner.mensaje
    // Words that ask nothing take away no "Deshacer"; the next one that offers something does.
    const queda = ({ insiste, espera, accion }: Banner) => insiste || espera || (accion && !banner.accion)
    this.#debajo = [...this.#debajo, this.#loQueFalta()].flatMap(otro =>
      otro && queda(otro) && !loMismo(otro) ? otro : [],
    )
    this.#mostrar({ id: this.#ultimo, ...banner })
  }

  #mostrar(banner: Banner | undefined) {
    this.banner = banner
    this.#desdeMs = Date.now()
  }

  /** A busy till covers it every few seconds: with its whole time anew it would stand there all morning. */
  #loQueFalta(): Banner | undefined {
    if (!this.banner) return undefined
    const { reloj } = this
    // Of two in one moment the first is never drawn.
    const leidoMs = reloj?.id === this.banner.id ? reloj.leidoMs() : Date.now() - this.#desdeMs
    const segundos = this.banner.segundos - leidoMs / 1000
    return segundos < VISTAZO_S ? undefined : { ...this.banner, segundos }
  }

  /** The one on screen, or, where that asks nothing of anybody, the one that it covers. */
  get porAtender(): Banner | undefined {
    const { banner } = this
    return !banner || banner.accion || banner.insiste ? banner : this.#debajo.at(-1)
  }

  quitar(id: number) {
    // Closed while the next one came, or nothing to undo any more.
    this.#debajo = this.#debajo.filter(
      otro =>
        otro.id !== id &&
        otro.mientras?.() !== false &&
        (otro.insiste || otro.accion?.mientras?.() !== false),
    )
    if (this.banner?.id !== id) return
    this.#mostrar(this.#debajo.at(-1))
    this.#debajo = this.#debajo.slice(0, -1)
  }

  /** Somebody else has dealt with it. */
  retirar(mensaje: string) {
    this.#debajo = this.#debajo.filter(otro => otro.mensaje !== mensaje)
    if (this.banner?.mensaje === mensaje) this.quitar(this.banner.id)
  }

  /** What was said to one isn't for whoever comes next. */
  vaciar() {
    this.banner = undefined
    this.#debajo = []
  }

  /** The standard words for work without an account; often enough is once in a while. */
  sinCuenta({ segundos = 4 }: OpcionesAviso) {
    const ahora = Date.now()
    if (ahora - this.#sinCuentaMs < PAUSA_SIN_CUENTA_MS) return
    this.#sinCuentaMs = ahora
    mostrarBannerAviso({
      titulo: 'En este equipo',
      mensaje: 'Tus datos se guardan aquí. Cuando quieras, crea una cuenta para respaldarlos.',
      tono: 'info',
      segundos,
    })
  }
}

export const avisos = new Avisos()

/** A banner whatever the title says; for results that need no answer. */
export function mostrarBannerAviso(
  banner: Pick<Banner, 'titulo' | 'mensaje'> & Partial<Omit<Banner, 'id'>>,
): void {
  trasDibujo(() => avisos.poner({ tono: tonoAviso(banner.titulo), segundos: 3, ...banner }))
}

/** What the user asked for is done, and he needn't answer: the next customer may be waiting. */
export const avisarHecho = (mensaje: string, titulo = 'Listo'): void =>
  mostrarBannerAviso({ titulo, mensaje, tono: 'exito' })

/** Failures also go to the console, unless whoever made them has written them there. */
function anotar(titulo: string, mensaje: string, tono: TonoAviso, error: unknown) {
  const texto = `${tono === 'aviso' ? '' : titulo} ${mensaje}`.toLowerCase()
  if (tono !== 'error' && !FALLA.test(texto)) return
  if (error instanceof ErrorApi && error.anotado) return
  const causa =
    error instanceof Error ? `\n    ${error.name}: ${error.message}` : error ? `\n    ${error}` : ''
  buscarOpcional('ConsolaSistema')?.logError({
    fuente: 'UI',
    mensaje: `${titulo}: ${mensaje}${causa}`,
    traza: error instanceof Error ? error.stack : undefined,
  })
}

/**
 * Tells the user something. The words of the title give the tone: plain ones are a banner that leaves by itself,
 * results and failures a small dialog with "Aceptar".
 */
export function mostrarAviso(titulo: string, mensaje: string, opciones: OpcionesAviso = {}): void {
  const { accion, error, segundos, color, deFondo } = opciones
  const tono = tonoAviso(titulo)
  const texto = mensaje.toLowerCase()
  // A failure is never replaced by kind words.
  if (SIN_CUENTA.test(texto) && (deFondo || tono === 'info')) return void avisos.sinCuenta(opciones)
  if (deFondo && SIN_SESION.test(texto)) return
  anotar(titulo, mensaje, tono, error)
  if (!accion && tono !== 'info') return void mostrarDialogoAviso(titulo, mensaje, tono)
  mostrarBannerAviso({
    titulo,
    mensaje,
    tono,
    accion,
    color,
    segundos: segundos ?? (accion ? 5 : 3),
  })
}

const DialogoAviso = vistaPerezosa(async () => (await import('./DialogoAviso')).DialogoAviso)
const abiertos = new Map<string, Promise<void>>()
const dichoEnOtro = new Map<string, Promise<unknown>>()

/** `decir` opens a dialog that tells these words and more: notices that hold nothing else give way to it. */
export async function enVezDeAviso<R>(mensaje: string, decir: () => Promise<R>): Promise<R> {
  const sobran = navegador.pila.filter(({ nombre, argumentos }) => nombre === AVISO && argumentos === mensaje)
  for (const entrada of sobran) navegador.cerrarEntrada(entrada)
  const dialogo = decir()
  dichoEnOtro.set(mensaje, dialogo)
  return dialogo.finally(() => dichoEnOtro.delete(mensaje))
}

/** Ends when the user has closed it. The same words twice are one dialog. */
export function mostrarDialogoAviso(
  titulo: string,
  mensaje: string,
  tono: TonoAviso = tonoAviso(titulo),
  boton?: string,
): Promise<void> {
  const dicho = dichoEnOtro.get(mensaje)
  if (dicho) return dicho.then(() => {})
  const clave = `${tono}\n${titulo}\n${mensaje}`
  const abierto = abiertos.get(clave)
  if (abierto) return abierto
  const cierre = abrirEmergente<void>(
    cerrar => createElement(DialogoAviso, { titulo, mensaje, tono, boton, cerrar }),
    { tipo: 'dialogo', nombre: AVISO, argumentos: mensaje },
  ).finally(() => abiertos.delete(clave))
  abiertos.set(clave, cierre)
  return cierre
}

/** For what the user has done: these are always shown, and end when he has closed them. */
export const avisoExito = (mensaje: string, { titulo = 'Listo' }: OpcionesAvisoTono = {}) =>
  mostrarDialogoAviso(titulo, mensaje, 'exito')
export const avisoValidacion = (mensaje: string, { titulo = 'Validación' }: OpcionesAvisoTono = {}) =>
  mostrarDialogoAviso(titulo, mensaje, 'aviso')
export const avisoAdvertencia = (mensaje: string, { titulo = 'Aviso' }: OpcionesAvisoTono = {}) =>
  mostrarDialogoAviso(titulo, mensaje, 'aviso')
export const avisoError = (mensaje: string, { titulo = 'Error', error }: OpcionesAvisoTono = {}) => {
  anotar(titulo, mensaje, 'error', error)
  return mostrarDialogoAviso(titulo, mensaje, 'error')
}

/** Puts a text on the clipboard and says so, or how to do it by hand. Answers whether it is there. */
export async function copiarTexto(texto: string, hecho: string, titulo?: string): Promise<boolean> {
  try {
    await plataforma().sistema.copiar(texto)
  } catch (error) {
    await avisoError('No se pudo copiar. Si ves el texto, selecciónalo y cópialo.', { error })
    return false
  }
  avisarHecho(hecho, titulo)
  return true
}

/** "Clave SAT copiada", "Equivalentes copiados": as its first word wants it. */
const copiado = (etiqueta: string): string =>
  `${etiqueta} copiad${generoDe(etiqueta)}${/^\S*[a-z]s(\s|$)/.test(etiqueta) ? 's' : ''}`

/** The same with a value that stands on the screen. */
export async function copiarCampo(etiqueta: string, valor: string): Promise<void> {
  const texto = valor.trim()
  if (texto) await copiarTexto(texto, texto, copiado(etiqueta))
}
