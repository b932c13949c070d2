/*
 * Holds the conversation about the business and keeps it in the preferences, together with a
 * question not sent yet. The constructor loads both, then starts reactions that write each change
 * back, and takes up a question that was left without an answer. preguntar adds the question to
 * the messages and responder reads it from there, so that order matters. alCerrar stops the
 * writing and decides whether the draft survives.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { claveBorrador, NOMBRE, nombreDeBorrador } from '#ui/forms/borradores'
import { responderPreguntaLocal } from './responderPreguntaLocal'

export interface MensajeChat {
  readonly rol: 'usuario' | 'asistente' | 'sistema'
  readonly texto: string
  readonly horaMs: number
}

export const RUTA = '/reportes-dinero'
const MAXIMO = 50
const MINIMO_LETRAS = 3

/**
 * Tolerates whatever was stored: an unknown role becomes "sistema", an unreadable time becomes 0,
 * and blank texts are dropped before the last 50 are taken.
 */
const leerMensajes = (valor: unknown): MensajeChat[] =>
  leerObjetos(valor)
    .map(
      ({ rol, texto, horaMs }): MensajeChat => ({
        rol: rol === 'usuario' || rol === 'asistente' ? rol : 'sistema',
        texto: leerTexto(texto),
        horaMs: Number(horaMs) || 0,
      }),
    )
    .filter(({ texto }) => texto.trim())
    .slice(-MAXIMO)

/** Questions about the business and their answers, for each user: they are still there after a restart. */
export class ControladorDineroIa {
  pregunta = ''
  mensajes: readonly MensajeChat[] = []
  ocupado = false
  readonly #clave = `app.reportes_dinero.borrador.${claveUsuarioEmpresa()}.activo`
  /** A half-typed question is kept like a half-filled form: given up among the things to finish, it is gone. */
  readonly #borrador = claveBorrador(RUTA)
  readonly #finales: readonly (() => void)[]

  constructor() {
    // The messages are watched by reference only, so they must be replaced and never changed in
    // place; a push would neither redraw nor save anything.
    makeAutoObservable(this, { mensajes: observableRef }, { autoBind: true })
    const { preferencias } = plataforma()
    this.pregunta = nombreDeBorrador(preferencias.leer(this.#borrador))
    this.mensajes = leerMensajes(leerObjeto(leerJson(preferencias.leer(this.#clave))).mensajesNl)
    // Compares the JSON text, so nothing is written while the content stays the same. When leer
    // gives false the text is undefined, and the stored key is removed instead of written. The
    // first values are loaded before this starts, so loading causes no write.
    const seguir = (clave: string, leer: () => object | false) =>
      reaction(
        () => JSON.stringify(leer() || undefined),
        texto => {
          const escrito = texto ? preferencias.guardar(clave, texto) : preferencias.quitar(clave)
          // Nothing but a conversation is lost.
          void escrito.catch(() => {})
        },
      )
    this.#finales = [
      seguir(this.#borrador, () => this.pregunta !== '' && { [NOMBRE]: this.pregunta }),
      seguir(this.#clave, () => this.mensajes.length > 0 && { mensajesNl: this.mensajes }),
    ]
    // He left before the answer came.
    if (this.mensajes.at(-1)?.rol === 'usuario') void this.responder()
  }

  alCerrar() {
    // An answer that arrives after this is no longer stored. The saved conversation then still
    // ends with the question, and the next controller asks it again.
    for (const terminar of this.#finales) terminar()
    // Without the service the list is empty, every() is true for it, and the draft is removed.
    const { lista = [] } = buscarOpcional('ServicioPendientes') ?? {}
    // Whoever just goes back has given it up.
    if (this.pregunta && lista.every(({ claveRecurso }) => claveRecurso !== RUTA))
      void plataforma().preferencias.quitar(this.#borrador)
  }

  get vacio(): boolean {
    return !this.pregunta && this.mensajes.length === 0
  }

  escribir(pregunta: string) {
    this.pregunta = pregunta
  }

  vaciar() {
    // Emptying both also removes both stored keys, through the reactions.
    this.pregunta = ''
    this.mensajes = []
  }

  private decir(rol: MensajeChat['rol'], texto: string) {
    // A new array each time, cut from the front: the 51st message pushes out the oldest.
    this.mensajes = [...this.mensajes, { rol, texto, horaMs: Date.now() }].slice(-MAXIMO)
  }

  async preguntar(texto: string = this.pregunta): Promise<void> {
    if (this.ocupado) return
    const pregunta = texto.trim()
    // Counted after trimming, so "  ab " has two letters and is refused; what was typed stays in
    // the field.
    if (pregunta.length < MINIMO_LETRAS) {
      mostrarAviso('Reportes', 'Escribe una pregunta más completa.')
      return
    }
    this.decir('usuario', pregunta)
    this.pregunta = ''
    await this.responder()
  }

  private async responder(): Promise<void> {
    // Collects the user's texts in order, and pop takes the newest off as the question. With
    // question A, its answer and question B, A is the context and B gets answered. The last
    // message must therefore be the user's, as it is for both callers.
    const antes = this.mensajes.flatMap(({ rol, texto }) => (rol === 'usuario' ? [texto] : []))
    const pregunta = antes.pop()!
    // Set before the first await, so a second press finds it and returns at once. The changes
    // after the await need runInAction, because the action ends there for MobX.
    this.ocupado = true
    try {
      const respuesta = await responderPreguntaLocal(pregunta, antes)
      runInAction(() => this.decir('asistente', respuesta))
    } catch (error) {
      const mensaje = mensajeDeError(error, 'No se pudo leer la respuesta. Inténtalo otra vez.')
      runInAction(() => this.decir('sistema', mensaje))
    } finally {
      runInAction(() => {
        this.ocupado = false
      })
    }
  }
}
