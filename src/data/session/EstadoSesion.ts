import { makeAutoObservable, observableRef } from 'mobx'

declare module '#registry' {
  interface Servicios {
    EstadoSesion: EstadoSesion
  }
}

export interface PerfilUsuario {
  readonly idUsuario: number
  readonly usuario: string
  readonly nombreCompleto?: string
  readonly telefono?: string
  readonly direccion?: string
  readonly email?: string
  readonly cedulaProfesional?: string
  readonly rol: string
  readonly fotoUrl?: string
}

export const USUARIO_DUENO = 'administrador'

/** Whoever works without an account and without a name of their own: the owner of the shop. */
const DUENO: PerfilUsuario = {
  idUsuario: 0,
  usuario: USUARIO_DUENO,
  nombreCompleto: 'Dueño',
  rol: 'ADMINISTRADOR',
}

/** Who is using the program now. Only signing in, restoring and renewing open a session; reading a token never does. */
export class EstadoSesion {
  token: string | undefined
  /** Settled once: restored, signed in or entered without an account. */
  resuelta = false
  /** Works on the data of this device, without a cloud account. */
  sinCuenta = false
  usuarioActual: PerfilUsuario = DUENO

  constructor() {
    makeAutoObservable(this, { usuarioActual: observableRef }, { autoBind: true })
  }

  get tieneSesion() {
    return Boolean(this.token) || this.sinCuenta
  }

  /** Id and name that records keep of who made them; nothing for the nameless owner. */
  get identidadGuardada(): { id: number; nombre: string } | undefined {
    const { idUsuario, usuario } = this.usuarioActual
    return this.tieneSesion && idUsuario !== 0 ? { id: idUsuario, nombre: usuario } : undefined
  }

  abrirSesionNube(token: string, usuario: PerfilUsuario) {
    this.token = token
    this.sinCuenta = false
    this.usuarioActual = usuario
    this.resuelta = true
  }

  activarUsuarioLocal(usuario: PerfilUsuario = DUENO) {
    this.token = undefined
    this.sinCuenta = true
    this.usuarioActual = usuario
    this.resuelta = true
  }

  /** Nobody is signed in; the question who it is has been settled. */
  cerrar() {
    this.token = undefined
    this.sinCuenta = false
    this.usuarioActual = DUENO
    this.resuelta = true
  }
}
