/** Somebody who has signed in on this device, or its owner who has no account, as everybody may know him. */
export interface CuentaDelEquipo {
  /** His e-mail in small letters; empty for an owner without an account. */
  readonly correo: string
  /** The business whose data he works with; empty: those of no account. */
  readonly idTenant: string
  /** As the login server knows him. */
  readonly idCuenta: string
  readonly nombre: string
  /** This program's own name of the role. */
  readonly rol: string
  /** The keys that the owner has granted, parted by blanks; none: those of the role. */
  readonly permisos: string
  /** Opens this device for him. */
  readonly tienePin: boolean
  /** Chosen here, while the account couldn't be told. */
  readonly pinPorSubir: boolean
  /** He has a session with the cloud that hasn't ended, as far as is known. */
  readonly conSesion: boolean
  /** Where that business's data live, when not at the usual place. */
  readonly urlApi: string
}

/** With what opens the cloud. */
export interface CuentaAbierta extends CuentaDelEquipo {
  readonly token: string
}

/** A seller who opens this device with a name and a PIN, without an account. What else stands there is what his owner lets him do. */
export interface FichaVendedor {
  /** Negative, so that it is never an account's. */
  readonly id: number
  readonly usuario: string
  readonly rol: string
  readonly activo: boolean
  readonly [facultad: string]: unknown
}

/** `espera`: for how many milliseconds nobody may try under that name; 0: he may at once. */
export interface PinRechazado {
  bien: false
  espera: number
}

export type PruebaPin =
  | { bien: true; vendedor: FichaVendedor; cuenta?: undefined }
  | { bien: true; cuenta: CuentaDelEquipo; vendedor?: undefined }
  | PinRechazado

/** Who has come in, and the session with the cloud that goes with him: his own, or one that outlives him. */
export type Entrada = { enlace?: CuentaAbierta } & Exclude<PruebaPin, PinRechazado>

type Json = Readonly<Record<string, unknown>>

/** What this device tells the login server of itself. */
export type DatosEquipo = Json

/** What the login server says besides; empty where it doesn't. */
interface DatosRespuesta {
  resultado: string
  correo: string
  nombreNegocio: string
  /** What kind of business it is. */
  tipoNegocio: string
}

/** What the login server answered, without what opens anything. */
export interface RespuestaSesion {
  /** Who would come in, once he is let; nothing where the answer opens no session. */
  cuenta?: CuentaDelEquipo
  datos: DatosRespuesta
}

export type ResultadoRecuperacion =
  'ok' | 'pinInvalido' | 'sinSolicitud' | 'solicitudExpirada' | 'codigoInvalido' | 'demasiadosIntentos'

/**
 * Who may come in, and who is in. It keeps accounts, PINs, sellers and what opens the cloud, and lets each do only what
 * whoever it has let in may do: the page neither reads these nor says who works there. `negocio`: the business that this
 * device works for.
 */
export interface Acceso {
  /** Of all businesses; whoever came in last stands first. */
  cuentas(): Promise<CuentaDelEquipo[]>
  /** Who works for that business. */
  vendedores(negocio: string): Promise<FichaVendedor[]>

  /** Whether the PIN belongs to that name. Wrong ones count wherever they are typed, and too many lock the name. */
  probarPin(negocio: string, nombre: string, pin: string): Promise<PruebaPin>
  /** Whoever has this name and this PIN is in from now on. */
  entrarConPin(
    negocio: string,
    nombre: string,
    pin: string,
    equipo: DatosEquipo,
  ): Promise<Entrada | PinRechazado>
  /** The owner of work that nobody has locked, or an account that was left open. Nothing: it is behind a PIN. */
  entrarSinPin(negocio: string): Promise<{ cuenta?: CuentaDelEquipo; enlace?: CuentaAbierta } | undefined>
  /** Nobody is in any more. */
  cerrar(): Promise<void>

  /** Asks the login server whose account it is, and which businesses it has. */
  identificar(ruta: '/v1/sesion' | '/v1/sesion/google', cuerpo: Json): Promise<Json>
  /** Asks it for a session; nobody is in by that before `instalar`. `nombre`: where the account has none. */
  pedirSesion(
    ruta: '/v1/sesion/negocio' | '/v1/registro',
    cuerpo: Json,
    nombre: string,
  ): Promise<RespuestaSesion>
  /** Whom that answer names is in. `cuentaNueva`: the PIN and the rights of who was in without one go on in it, and so do his sellers. */
  instalar(cuentaNueva: boolean): Promise<CuentaAbierta>
  /** Whether nobody has ever worked in the business of that answer. Fails where its cloud doesn't answer. */
  estaSinEstrenar(): Promise<boolean>
  /** Nobody will use that answer. */
  descartar(): Promise<void>
  /** The business that comes in takes the place of another, whose people go. */
  olvidarNegocio(anterior: string, nuevo: string): Promise<void>

  /** The session with the cloud for whoever is in, or for nobody, to send what is left of that business. */
  enlazar(negocio: string): Promise<CuentaAbierta | undefined>
  /** That is sent. Whoever is on his way in has still proved what he has proved. */
  desenlazar(): Promise<void>
  /** New keys for the session in use. Nothing: he has left meanwhile, or has signed in again. */
  renovar(equipo: DatosEquipo): Promise<RenovacionSesion | undefined>
  /** The cloud has ended that session for good. */
  perder(cuenta: Pick<CuentaDelEquipo, 'correo' | 'idTenant'>): Promise<void>
  /** Whoever is in signs out, here and in the cloud. */
  salir(): Promise<void>
  /** He leaves this device for good. True where the account leaves with him. */
  salirDelEquipo(): Promise<boolean>

  /**
   * Another PIN for whoever is in; what is wrong with the one he has. `soloAqui`: nobody knows whether his account has one
   * already, and that one holds.
   */
  cambiarPin(nuevo: string, actual: string, soloAqui?: boolean): Promise<PinRechazado | undefined>
  /** The PIN that his account has already opens this device, too. Fails where the cloud doesn't agree. */
  traerPin(pin: string): Promise<void>
  /** He has just typed it. False where his account has another one by now: it opens nothing any more. */
  revisarPin(pin: string): Promise<boolean>
  /** What support is asked to sign for somebody who forgot his PIN. */
  solicitudRecuperacion(): Promise<string>
  /** Whoever runs the shop has another PIN, if support has signed for him. */
  recuperarPin(negocio: string, pin: string, codigo: string): Promise<ResultadoRecuperacion>

  /** What the owner lets whoever is in do has changed; what holds now. */
  renovarPermisos(permisos: string): Promise<string>
  /**
   * Whoever is in may decide who may do what, and a setting that does so now says this: only then it goes to the cloud from
   * here. On this device it holds before the cloud has heard of it. `deAntes`: it has been in force here for long; what has been
   * decided otherwise stays.
   */
  avalar(clave: string, valor: Json, deAntes?: boolean): Promise<void>
  agregarVendedor(nombre: string, pin: string, negocio: string): Promise<FichaVendedor>
  cambiarVendedor(
    negocio: string,
    id: number,
    cambios: { pin?: string; activo?: boolean; politica?: Readonly<Record<string, boolean>> },
  ): Promise<void>
  /** An employee has got another PIN from whoever runs the shop: wrong ones typed here before don't count any more. */
  desbloquearEmpleado(correo: string): Promise<void>

  /** A code for whoever agrees to something. What is given stands for it in the message that the cloud is asked to send him. */
  nuevoCodigo(): Promise<string>
  /** Whether it is the one that he got; too many wrong ones, and it is good for nothing. */
  probarCodigo(vale: string, texto: string): Promise<'bien' | 'mal' | 'agotado'>

  /** PINs by which somebody only says that he has come to work. */
  fijarPinJornada(idEmpleado: string, pin: string): Promise<void>
  /** Nothing: he has none here. `visto`: it was compared; too many wrong ones before, and it isn't. */
  probarPinJornada(
    idEmpleado: string,
    pin: string,
  ): Promise<{ bien: boolean; espera: number; visto: boolean } | undefined>
}

interface RenovacionSesion {
  cuenta: CuentaAbierta
  datos: DatosRespuesta
}
