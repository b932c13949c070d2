import { idDispositivo } from '#data/cloud/idDispositivo'
import { fijarUrlNegocio, hayUrlLogin } from '#data/cloud/urls'
import { type PreguntasCuenta, vincularBaseLocalCuenta } from '#data/database/cuenta'
import { leerObjeto, leerObjetos } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { AlmacenTokens, leerBloqueAcceso, perfilDeSesion, type SesionGuardada } from './AlmacenTokens'
import { APP, ErrorLogin, pedirLogin } from './ClienteLogin'
import {
  esClaveDeOtraCuenta,
  hayClaveCuentaLocal,
  olvidarClaveCuenta,
  rolDeClaveCuenta,
  tieneCandado,
} from './claveCuenta'
import type { PerfilUsuario } from './EstadoSesion'
import { jwtPorVencer } from './jwt'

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
const ORIGEN = 'ESCRITORIO'

/** Every way into the program. Each opens its database before anybody counts as signed in. */
export class ServicioSesion {
  private readonly tokens = new AlmacenTokens()
  private guardada: SesionGuardada | undefined
  private renovacion: Promise<boolean> | undefined
  private perdida: Promise<void> | undefined
  /** Another one whenever somebody comes in or the till is locked: what began before that decides nothing any more. */
  private turno = 0
  /** The cloud doesn't know this session any more: it was closed from elsewhere, or its user was dropped. */
  private rechazada = false
  /** Whoever works here has typed the PIN. */
  private conPin = false
  /** Somebody is signing out: nothing else may end or renew the session. */
  cerrandoSesion = false
  /** What the user is asked before a business comes into this device; whoever can ask sets it. */
  preguntas: PreguntasCuenta | undefined

  /** Who comes in when the program starts: the page to show first. */
  async arranqueSesion(): Promise<'/' | '/auth-usuarios'> {
    const acceso = buscar('EstadoAcceso')
    await acceso.cargar()
    // The mark may be lost; the key itself tells as well.
    if (!acceso.sellado && !acceso.tieneClaveLocal && (await hayClaveCuentaLocal()))
      await acceso.fijar({ tieneClaveLocal: true })
    if (!acceso.tieneClaveLocal && (await this.restaurarSesion())) return '/'
    if (acceso.configurado) {
      buscar('EstadoSesion').cerrar()
      return '/auth-usuarios'
    }
    return (await this.entrarSinPin()) ? '/' : '/auth-usuarios'
  }

  /** False where the work was behind a PIN, and somebody took that away: it stays shut. */
  private async entrarSinPin(): Promise<boolean> {
    await this.entrarComoUsuarioLocal()
    if (!(await tieneCandado())) return true
    await buscar('EstadoAcceso').fijar({ tieneClaveLocal: true })
    this.bloquear()
    await buscar('BaseLocal').cerrar()
    return false
  }

  /**
   * Opens the work of this device for one of its sellers, or for its owner. It is that of the linked business, where
   * there is one: owner and sellers share it.
   */
  async entrarComoUsuarioLocal(usuario?: PerfilUsuario): Promise<void> {
    await buscar('BaseLocal').abrir(buscar('EstadoAcceso').cuentaLigada)
    this.detenerNube()
    buscar('EstadoSesion').activarUsuarioLocal(usuario)
    buscar('RolActual').fijarRol(usuario?.rol ?? 'ADMINISTRADOR')
  }

  /** Work without an account, apart from what belongs to any business. False where that is behind a PIN. */
  async seguirSinCuenta(): Promise<boolean> {
    await buscar('EstadoAcceso').fijar({ cuentaLigada: '' })
    return this.entrarSinPin()
  }

  /**
   * The PIN of "administrador" was right: the account's session goes on. Where the cloud has ended it, the same person
   * goes on without: with his half-made sales, and no more rights than before.
   */
  async entrarConClaveCuenta(): Promise<void> {
    // An employee may have signed in at this till since.
    const { correo = '' } = (await this.tokens.leer()) ?? {}
    const esSuya = !(await esClaveDeOtraCuenta(correo))
    if (!esSuya || !(await this.restaurarSesion({ conPin: true }))) await this.seguirSinNube()
  }

  private async seguirSinNube(turno = this.turno): Promise<void> {
    const rol = await rolDeClaveCuenta()
    const { perfil, permisos = '' } = (await this.tokens.ultimaIdentidad()) ?? {}
    const esSuya = perfil?.rol === rol && !(await esClaveDeOtraCuenta(perfil.email ?? ''))
    const desconocido = rol === 'ADMINISTRADOR' ? undefined : { idUsuario: 0, usuario: 'empleado', rol }
    if (turno !== this.turno) return
    await this.entrarComoUsuarioLocal(esSuya ? perfil : desconocido)
    if (esSuya) this.aplicarPermisos({ rol, permisos })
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

  /** False when the user went back before anything changed. */
  async entrarANegocio(
    { correo, nombre, tokenEleccion }: EleccionNegocio,
    idTenant: string,
    { reactivar = false } = {},
  ): Promise<boolean> {
    const respuesta = await pedirLogin('POST', '/v1/sesion/negocio', {
      cuerpo: {
        token_eleccion: tokenEleccion,
        id_tenant: idTenant,
        ...(await datosEquipo()),
        ...(reactivar && { reactivar }),
      },
    })
    return this.instalarSesion(respuesta, { idTenant, nombre, correo })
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
    return this.instalarSesion(respuesta, antes, true)
  }

  /** Everything is read and asked before anything is stored: a no leaves the former session as it was. */
  private async instalarSesion(
    respuesta: Record<string, unknown>,
    antes: Pick<SesionGuardada, 'idTenant' | 'nombre' | 'correo'>,
    cuentaNueva = false,
  ): Promise<boolean> {
    const sesion = leerBloqueAcceso(respuesta, antes)
    if (!sesion) throw new ErrorLogin('sesion_invalida', 'Respuesta de sesión incompleta')
    await buscar('EstadoAcceso').abrirSellado()
    const { cuentaLigada } = buscar('EstadoAcceso')
    const preguntas = this.preguntas
    const abierta =
      preguntas &&
      (await vincularBaseLocalCuenta(sesion.idTenant, preguntas, { traerTrabajoLocal: cuentaNueva }))
    if (!abierta) {
      // Nobody will use these tokens.
      void pedirLogin('POST', '/v1/sesion/cerrar', { cuerpo: { refresh: sesion.refresh } }).catch(() => {})
      return false
    }
    const esEmpleado = cuentaLigada === sesion.idTenant && leerObjeto(respuesta.negocio).rol !== 'dueno'
    // Whoever runs the shop keeps his PIN when an employee signs in at his till; only the owner takes its place.
    const seConserva = esEmpleado && (await rolDeClaveCuenta()) === 'ADMINISTRADOR'
    if (!seConserva && (await esClaveDeOtraCuenta(sesion.correo))) {
      // First the session that it opened: without a PIN it would be open to all.
      await this.tokens.borrar()
      await olvidarClaveCuenta()
    }
    await this.tokens.guardar(sesion)
    await this.anotarNegocio(respuesta)
    this.abrirSesion(sesion)
    return true
  }

  /**
   * Goes on with the stored session, online or not: what the device knows is shown at once, and the cloud is asked
   * meanwhile whether the session is still good.
   */
  async restaurarSesion({ conPin = false } = {}): Promise<boolean> {
    const sesion = hayUrlLogin() ? await this.tokens.leer() : undefined
    if (!sesion) return false
    await buscar('BaseLocal').abrir(sesion.idTenant)
    this.abrirSesion(sesion)
    this.conPin = conPin
    void this.manejarSesionPerdida({ recienAbierta: true })
    return true
  }

  private empezarTurno() {
    this.turno++
    this.perdida = undefined
  }

  private abrirSesion(sesion: SesionGuardada) {
    this.empezarTurno()
    this.guardada = sesion
    fijarUrlNegocio(sesion.urlApi)
    buscar('EstadoSesion').abrirSesionNube(sesion.token, perfilDeSesion(sesion))
    this.aplicarPermisos(sesion)
    void buscarOpcional('MonitorConexion')?.iniciar()
    buscarOpcional('CanalPresencia')?.iniciar()
    buscarOpcional('CanalSyncVivo')?.iniciar()
  }

  private aplicarPermisos({ rol, permisos }: Pick<SesionGuardada, 'rol' | 'permisos'>) {
    buscar('RolActual').fijarPermisos(rol, permisos.split(' ').filter(Boolean))
  }

  /** The owner granted other rights. They hold at once, and also when the program starts without internet. */
  async fijarPermisos(claves: readonly string[]): Promise<void> {
    const permisos = claves.join(' ')
    if (!this.guardada || this.guardada.permisos === permisos) return
    this.guardada = { ...this.guardada, permisos }
    this.aplicarPermisos(this.guardada)
    await this.tokens.guardar(this.guardada)
  }

  private detenerNube() {
    this.empezarTurno()
    this.guardada = undefined
    this.conPin = false
    fijarUrlNegocio()
    buscarOpcional('MonitorConexion')?.detener()
    buscarOpcional('CanalPresencia')?.detener()
    buscarOpcional('CanalSyncVivo')?.detener()
  }

  /**
   * A token of the account that this device is signed in to, whoever works here: for what the shop itself asks of the
   * cloud, as to send its owner a code.
   */
  async llaveDelEquipo(): Promise<string | undefined> {
    if (this.guardada) return (await this.renovarSesion()) ? this.guardada?.token : undefined
    const sesion = hayUrlLogin() ? await this.tokens.leer() : undefined
    return sesion && !jwtPorVencer(sesion.token) ? sesion.token : undefined
  }

  /** Whether the session can still be used. Without network it can. One request serves all who ask meanwhile. */
  async renovarSesion({ forzar = false } = {}): Promise<boolean> {
    const sesion = this.guardada
    if (!sesion || this.cerrandoSesion) return false
    if (!forzar && !jwtPorVencer(sesion.token)) return true
    this.renovacion ??= this.renovarAhora(sesion).finally(() => {
      this.renovacion = undefined
    })
    return this.renovacion
  }

  private async renovarAhora(sesion: SesionGuardada): Promise<boolean> {
    try {
      const respuesta = await pedirLogin('POST', '/v1/sesion/renovar', {
        cuerpo: { refresh: sesion.refresh, ...(await datosEquipo()) },
      })
      const nueva = leerBloqueAcceso(respuesta, sesion)
      // Another one signed in while the answer was on its way.
      if (!nueva || this.guardada?.refresh !== sesion.refresh) return this.guardada !== undefined
      nueva.permisos = this.guardada.permisos
      this.guardada = nueva
      await this.tokens.guardar(nueva)
      await this.anotarNegocio(respuesta)
      if (this.guardada !== nueva) return this.guardada !== undefined
      fijarUrlNegocio(nueva.urlApi)
      buscar('EstadoSesion').abrirSesionNube(nueva.token, perfilDeSesion(nueva))
      if (nueva.rol !== sesion.rol) this.aplicarPermisos(nueva)
      return true
    } catch (error) {
      const codigo = error instanceof ErrorLogin ? error.codigo : ''
      this.rechazada = codigo === 'sesion_invalida'
      return !DEFINITIVOS.includes(codigo)
    }
  }

  private async anotarNegocio(respuesta: Record<string, unknown>) {
    const { nombre } = (respuesta.negocio ?? {}) as Record<string, unknown>
    const nombreNegocio = String(nombre ?? '').trim()
    if (nombreNegocio) await buscar('EstadoAcceso').fijar({ nombreNegocio })
  }

  /**
   * The cloud refused this session, and it can't be renewed. Whoever came in by the PIN goes on without the cloud: a
   * sale isn't interrupted. Everybody else is sent to the entrance, and so is he where the session was closed from
   * elsewhere; but not when that was before he typed the PIN. Several may notice at once: it is settled once.
   */
  async manejarSesionPerdida({ recienAbierta = false } = {}): Promise<void> {
    if (!this.guardada || this.cerrandoSesion) return
    this.perdida ??= this.resolverPerdida(recienAbierta)
    await this.perdida
  }

  private async resolverPerdida(recienAbierta: boolean): Promise<void> {
    const { turno } = this
    try {
      if (await this.renovarSesion({ forzar: true })) return
      // The owner sent an employee away: his PIN doesn't let him in again. Another one comes with his next sign-in.
      const despedido = this.rechazada && (await rolDeClaveCuenta()) !== 'ADMINISTRADOR'
      if (turno !== this.turno) return
      const sigue = this.conPin && !despedido && (recienAbierta || !this.rechazada)
      const cierra = despedido && this.guardada?.rol !== 'ADMINISTRADOR'
      if (despedido) await olvidarClaveCuenta()
      if (!sigue) this.bloquear()
      // Nor does his device go on hearing what the shop does, through its network.
      if (cierra) await buscar('BaseLocal').cerrar()
      await this.tokens.borrar()
      if (sigue) await this.seguirSinNube(turno)
    } finally {
      if (turno === this.turno) this.perdida = undefined
    }
  }

  /** Signs out, here and in the cloud. What waits for its upload stays on the device. */
  async cerrarSesion(): Promise<void> {
    this.cerrandoSesion = true
    try {
      const refresh = (this.guardada ?? (await this.tokens.leer()))?.refresh
      if (refresh && hayUrlLogin())
        void pedirLogin('POST', '/v1/sesion/cerrar', { cuerpo: { refresh } }).catch(() => {})
      this.bloquear()
      await this.tokens.olvidar()
    } finally {
      this.cerrandoSesion = false
    }
  }

  /** Whoever comes next must tell who he is; the account's session waits for the right PIN. */
  bloquear() {
    this.detenerNube()
    buscar('EstadoSesion').cerrar()
    buscar('RolActual').cerrar()
  }
}

const datosEquipo = async () => {
  const id_instalacion = await idDispositivo()
  const nombre_equipo = `Equipo ${id_instalacion.slice(-4).toUpperCase()}`
  return { id_instalacion, nombre_equipo, origen_cliente: ORIGEN }
}

const leerNegocios = (lista: unknown): NegocioDeCuenta[] =>
  leerObjetos(lista).map(({ id, nombre, rol }) => ({
    id: String(id ?? ''),
    nombre: String(nombre ?? ''),
    rol: String(rol ?? 'cajero'),
  }))
