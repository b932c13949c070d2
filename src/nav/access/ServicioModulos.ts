import { compareStructural, makeAutoObservable, observableRef, runInAction } from 'mobx'
import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { moduloListo } from './moduloListo'
import {
  cargarInterruptores,
  type Interruptores,
  interruptoresPorGiro,
  moduloActivo,
  sinCajaPendiente,
} from './modulos'

declare module '#registry' {
  interface Servicios {
    ServicioModulos: ServicioModulos
  }
}

const CLAVE_MODULOS = 'vavo.modulos'
/** Beside the switches, so that they go where these go. */
export const APAGADOS_CON = 'apagados_con'
const CLAVE_GIRO = 'vavo.tipo_negocio'

type ApagadosCon = Readonly<Record<string, readonly string[]>>

const leerApagadosCon = (valor: unknown): ApagadosCon =>
  Object.fromEntries(
    Object.entries(leerObjeto(valor)).map(([clave, otros]) => [clave, leerLista(otros).map(leerTexto)]),
  )

/** The module switches and the type of business in force. */
export class ServicioModulos {
  giro: string | undefined
  interruptores: Interruptores = {}
  /** What went off with a module and comes back with it, by that module. */
  apagadosCon: ApagadosCon = {}

  /** The user switched this; whoever tells the other devices sets it. */
  alGuardar: ((cambios: Readonly<Record<string, unknown>>) => Promise<void>) | undefined

  constructor() {
    makeAutoObservable(
      this,
      { interruptores: observableRef, apagadosCon: observableRef, alGuardar: false },
      { autoBind: true },
    )
    this.cargar()
  }

  cargar() {
    const { preferencias } = plataforma()
    const giro = preferencias.leer(CLAVE_GIRO)
    this.giro = typeof giro === 'string' && giro ? giro : undefined
    const guardados = cargarInterruptores(preferencias.leer(CLAVE_MODULOS), this.giro)
    this.interruptores = sinCajaPendiente(guardados, moduloListo)
    this.apagadosCon = leerApagadosCon(leerObjeto(leerJson(preferencias.leer(CLAVE_MODULOS)))[APAGADOS_CON])
  }

  activo(clave: string): boolean {
    return moduloActivo(this.interruptores, clave)
  }

  /** All that the other devices of the business should know. */
  get ajustes(): Readonly<Record<string, unknown>> {
    return { ...this.interruptores, [APAGADOS_CON]: this.apagadosCon }
  }

  /** `tambien`: what was chosen together with them. */
  async guardar(
    interruptores: Interruptores,
    apagadosCon: ApagadosCon = {},
    tambien: Readonly<Record<string, unknown>> = {},
  ) {
    const { ajustes: antes } = this
    this.interruptores = interruptores
    this.apagadosCon = apagadosCon
    const { ajustes } = this
    await plataforma().preferencias.guardar(CLAVE_MODULOS, JSON.stringify(ajustes))
    const cambios = Object.entries(ajustes).filter(
      ([clave, valor]) => !compareStructural(valor, antes[clave]),
    )
    await this.alGuardar?.({ ...Object.fromEntries(cambios), ...tambien })
  }

  /** As another device of the business has them. `giro`: empty for the general type; missing where nobody tells. */
  adoptar(ajustes: Readonly<Record<string, unknown>>, giro?: string) {
    const { preferencias } = plataforma()
    void preferencias.guardar(CLAVE_MODULOS, JSON.stringify(ajustes))
    if (giro !== undefined) void this.fijarGiro(giro)
    this.cargar()
  }

  async fijarGiro(giro: string | undefined) {
    this.giro = giro || undefined
    const { preferencias } = plataforma()
    await (giro ? preferencias.guardar(CLAVE_GIRO, giro) : preferencias.quitar(CLAVE_GIRO))
  }

  /** As its account knows it: holds where nobody has chosen modules, here or on another device. */
  async suponerGiro(giro: string) {
    if (!giro || this.giro || plataforma().preferencias.leer(CLAVE_MODULOS)) return
    await this.fijarGiro(giro)
    runInAction(() => this.cargar())
  }

  /** The type of business with the modules that belong to it; gives those that weren't on before. */
  async aplicarGiro(giro: string | undefined): Promise<string[]> {
    const antes = this.interruptores
    await this.fijarGiro(giro)
    await this.guardar(interruptoresPorGiro(giro), {}, { tipo_negocio: giro || null })
    runInAction(() => this.cargar())
    return Object.keys(this.interruptores).filter(clave => !moduloActivo(antes, clave) && this.activo(clave))
  }
}
