import { makeAutoObservable, observable } from 'mobx'
import { exigirMando } from '#data/session/mando'
import { type PerfilAcceso, perfilDeJson, perfilDeRol, perfilSesionCerrada } from './PerfilAcceso'

declare module '#registry' {
  interface Servicios {
    RolActual: RolActual
  }
}

/** Holds the access profile in force; views that read it redraw when the user or the role changes. */
export class RolActual {
  readonly #perfil = observable.box<PerfilAcceso>(perfilDeRol('INSTALADOR'), { deep: false })

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get perfil() {
    return this.#perfil.get()
  }

  fijarPerfil(perfil: PerfilAcceso) {
    exigirMando()
    this.#perfil.set(Object.freeze(perfil))
  }

  fijarRol(rol: string) {
    this.fijarPerfil(perfilDeRol(rol))
  }

  /** With the keys that the owner has granted; without any the role's own hold. */
  fijarPermisos(rol: string, permisos: readonly string[]) {
    this.fijarPerfil(perfilDeJson({ rol, permisos }))
  }

  /** Nobody is signed in. */
  cerrar() {
    this.fijarPerfil(perfilSesionCerrada)
  }
}
