import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { leerJson, leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { responderPreguntaLocal } from './responderPreguntaLocal'

export interface MensajeChat {
  readonly rol: 'usuario' | 'asistente' | 'sistema'
  readonly texto: string
  readonly horaMs: number
}

const MAXIMO = 50
const MINIMO_LETRAS = 3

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
  readonly #soltar: () => void

  constructor() {
    makeAutoObservable(this, { mensajes: observableRef }, { autoBind: true })
    const { preferencias } = plataforma()
    const { pregunta, mensajesNl } = leerObjeto(leerJson(preferencias.leer(this.#clave)))
    this.pregunta = leerTexto(pregunta)
    this.mensajes = leerMensajes(mensajesNl)
    this.#soltar = reaction(
      () => (this.vacio ? '' : JSON.stringify({ pregunta: this.pregunta, mensajesNl: this.mensajes })),
      texto => {
        const escrito = texto ? preferencias.guardar(this.#clave, texto) : preferencias.quitar(this.#clave)
        // Nothing but a conversation is lost.
        void escrito.catch(() => {})
      },
    )
  }

  alCerrar() {
    this.#soltar()
  }

  get vacio(): boolean {
    return !this.pregunta && this.mensajes.length === 0
  }

  escribir(pregunta: string) {
    this.pregunta = pregunta
  }

  vaciar() {
    this.pregunta = ''
    this.mensajes = []
  }

  private decir(rol: MensajeChat['rol'], texto: string) {
    this.mensajes = [...this.mensajes, { rol, texto, horaMs: Date.now() }].slice(-MAXIMO)
  }

  async preguntar(texto: string = this.pregunta): Promise<void> {
    if (this.ocupado) return
    const pregunta = texto.trim()
    if (pregunta.length < MINIMO_LETRAS) {
      mostrarAviso('Reportes', 'Escribe una pregunta más completa.')
      return
    }
    const antes = this.mensajes.flatMap(({ rol, texto }) => (rol === 'usuario' ? [texto] : []))
    this.decir('usuario', pregunta)
    this.pregunta = ''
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
