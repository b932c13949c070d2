import { makeAutoObservable, observableRef } from 'mobx'
import { type PerfilAcceso, perfilDeRol, perfilSesionCerrada } from './PerfilAcceso'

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

  /** Nobody is signed in. */
  cerrar() {
    this.perfil = perfilSesionCerrada
  }
}
