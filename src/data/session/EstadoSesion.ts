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
export const DUENO: PerfilUsuario = {
  idUsuario: 0,
  usuario: USUARIO_DUENO,
  nombreCompleto: 'Dueño',
  rol: 'ADMINISTRADOR',
}

/** Why nobody is in any more. Nothing: he wanted it so. */
export type MotivoCierre = 'terminada' | 'cambioPin'

/** Who is using the program now. Only signing in, restoring and renewing open a session; reading a token never does. */
export class EstadoSesion {
  /** Of the session that this device has with the cloud, whoever works here. */
  token: string | undefined
  /** It is his own: what the cloud says of that account holds for him. */
  cuentaPropia = false
  /** Settled once: restored, signed in or entered without an account. */
  resuelta = false
  tieneSesion = false
  motivoCierre: MotivoCierre | undefined
  usuarioActual: PerfilUsuario = DUENO

  constructor() {
    makeAutoObservable(this, { usuarioActual: observableRef }, { autoBind: true })
  }

  /** Works on the data of this device, and nothing of it reaches the cloud now. */
  get sinCuenta() {
    return this.tieneSesion && !this.token
  }

  /** Id and name that records keep of who made them; nothing for the nameless owner. */
  get identidadGuardada(): { id: number; nombre: string } | undefined {
    const { idUsuario, usuario } = this.usuarioActual
    return this.tieneSesion && idUsuario !== 0 ? { id: idUsuario, nombre: usuario } : undefined
  }

  abrirSesionNube(token: string, usuario: PerfilUsuario) {
    this.entrar(usuario, token, true)
  }

  /** `token`: of somebody else's session, which takes to the cloud what he does. */
  activarUsuarioLocal(usuario: PerfilUsuario = DUENO, token?: string) {
    this.entrar(usuario, token, false)
  }

  private entrar(usuario: PerfilUsuario, token: string | undefined, cuentaPropia: boolean) {
    Object.assign(this, { usuarioActual: usuario, token, cuentaPropia, tieneSesion: true, resuelta: true })
    this.motivoCierre = undefined
  }

  /** Nobody is signed in; the question who it is has been settled. */
  cerrar(motivo?: MotivoCierre) {
    Object.assign(this, { usuarioActual: DUENO, token: undefined, cuentaPropia: false, tieneSesion: false })
    this.motivoCierre = motivo
    this.resuelta = true
  }
}
