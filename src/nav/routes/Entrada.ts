import { action, makeObservable, observableRef } from 'mobx'
import type { ReactNode } from 'react'
import { quitarDeRuta, registrar } from '#registry'
import { escribirRuta } from './rutas'

export type TipoEmergente = 'dialogo' | 'hoja' | 'modal'
export type Consulta = Readonly<Record<string, string>>

/** What a half-done screen says of itself when it is left in the background; what is missing comes from its route. */
export interface DatosPendiente {
  tipo?: string
  titulo?: string
  subtitulo?: string
  /** Which record it works on: two screens on the same one are one entry of the list. */
  claveRecurso?: string
  ruta?: string
  args?: Record<string, unknown>
}

interface DatosEntrada {
  tipo: 'pagina' | TipoEmergente
  /** The path of a page, the name of a pop-up. */
  nombre: string
  consulta?: Consulta
  argumentos?: unknown
  dibujar?: (cerrar: (resultado?: never) => void) => ReactNode
}

let ultima = 0

/** One page, dialog, sheet or modal of the navigator's stack. It owns the controllers that its view made. */
export class Entrada {
  /** Rises with every entry of this run. */
  readonly numero = ++ultima
  readonly id = `entrada-${this.numero}`
  readonly tipo: DatosEntrada['tipo']
  readonly nombre: string
  readonly dibujar: DatosEntrada['dibujar']
  consulta: Consulta
  argumentos: unknown
  /** Asked before a step back of the user; true means that it was taken care of and nothing closes. */
  alRegresar: (() => boolean) | undefined
  /** While this holds nothing that the user does leads away: neither a step back nor a key of the shell. */
  retiene: (() => boolean) | undefined
  /** Saves the draft and describes the screen when it goes to the background. */
  alDejarPendiente: (() => DatosPendiente) | undefined
  /** What it closed with. */
  readonly resultado: Promise<unknown>
  private resolver!: (resultado: unknown) => void
  private readonly controladores = new Map<string, object>()
  private cerrada = false

  constructor({ tipo, nombre, consulta = {}, argumentos, dibujar }: DatosEntrada) {
    this.tipo = tipo
    this.nombre = nombre
    this.dibujar = dibujar
    this.consulta = consulta
    this.argumentos = argumentos
    this.resultado = new Promise(resolver => {
      this.resolver = resolver
    })
    makeObservable(this, {
      consulta: observableRef,
      argumentos: observableRef,
      alRegresar: observableRef,
      retiene: observableRef,
      fijarDestino: action,
      fijarAlRegresar: action,
    })
  }

  get esPagina() {
    return this.tipo === 'pagina'
  }

  /** Route with its query, as the address shows it. */
  get ruta(): string {
    return escribirRuta(this.nombre, this.consulta)
  }

  fijarDestino(consulta: Consulta, argumentos: unknown) {
    this.consulta = consulta
    this.argumentos = argumentos
  }

  fijarAlRegresar(manejador: (() => boolean) | undefined) {
    this.alRegresar = manejador
  }

  /** The controller of that name; made at the first call and registered until the entry closes. */
  controlador<T extends object>(nombre: string, hacer: () => T): T {
    const hecho = this.controladores.get(nombre)
    if (hecho) return hecho as T
    const nuevo = hacer()
    if (this.cerrada) return nuevo
    this.controladores.set(nombre, nuevo)
    registrar(nombre as never, nuevo as never, { ruta: this.id })
    return nuevo
  }

  liberar(resultado?: unknown) {
    this.cerrada = true
    this.controladores.clear()
    quitarDeRuta(this.id)
    this.resolver(resultado)
  }
}
