import { makeAutoObservable, observableRef, runInAction } from 'mobx'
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
const CLAVE_GIRO = 'vavo.tipo_negocio'

/** The module switches and the type of business in force. */
export class ServicioModulos {
  giro: string | undefined
  interruptores: Interruptores = {}

  /** The user switched something; whoever tells the other devices sets it. */
  alGuardar: (() => Promise<void>) | undefined

  constructor() {
    makeAutoObservable(this, { interruptores: observableRef, alGuardar: false }, { autoBind: true })
    this.cargar()
  }

  cargar() {
    const { preferencias } = plataforma()
    const giro = preferencias.leer(CLAVE_GIRO)
    this.giro = typeof giro === 'string' && giro ? giro : undefined
    const guardados = cargarInterruptores(preferencias.leer(CLAVE_MODULOS), this.giro)
    this.interruptores = sinCajaPendiente(guardados, moduloListo)
  }

  activo(clave: string): boolean {
    return moduloActivo(this.interruptores, clave)
  }

  async guardar(interruptores: Interruptores) {
    this.interruptores = interruptores
    await plataforma().preferencias.guardar(CLAVE_MODULOS, JSON.stringify(interruptores))
    await this.alGuardar?.()
  }

  /** As another device of the business has them. */
  adoptar(interruptores: Interruptores, giro: string) {
    const { preferencias } = plataforma()
    void preferencias.guardar(CLAVE_MODULOS, JSON.stringify(interruptores))
    if (giro) void preferencias.guardar(CLAVE_GIRO, giro)
    this.cargar()
  }

  async fijarGiro(giro: string | undefined) {
    this.giro = giro || undefined
    const { preferencias } = plataforma()
    await (giro ? preferencias.guardar(CLAVE_GIRO, giro) : preferencias.quitar(CLAVE_GIRO))
  }

  /** The type of business with the modules that belong to it; gives those that weren't on before. */
  async aplicarGiro(giro: string | undefined): Promise<string[]> {
    const antes = this.interruptores
    await this.fijarGiro(giro)
    await this.guardar(interruptoresPorGiro(giro))
    runInAction(() => this.cargar())
    return Object.keys(this.interruptores).filter(clave => !moduloActivo(antes, clave) && this.activo(clave))
  }
}
