import { makeAutoObservable, observableRef } from 'mobx'
import { type PerfilAcceso, perfilDeJson, perfilDeRol, perfilSesionCerrada } from './PerfilAcceso'

declare module '#registry' {
  interface Servicios {
    RolActual: RolActual
  }
}

/** Holds the access profile in force; views that read it redraw when the user or the role changes. */
export class RolActual {
  perfil: PerfilAcceso = perfilDeRol('INSTALADOR')

  constructor() {
    makeAutoObservable(this, { perfil: observableRef }, { autoBind: true })
  }

  fijarPerfil(perfil: PerfilAcceso) {
    this.perfil = perfil
  }

  fijarRol(rol: string) {
    this.perfil = perfilDeRol(rol)
  }

  /** With the keys that the owner has granted; without any the role's own hold. */
  fijarPermisos(rol: string, permisos: readonly string[]) {
    this.perfil = perfilDeJson({ rol, permisos })
  }

  /** Nobody is signed in. */
  cerrar() {
    this.perfil = perfilSesionCerrada
  }
}
