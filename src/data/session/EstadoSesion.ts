import { makeAutoObservable, observable } from 'mobx'
import { exigirMando } from './mando'

declare module '#registry' {
  interface Servicios {
    EstadoSesion: EstadoSesion
  }
}

export interface PerfilUsuario {
  readonly idUsuario: number
  /** As the login server knows him, where he has an account. */
  readonly idCuenta?: string
  readonly usuario: string
  readonly nombreCompleto?: string
  readonly telefono?: string
  readonly direccion?: string
  readonly email?: string
  readonly rol: string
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

interface QuienEsta {
  readonly usuarioActual: PerfilUsuario
  readonly token?: string
  readonly cuentaPropia: boolean
  readonly tieneSesion: boolean
  readonly resuelta: boolean
  readonly motivoCierre?: MotivoCierre
}

const NADIE: QuienEsta = { usuarioActual: DUENO, cuentaPropia: false, tieneSesion: false, resuelta: false }

/** Who is using the program now. Only signing in, restoring and renewing open a session; reading a token never does. */
export class EstadoSesion {
  readonly #quien = observable.box(NADIE, { deep: false })

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  get usuarioActual() {
    return this.#quien.get().usuarioActual
  }

  /** Of the session that this device has with the cloud, whoever works here. */
  get token(): string | undefined {
    return this.#quien.get().token
  }

  set token(token: string | undefined) {
    this.poner({ ...this.#quien.get(), token })
  }

  /** It is his own: what the cloud says of that account holds for him. */
  get cuentaPropia() {
    return this.#quien.get().cuentaPropia
  }

  get tieneSesion() {
    return this.#quien.get().tieneSesion
  }

  /** Settled once: restored, signed in or entered without an account. */
  get resuelta() {
    return this.#quien.get().resuelta
  }

  get motivoCierre() {
    return this.#quien.get().motivoCierre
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

  abrirSesionNube(token: string, usuarioActual: PerfilUsuario) {
    this.poner({ usuarioActual, token, cuentaPropia: true, tieneSesion: true, resuelta: true })
  }

  /** `token`: of somebody else's session, which takes to the cloud what he does. */
  activarUsuarioLocal(usuarioActual: PerfilUsuario = DUENO, token?: string) {
    this.poner({ usuarioActual, token, cuentaPropia: false, tieneSesion: true, resuelta: true })
  }

  /** Nobody is signed in; the question who it is has been settled. */
  cerrar(motivoCierre?: MotivoCierre) {
    this.poner({ ...NADIE, resuelta: true, motivoCierre })
  }

  private poner(quien: QuienEsta) {
    exigirMando()
    Object.freeze(quien.usuarioActual)
    this.#quien.set(quien)
  }
}
