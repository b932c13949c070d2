import { idDispositivo } from '#data/cloud/idDispositivo'
import { fijarUrlNegocio, hayUrlLogin } from '#data/cloud/urls'
import { type PreguntasCuenta, vincularBaseLocalCuenta } from '#data/database/cuenta'
import { leerObjetos } from '#data/database/valores'
import { subirYConfirmar } from '#data/sync/sinNoticia'
import { buscar, buscarOpcional } from '#registry'
import { APP, ErrorLogin, pedirLogin } from './ClienteLogin'
import {
  anotarSiHayPin,
  type CuentaDelEquipo,
  esLaMisma,
  guardarCuenta,
  leerCuentas,
  olvidarCuentas,
  perfilDeCuenta,
  reponerAcceso,
} from './CuentasDelEquipo'
import {
  cuentaActual,
  guardarClaveDe,
  hayClaveCuentaLocal,
  invalidarClave,
  tieneCandado,
} from './claveCuenta'
import type { MotivoCierre, PerfilUsuario } from './EstadoSesion'
import { jwtPorVencer } from './jwt'
import { type Acceso, leerBloqueAcceso } from './leerBloqueAcceso'
import { tomarMando } from './mando'
import { esPinDeLaCuenta, subirPinCuenta, tienePinLaCuenta } from './pinDeLaCuenta'
import { cuentasDe, olvidarFallosPin, type PruebaPin, probarPin } from './probarPin'
import { origenCliente } from './SesionPresente'
import { ADMINISTRADOR, guardarPinUsuarioLocal, leerUsuariosLocales } from './UsuariosLocales'

declare module '#registry' {
  interface Servicios {
    ServicioSesion: ServicioSesion
  }
}

export interface NegocioDeCuenta {
  id: string
  nombre: string
  rol: string
}

/** Who somebody is has been settled; the business is still to be chosen. None at all: its cloud was deleted. */
export interface EleccionNegocio {
  correo: string
  nombre: string
  tokenEleccion: string
  negocios: readonly NegocioDeCuenta[]
}

export type Identificacion =
  { correo: string; contrasena: string } | { correo: string; idToken: string; nombre?: string }

export interface DatosRegistro {
  negocio: string
  correo: string
  /** Of a new account with a password. */
  contrasena?: string
  nombre?: string
  /** Of one that Google vouches for. */
  idToken?: string
  documentos: readonly string[]
}

/** After these the session is over; whatever else goes wrong, it may still be good. */
const DEFINITIVOS = ['sesion_invalida', 'sesion_expirada', 'sin_refresh', 'negocio_sin_nube']

/**
 * Every way into the program. Each opens its database before anybody counts as signed in, and each wants its proof
 * itself: a PIN, or what the login server answered.
 */
export class ServicioSesion {
  #decidir = <T>(hacer: () => T): T => hacer()
  /** The account whose session this device has with the cloud: that of whoever works here, or one that outlives him. */
  #enlace: CuentaDelEquipo | undefined
  #renovacion: Promise<boolean> | undefined
  #perdida: Promise<void> | undefined
  /** Another one whenever somebody comes in or the till is locked: what began before that decides nothing any more. */
  #turno = 0
  /** The cloud doesn't know this session any more: it was closed from elsewhere, or its user was dropped. */
  #rechazada = false
  /** Whoever works here has typed his PIN. */
  #conPin = false
  /** He gets back in by it once the till is locked. */
  tienePin = false
  /** Somebody is signing out: nothing else may end or renew the session. */
  cerrandoSesion = false
  /** What the user is asked before a business comes into this device; whoever can ask sets it. */
  preguntas: PreguntasCuenta | undefined

  /** From now on nothing else in the program lets anybody in, or gives him rights. */
  tomarMando() {
    this.#decidir = tomarMando()
  }

  /** Who comes in when the program starts: the page to show first. */
  async arranqueSesion(): Promise<'/' | '/auth-usuarios'> {
    const acceso = buscar('EstadoAcceso')
    await acceso.cargar()
    if (!acceso.sellado) await reponerAcceso()
    const [ultima] = acceso.tieneClaveLocal || acceso.sellado ? [] : await cuentasConSesion()
    if (ultima) {
      await this.#abrirSesion(ultima)
      void this.manejarSesionPerdida({ recienAbierta: true })
      return '/'
    }
    if (acceso.configurado) {
      this.#decidir(() => buscar('EstadoSesion').cerrar())
      return '/auth-usuarios'
    }
    return (await this.#entrarSinPin()) ? '/' : '/auth-usuarios'
  }

  /** False where the work is behind a PIN, also when somebody took that away: it stays shut. */
  async #entrarSinPin(): Promise<boolean> {
    const acceso = buscar('EstadoAcceso')
    await buscar('BaseLocal').abrir(acceso.cuentaLigada)
    if (!(await hayClaveCuentaLocal()) && !(await tieneCandado())) {
      await this.#trabajarComo()
      return true
    }
    await acceso.fijar({ tieneClaveLocal: true })
    this.bloquear()
    await buscar('BaseLocal').cerrar()
    return false
  }

  /** Work without an account, apart from what belongs to any business. False where that is behind a PIN. */
  async seguirSinCuenta(): Promise<boolean> {
    if (buscar('EstadoSesion').tieneSesion || (await hayClaveCuentaLocal())) return false
    await buscar('EstadoAcceso').fijar({ cuentaLigada: '' })
    return this.#entrarSinPin()
  }

  /**
   * Whoever has this name and this PIN works here from now on. An account goes on with its session; where the cloud has
   * ended that, the same person goes on without, with his half-made sales and no more rights than before.
   */
  async entrarConPin(nombre: string, pin: string): Promise<PruebaPin> {
    const enEquipo = await probarPin(nombre, pin)
    const prueba = enEquipo.bien || enEquipo.espera ? enEquipo : await this.#probarPinNuevo(nombre, pin)
    if (!prueba.bien) return prueba
    const { cuenta, vendedor } = prueba
    const conSesion = Boolean(cuenta?.token) && hayUrlLogin()
    if (vendedor) await this.#trabajarComo({ ...vendedor, idUsuario: vendedor.id })
    else if (conSesion) await this.#abrirSesion(cuenta)
    else await this.#trabajarComo(perfilDeCuenta(cuenta), cuenta.permisos)
    this.#conPin = true
    this.tienePin = true
    if (conSesion) void this.#revisarEntrada(pin).catch(() => {})
    return prueba
  }

  /** The owner may have given him another PIN, which only his account knows yet. */
  async #probarPinNuevo(nombre: string, pin: string): Promise<PruebaPin> {
    for (const cuenta of await cuentasDe(nombre)) {
      const token = await this.#llaveDe(cuenta)
      if (!token || !(await esPinDeLaCuenta(token, pin))) continue
      await guardarClaveDe(cuenta, pin)
      await olvidarFallosPin(nombre)
      return { bien: true, cuenta: (await cuentasDe(nombre)).find(otra => esLaMisma(otra, cuenta))! }
    }
    return { bien: false, espera: 0 }
  }

  /** He is at work already; now the cloud is asked whether his session and his PIN are still good. */
  async #revisarEntrada(pin: string): Promise<void> {
    await this.manejarSesionPerdida({ recienAbierta: true })
    const turno = this.#turno
    const enlace = this.#enlace
    if (!enlace || !buscar('EstadoSesion').cuentaPropia) return
    const porSubir = enlace.pinPorSubir || (await tienePinLaCuenta(enlace.token)) === false
    const bien = await (porSubir ? subirPinCuenta(enlace.token, pin) : esPinDeLaCuenta(enlace.token, pin))
    if (turno !== this.#turno) return
    if (porSubir && bien) await guardarCuenta(enlace, { pinPorSubir: false })
    // Meanwhile he may have chosen another himself.
    if (porSubir || bien !== false || (await cuentaActual())?.pin !== enlace.pin) return
    await invalidarClave(enlace)
    this.bloquear('cambioPin')
  }

  /** The PIN that his account has already opens this device, too. Fails where the cloud doesn't agree. */
  async traerPin(pin: string): Promise<void> {
    const cuenta = await cuentaActual()
    if (!cuenta) throw new ErrorLogin('sin_sesion', 'No hay sesión para verificar el PIN')
    await pedirLogin('POST', '/v1/cuenta/pin/verificar', { cuerpo: { pin }, token: cuenta.token })
    await guardarClaveDe(cuenta, pin)
    this.tienePin = true
  }

  /**
   * Another PIN for whoever works here. `actual`: the one he has. Only who has just proved by his account who he is may
   * do without, and a first one needs none.
   */
  async cambiarPin(nuevo: string, actual = ''): Promise<PruebaPin | undefined> {
    const { usuarioActual, token, cuentaPropia } = buscar('EstadoSesion')
    const { email: correo = '', idUsuario, usuario, rol } = usuarioActual
    const esVendedor = idUsuario < 0
    const tiene = esVendedor || Boolean((await cuentaActual())?.pin)
    if (tiene && (actual || this.#conPin || esVendedor)) {
      const prueba = await probarPin(esVendedor ? usuario : correo || ADMINISTRADOR, actual)
      if (!prueba.bien) return prueba
    }
    if (esVendedor) await guardarPinUsuarioLocal(idUsuario, nuevo)
    else {
      const quien = { correo, idTenant: buscar('EstadoAcceso').cuentaLigada }
      const pinPorSubir = !(token && cuentaPropia && (await subirPinCuenta(token, nuevo)))
      await guardarClaveDe(quien, nuevo, { rol, pinPorSubir })
    }
    this.tienePin = true
    await olvidarFallosPin(esVendedor ? usuario : correo || ADMINISTRADOR)
    return undefined
  }

  /**
   * Opens the work of this device for somebody whose own account isn't at hand: a seller, or its owner. What he does
   * reaches the cloud all the same while anybody's session here is good.
   */
  async #trabajarComo(perfil?: PerfilUsuario, permisos = '', turno?: number): Promise<void> {
    await buscar('BaseLocal').abrir(buscar('EstadoAcceso').cuentaLigada)
    const rol = perfil?.rol ?? 'ADMINISTRADOR'
    const cuentas = await cuentasConSesion()
    // Nobody who runs the shop works through the account of somebody who may do less.
    const prestada =
      cuentas.find(cuenta => cuenta.rol === 'ADMINISTRADOR') ??
      (rol === 'ADMINISTRADOR' ? undefined : cuentas[0])
    if (turno !== undefined && turno !== this.#turno) return
    this.#detenerNube()
    this.#decidir(() => buscar('EstadoSesion').activarUsuarioLocal(perfil, prestada?.token))
    this.#aplicarPermisos({ rol, permisos })
    if (prestada) this.#conectar(prestada)
  }

  /** Asks the account which businesses it has. The only one is entered at once. */
  async identificar(datos: Identificacion): Promise<EleccionNegocio> {
    const conGoogle = 'idToken' in datos
    const respuesta = await pedirLogin('POST', conGoogle ? '/v1/sesion/google' : '/v1/sesion', {
      cuerpo: conGoogle
        ? { app: APP, id_token: datos.idToken }
        : { app: APP, correo: datos.correo, contrasena: datos.contrasena },
    })
    const tokenEleccion = String(respuesta.token_eleccion ?? '')
    if (!tokenEleccion) throw new ErrorLogin('sin_negocios', 'No hay negocios en la cuenta')
    return {
      correo: datos.correo.trim().toLowerCase(),
      nombre: (conGoogle && datos.nombre) || '',
      tokenEleccion,
      negocios: leerNegocios(respuesta.negocios),
    }
  }

  /** False when the user went back before anything changed. `cuentaNueva`: it was made here, and had to be confirmed. */
  async entrarANegocio(
    { correo, nombre, tokenEleccion }: EleccionNegocio,
    idTenant: string,
    { reactivar = false, cuentaNueva = false } = {},
  ): Promise<boolean> {
    const respuesta = await pedirLogin('POST', '/v1/sesion/negocio', {
      cuerpo: {
        token_eleccion: tokenEleccion,
        id_tenant: idTenant,
        ...(await datosEquipo()),
        ...(reactivar && { reactivar }),
      },
    })
    return this.#instalarSesion(respuesta, { idTenant, nombre, correo }, cuentaNueva)
  }

  /** A new account with its first business. `correo_pendiente`: a link that was sent must be opened first. */
  async registrarNegocio(datos: DatosRegistro): Promise<boolean> {
    const { negocio, correo, contrasena, nombre = '', idToken, documentos } = datos
    const quien = idToken
      ? { token_google: idToken }
      : { correo: correo.trim(), contrasena, nombre: nombre.trim() }
    const respuesta = await pedirLogin('POST', '/v1/registro', {
      cuerpo: { app: APP, nombre_negocio: negocio.trim(), ...quien, documentos, ...(await datosEquipo()) },
    })
    if (respuesta.resultado === 'correo_pendiente') {
      const pendiente = String(respuesta.correo ?? correo)
      throw new ErrorLogin('correo_pendiente', pendiente, pendiente)
    }
    const antes = { idTenant: '', nombre: nombre.trim(), correo: correo.trim().toLowerCase() }
    return this.#instalarSesion(respuesta, antes, true)
  }

  /** Everything is read and asked before anything is stored: a no leaves the former session as it was. */
  async #instalarSesion(
    respuesta: Record<string, unknown>,
    antes: Pick<Acceso, 'idTenant' | 'nombre' | 'correo'>,
    cuentaNueva = false,
  ): Promise<boolean> {
    const sesion = leerBloqueAcceso(respuesta, antes)
    if (!sesion) throw new ErrorLogin('sesion_invalida', 'Respuesta de sesión incompleta')
    await buscar('EstadoAcceso').abrirSellado()
    // The PIN by which its owner opens this device without an account becomes that of his first one.
    const dueno = cuentaNueva ? await cuentaActual() : undefined
    const abierta =
      this.preguntas &&
      (await vincularBaseLocalCuenta(sesion.idTenant, this.preguntas, {
        traerTrabajoLocal: cuentaNueva,
        soltarSesion: () => {
          const { token } = buscar('EstadoSesion')
          this.#prestar(undefined)
          return () => this.#prestar(token)
        },
      }))
    if (!abierta) {
      // Nobody will use these tokens.
      cerrarEnNube(sesion)
      return false
    }
    await this.#retirarSinPin(sesion)
    const cambios = dueno?.pin ? { ...sesion, pin: dueno.pin, pinPorSubir: true } : sesion
    const cuenta = await guardarCuenta(sesion, cambios, { primero: true })
    await this.#anotarNegocio(respuesta)
    await this.#abrirSesion(cuenta)
    return true
  }

  /** Without a PIN of his own nobody gets back to his session: it would only lie there, open to all. */
  async #retirarSinPin(quienEntra: Acceso) {
    const sobra = (cuenta: CuentaDelEquipo) => !cuenta.pin && !esLaMisma(cuenta, quienEntra)
    for (const cuenta of await leerCuentas()) if (sobra(cuenta)) cerrarEnNube(cuenta)
    await olvidarCuentas(sobra)
  }

  #empezarTurno() {
    this.#turno++
    this.#perdida = undefined
  }

  /** Online or not: what the device knows is shown at once. */
  async #abrirSesion(cuenta: CuentaDelEquipo) {
    await buscar('BaseLocal').abrir(cuenta.idTenant)
    this.#empezarTurno()
    this.#conPin = false
    this.tienePin = cuenta.pin !== ''
    this.#decidir(() => buscar('EstadoSesion').abrirSesionNube(cuenta.token, perfilDeCuenta(cuenta)))
    this.#aplicarPermisos(cuenta)
    this.#conectar(cuenta)
  }

  /** Whoever works here, or nobody, goes on with this session to the cloud. */
  #prestar(token: string | undefined) {
    this.#decidir(() => {
      buscar('EstadoSesion').token = token
    })
  }

  #conectar(cuenta: CuentaDelEquipo) {
    this.#enlace = cuenta
    fijarUrlNegocio(cuenta.urlApi)
    void buscarOpcional('MonitorConexion')?.iniciar()
    buscarOpcional('CanalPresencia')?.iniciar()
    buscarOpcional('CanalSyncVivo')?.iniciar()
  }

  #aplicarPermisos({ rol, permisos }: Pick<CuentaDelEquipo, 'rol' | 'permisos'>) {
    const claves = permisos.split(' ').filter(Boolean)
    this.#decidir(() => buscar('RolActual').fijarPermisos(rol, claves))
  }

  /** The owner granted other rights. They hold at once, and also when the program starts without internet. */
  async renovarPermisos(): Promise<void> {
    const permisos = buscarOpcional('ListaPermisosEmpleado')?.propios?.join(' ')
    const enlace = this.#enlace
    if (permisos === undefined || !enlace || enlace.permisos === permisos) return
    this.#enlace = { ...enlace, permisos }
    this.#aplicarPermisos(this.#enlace)
    await guardarCuenta(enlace, { permisos })
  }

  #detenerNube() {
    this.#empezarTurno()
    this.#enlace = undefined
    this.#conPin = false
    this.tienePin = false
    fijarUrlNegocio()
    buscarOpcional('MonitorConexion')?.detener()
    buscarOpcional('CanalPresencia')?.detener()
    buscarOpcional('CanalSyncVivo')?.detener()
  }

  /** Whether the session can still be used. Without network it can. One request serves all who ask meanwhile. */
  async renovarSesion({ forzar = false } = {}): Promise<boolean> {
    const enlace = this.#enlace
    if (!enlace || this.cerrandoSesion) return false
    if (!forzar && !jwtPorVencer(enlace.token)) return true
    this.#renovacion ??= this.#renovarEnlace(enlace).finally(() => {
      this.#renovacion = undefined
    })
    return this.#renovacion
  }

  async #renovarEnlace(enlace: CuentaDelEquipo): Promise<boolean> {
    try {
      const nueva = await this.#renovarCuenta(enlace)
      // Another one signed in while the answer was on its way.
      if (!nueva || this.#enlace?.refresh !== enlace.refresh) return this.#enlace !== undefined
      this.#enlace = nueva
      fijarUrlNegocio(nueva.urlApi)
      const sesion = buscar('EstadoSesion')
      if (!sesion.cuentaPropia) this.#prestar(nueva.token)
      else {
        this.#decidir(() => sesion.abrirSesionNube(nueva.token, perfilDeCuenta(nueva)))
        if (nueva.rol !== enlace.rol) this.#aplicarPermisos(nueva)
      }
      return true
    } catch (error) {
      const codigo = error instanceof ErrorLogin ? error.codigo : ''
      this.#rechazada = codigo === 'sesion_invalida'
      return !DEFINITIVOS.includes(codigo)
    }
  }

  /** New tokens for an account of this device, whoever works here; the old ones are good for nothing afterwards. */
  async #renovarCuenta(cuenta: CuentaDelEquipo): Promise<CuentaDelEquipo | undefined> {
    const respuesta = await pedirLogin('POST', '/v1/sesion/renovar', {
      cuerpo: { refresh: cuenta.refresh, ...(await datosEquipo()) },
    })
    const acceso = leerBloqueAcceso(respuesta, cuenta)
    if (!acceso) return undefined
    await this.#anotarNegocio(respuesta)
    const vigente = (await leerCuentas()).find(otra => esLaMisma(otra, cuenta))
    // He has left meanwhile, or has signed in again.
    return vigente?.refresh === cuenta.refresh ? guardarCuenta(cuenta, acceso) : undefined
  }

  /** A token of that account that is still good; nothing where its session is over or the cloud doesn't answer. */
  async #llaveDe(cuenta: CuentaDelEquipo): Promise<string | undefined> {
    if (!cuenta.token || !hayUrlLogin()) return undefined
    if (!jwtPorVencer(cuenta.token)) return cuenta.token
    return (await this.#renovarCuenta(cuenta).catch(() => undefined))?.token
  }

  async #anotarNegocio(respuesta: Record<string, unknown>) {
    const { nombre } = (respuesta.negocio ?? {}) as Record<string, unknown>
    const nombreNegocio = String(nombre ?? '').trim()
    if (nombreNegocio) await buscar('EstadoAcceso').fijar({ nombreNegocio })
  }

  /** Sends what the business of this device still owes its cloud, though nobody may be in. */
  async subirLoPendiente(): Promise<void> {
    const sinNadie = !this.#enlace
    const [cuenta] = sinNadie ? await cuentasConSesion() : []
    if (sinNadie && !cuenta) return
    if (cuenta) {
      this.#prestar(cuenta.token)
      this.#conectar(cuenta)
    }
    await buscarOpcional('MonitorConexion')?.comprobar()
    await subirYConfirmar()
    if (cuenta) this.bloquear()
  }

  /**
   * The cloud refused this session, and it can't be renewed. Whoever came in by the PIN goes on without the cloud: a
   * sale isn't interrupted. Everybody else is sent to the entrance, and so is he where the session was closed from
   * elsewhere; but not when that was before he typed the PIN. Several may notice at once: it is settled once.
   */
  async manejarSesionPerdida({ recienAbierta = false } = {}): Promise<void> {
    if (!this.#enlace || this.cerrandoSesion) return
    this.#perdida ??= this.#resolverPerdida(this.#enlace, recienAbierta)
    await this.#perdida
  }

  async #resolverPerdida(enlace: CuentaDelEquipo, recienAbierta: boolean): Promise<void> {
    const turno = this.#turno
    try {
      if (await this.renovarSesion({ forzar: true })) return
      if (turno !== this.#turno) return
      // The owner sent an employee away: his PIN doesn't let him in again.
      const despedido = this.#rechazada && enlace.rol !== 'ADMINISTRADOR'
      const { tieneSesion, cuentaPropia, usuarioActual } = buscar('EstadoSesion')
      const sigue = cuentaPropia
        ? this.#conPin && !despedido && (recienAbierta || !this.#rechazada)
        : tieneSesion
      if (!sigue) this.bloquear('terminada')
      if (despedido) await olvidarCuentas(cuenta => esLaMisma(cuenta, enlace))
      else await guardarCuenta(enlace, SIN_SESION)
      // Nor does his device go on hearing what the shop does, through its network.
      if (!sigue && despedido && !(await leerCuentas()).length) await buscar('BaseLocal').cerrar()
      if (sigue) await this.#seguirComo(usuarioActual, cuentaPropia ? enlace.permisos : '', turno)
    } finally {
      if (turno === this.#turno) this.#perdida = undefined
    }
  }

  async #seguirComo(perfil: PerfilUsuario, permisos: string, turno: number) {
    const conPin = this.#conPin
    const { tienePin } = this
    await this.#trabajarComo(perfil, permisos, turno)
    this.#conPin = conPin
    this.tienePin = tienePin
  }

  /** Signs out, here and in the cloud. What waits for its upload stays on the device. */
  async cerrarSesion(): Promise<void> {
    this.cerrandoSesion = true
    try {
      const cuenta = await cuentaActual()
      this.bloquear()
      if (!cuenta) return
      cerrarEnNube(cuenta)
      if (cuenta.pin) await guardarCuenta(cuenta, SIN_SESION)
      else await olvidarCuentas(otra => esLaMisma(otra, cuenta))
    } finally {
      this.cerrandoSesion = false
    }
  }

  /**
   * Somebody leaves this device for good. An employee leaves it to the others; with whoever runs the shop it leaves the
   * account, and what was done without one opens again.
   */
  async salirDeLaCuenta(): Promise<void> {
    const cuenta = await cuentaActual()
    await this.cerrarSesion()
    if (cuenta) await olvidarCuentas(otra => esLaMisma(otra, cuenta))
    const quedan = await leerCuentas()
    if (cuenta?.rol !== 'ADMINISTRADOR' && quedan.some(({ rol }) => rol === 'ADMINISTRADOR')) return
    quedan.forEach(cerrarEnNube)
    await olvidarCuentas(otra => quedan.some(una => esLaMisma(otra, una)))
    const acceso = buscar('EstadoAcceso')
    const ultimoTenantLocal = acceso.cuentaLigada || acceso.ultimoTenantLocal
    // The account's employees go with it: who works without one comes back in as before.
    const tieneUsuarios = (await leerUsuariosLocales()).length > 0
    await acceso.fijar({ cuentaLigada: '', ultimoTenantLocal, tieneUsuarios })
    await anotarSiHayPin()
  }

  alCerrar() {
    this.#empezarTurno()
  }

  /** Whoever comes next must tell who he is; the account's session waits for the right PIN. */
  bloquear(motivo?: MotivoCierre) {
    this.#detenerNube()
    this.#decidir(() => {
      buscar('EstadoSesion').cerrar(motivo)
      buscar('RolActual').cerrar()
    })
  }
}

const SIN_SESION = { token: '', refresh: '' }

const cuentasConSesion = async () => (hayUrlLogin() ? (await leerCuentas()).filter(({ token }) => token) : [])

/** Not being able to is no reason to stay. */
const cerrarEnNube = ({ refresh }: Pick<CuentaDelEquipo, 'refresh'>) => {
  if (refresh && hayUrlLogin())
    void pedirLogin('POST', '/v1/sesion/cerrar', { cuerpo: { refresh } }).catch(() => {})
}

const datosEquipo = async () => {
  const id_instalacion = await idDispositivo()
  const nombre_equipo = `Equipo ${id_instalacion.slice(-4).toUpperCase()}`
  return { id_instalacion, nombre_equipo, ...origenCliente() }
}

const leerNegocios = (lista: unknown): NegocioDeCuenta[] =>
  leerObjetos(lista).map(({ id, nombre, rol }) => ({
    id: String(id ?? ''),
    nombre: String(nombre ?? ''),
    rol: String(rol ?? 'cajero'),
  }))
