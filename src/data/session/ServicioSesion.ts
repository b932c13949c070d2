import { observable, runInAction } from 'mobx'
import { acceso } from '#data/access/acceso'
import { avalarLoDeAqui } from '#data/access/avalarAjustes'
import { DEFINITIVOS } from '#data/access/sesionPerdida'
import { idDispositivo } from '#data/cloud/idDispositivo'
import { fijarUrlNegocio, hayUrlLogin } from '#data/cloud/urls'
import { exigirBase } from '#data/database/BaseLocal'
import type { PreguntasCuenta } from '#data/database/cuenta'
import { regresarTrabajoEnCamino } from '#data/database/trabajoEnCamino'
import { tomarArchivosDeAntes } from '#data/media/archivosNegocio'
import type {
  CuentaAbierta,
  CuentaDelEquipo,
  Entrada,
  FichaVendedor,
  PinRechazado,
  RespuestaSesion,
} from '#platform/Acceso'
import { ErrorLogin } from '#platform/ErrorLogin'
import { buscar, buscarOpcional } from '#registry'
import { APP, direccionMudada } from './ClienteLogin'
import { anotarSiHayPin, leerCuentas, perfilDeCuenta, reponerAcceso } from './CuentasDelEquipo'
import { hayClaveCuentaLocal, ponerCandado, tieneCandado } from './claveCuenta'
import { heredarLoEmpezado } from './claveUsuario'
import type { MotivoCierre, PerfilUsuario } from './EstadoSesion'
import { jwtPorVencer, nombreDeGoogle } from './jwt'
import { tomarMando } from './mando'
import { anotarNegocios, leerNegocios, type NegocioDeCuenta } from './negociosDeCuenta'
import { origenCliente } from './SesionPresente'
import { leerUsuariosLocales } from './UsuariosLocales'

const MS_PRONTO = 4000

declare module '#registry' {
  interface Servicios {
    ServicioSesion: ServicioSesion
  }
}

/** Who somebody is has been settled; the business is still to be chosen. None at all: its cloud was deleted. */
export interface EleccionNegocio {
  correo: string
  nombre: string
  tokenEleccion: string
  negocios: readonly NegocioDeCuenta[]
}

export type Identificacion = { correo: string; contrasena: string } | { correo: string; idToken: string }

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

/**
 * Every way into the program. Each opens its database before anybody counts as signed in, and each is let in by whoever
 * keeps the door: by a PIN, or by what the login server answered.
 */
export class ServicioSesion {
  #decidir = <T>(hacer: () => T): T => hacer()
  /** The account whose session this device has with the cloud: that of whoever works here, or one that outlives him. */
  #enlace: CuentaAbierta | undefined
  #renovacion: Promise<boolean> | undefined
  #perdida: Promise<void> | undefined
  /** Another one whenever somebody comes in or the till is locked: what began before that decides nothing any more. */
  #turno = 0
  /** How often an account was asked for a session. */
  #pedidas = 0
  /** How often somebody has typed a PIN to come in. */
  #llegadas = 0
  /** The cloud doesn't know this session any more: it was closed from elsewhere, or its user was dropped. */
  #rechazada = false
  /** Whoever works here has typed his PIN: he goes on when the cloud ends his session. */
  #conPin = false
  readonly #tienePin = observable.box(false)
  /** Somebody is signing out: nothing else may end or renew the session. */
  cerrandoSesion = false
  /** What the user is asked before a business comes into this device; whoever can ask sets it. */
  preguntas: PreguntasCuenta | undefined

  /** Whoever works here gets back in by it once the till is locked. */
  get tienePin() {
    return this.#tienePin.get()
  }

  private set tienePin(tiene: boolean) {
    runInAction(() => this.#tienePin.set(tiene))
  }

  /** From now on nothing else in the program lets anybody in, or gives him rights. */
  tomarMando() {
    this.#decidir = tomarMando()
  }

  /** Who comes in when the program starts: the page to show first. */
  async arranqueSesion(): Promise<'/' | '/auth-usuarios'> {
    await acceso().cerrar()
    const estado = buscar('EstadoAcceso')
    await estado.cargar()
    await regresarTrabajoEnCamino()
    await tomarArchivosDeAntes()
    if (!estado.sellado) await reponerAcceso()
    if (!estado.tieneClaveLocal && !estado.sellado && (await leerCuentas()).some(conNube)) {
      const { enlace } = (await acceso().entrarSinPin(estado.cuentaLigada)) ?? {}
      if (enlace) {
        await this.#abrirSesion(enlace)
        void this.manejarSesionPerdida({ recienAbierta: true })
        return '/'
      }
    }
    if (estado.configurado) {
      this.#decidir(() => buscar('EstadoSesion').cerrar())
      return '/auth-usuarios'
    }
    return (await this.#entrarSinPin()) ? '/' : '/auth-usuarios'
  }

  /** False where the work is behind a PIN, also when somebody took that away: it stays shut. */
  async #entrarSinPin(): Promise<boolean> {
    const estado = buscar('EstadoAcceso')
    await buscar('BaseLocal').abrir(estado.cuentaLigada)
    if (!(await hayClaveCuentaLocal()) && !(await tieneCandado())) {
      const entrada = await acceso().entrarSinPin(estado.cuentaLigada)
      if (entrada) {
        await this.#trabajarComo(undefined, '', entrada.enlace)
        return true
      }
    }
    await estado.fijar({ tieneClaveLocal: true })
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
   * ended that, the same person goes on without, with his half-made sales and no more rights than before. `vigente`: false
   * once he has thought better of it.
   */
  async entrarConPin(nombre: string, pin: string, vigente = () => true): Promise<Entrada | PinRechazado> {
    const { cuentaLigada } = buscar('EstadoAcceso')
    const llegada = ++this.#llegadas
    const entrada = await acceso().entrarConPin(cuentaLigada, nombre, pin, await datosEquipo())
    if (!entrada.bien) return entrada
    if (!vigente()) {
      if (llegada === this.#llegadas) await acceso().cerrar()
      return { bien: false, espera: 0 }
    }
    const { cuenta, vendedor, enlace } = entrada
    const conSesion = cuenta !== undefined && enlace?.correo === cuenta.correo
    if (vendedor) await this.#trabajarComo(perfilDeVendedor(vendedor), '', enlace)
    else if (conSesion) await this.#abrirSesion(enlace)
    else await this.#trabajarComo(perfilDeCuenta(cuenta), cuenta.permisos, enlace)
    this.#conPin = true
    this.tienePin = true
    if (conSesion) void this.#revisarEntrada(pin).catch(() => {})
    return entrada
  }

  /** He is at work already; now the cloud is asked whether his session and his PIN are still good. */
  async #revisarEntrada(pin: string): Promise<void> {
    await this.manejarSesionPerdida({ recienAbierta: true })
    const turno = this.#turno
    if (!this.#enlace || !buscar('EstadoSesion').cuentaPropia) return
    if ((await acceso().revisarPin(pin)) || turno !== this.#turno) return
    this.bloquear('cambioPin')
  }

  /** The PIN that his account has already opens this device, too. Fails where the cloud doesn't agree. */
  async traerPin(pin: string): Promise<void> {
    await acceso().traerPin(pin)
    await ponerCandado()
    this.tienePin = true
  }

  /**
   * Another PIN for whoever works here. `actual`: the one he has. Only who has just proved by his account who he is may
   * do without, and a first one needs none. `soloAqui`: his account may have one already, and that one holds.
   */
  async cambiarPin(nuevo: string, actual = '', { soloAqui = false } = {}): Promise<PinRechazado | undefined> {
    await this.renovarPronto()
    const rechazo = await acceso().cambiarPin(nuevo, actual, soloAqui)
    if (rechazo) return rechazo
    if (buscar('EstadoSesion').usuarioActual.idUsuario >= 0) await ponerCandado()
    this.tienePin = true
    return undefined
  }

  /**
   * Opens the work of this device for somebody whose own account isn't at hand: a seller, or its owner. What he does
   * reaches the cloud all the same while anybody's session here is good: `prestada`.
   */
  async #trabajarComo(
    perfil: PerfilUsuario | undefined,
    permisos: string,
    prestada: CuentaAbierta | undefined,
    turno?: number,
  ): Promise<void> {
    await buscar('BaseLocal').abrir(buscar('EstadoAcceso').cuentaLigada)
    if (turno !== undefined && turno !== this.#turno) return
    this.#detenerNube()
    if (prestada) this.#enlazar(prestada)
    this.#decidir(() => buscar('EstadoSesion').activarUsuarioLocal(perfil, prestada?.token))
    this.#aplicarPermisos({ rol: perfil?.rol ?? 'ADMINISTRADOR', permisos })
    if (prestada) this.#conectar()
  }

  /** Asks the account which businesses it has. The only one is entered at once. */
  async identificar(datos: Identificacion): Promise<EleccionNegocio> {
    const conGoogle = 'idToken' in datos
    const respuesta = await (conGoogle
      ? acceso().identificar('/v1/sesion/google', { app: APP, id_token: datos.idToken })
      : acceso().identificar('/v1/sesion', {
          app: APP,
          correo: datos.correo,
          contrasena: datos.contrasena,
        }))
    const tokenEleccion = String(respuesta.token_eleccion ?? '')
    if (!tokenEleccion) throw new ErrorLogin('sin_negocios', 'No hay negocios en la cuenta')
    return {
      correo: datos.correo.trim().toLowerCase(),
      nombre: conGoogle ? nombreDeGoogle(datos.idToken) : '',
      tokenEleccion,
      negocios: leerNegocios(respuesta.negocios),
    }
  }

  /**
   * False when the user went back before anything changed. `cuentaNueva`: it was made here, and had to be confirmed; it is asked once there
   * is a session. `vigente`: false once he has thought better of it; somebody else may be in by then.
   */
  async entrarANegocio(
    { correo, nombre, tokenEleccion, negocios }: EleccionNegocio,
    idTenant: string,
    { reactivar = false, cuentaNueva = nunca, vigente = siempre } = {},
  ): Promise<boolean> {
    const cuerpo = {
      token_eleccion: tokenEleccion,
      id_tenant: idTenant,
      ...(await datosEquipo()),
      ...(reactivar && { reactivar }),
    }
    const respuesta = await this.#pedirSesion(vigente, '/v1/sesion/negocio', cuerpo, nombre)
    if (!respuesta) return false
    const esNueva = await cuentaNueva().catch(async error => {
      await acceso().descartar()
      throw error
    })
    const entro = await this.#instalarSesion(respuesta, { cuentaNueva: esNueva, yaHecha: true, reactivar })
    // Whoever is in stays in, whatever becomes of that.
    if (entro) await anotarNegocios(correo, negocios).catch(() => {})
    return entro
  }

  /** A new account with its first business. `correo_pendiente`: a link that was sent must be opened first. */
  async registrarNegocio(datos: DatosRegistro, vigente = siempre): Promise<boolean> {
    const { negocio, correo, contrasena, idToken, documentos } = datos
    const nombre = datos.nombre?.trim() || (idToken ? nombreDeGoogle(idToken) : '')
    const quien = idToken ? { token_google: idToken } : { correo: correo.trim(), contrasena, nombre }
    const cuerpo = {
      app: APP,
      nombre_negocio: negocio.trim(),
      ...quien,
      documentos,
      ...(await datosEquipo()),
    }
    const respuesta = await this.#pedirSesion(vigente, '/v1/registro', cuerpo, nombre)
    if (respuesta?.datos.resultado === 'correo_pendiente') {
      const pendiente = respuesta.datos.correo || correo
      throw new ErrorLogin('correo_pendiente', pendiente, pendiente)
    }
    return this.#instalarSesion(respuesta, { cuentaNueva: true })
  }

  /** Nothing where nobody waits for the answer any more. */
  async #pedirSesion(
    vigente: () => boolean,
    ...peticion: Parameters<ReturnType<typeof acceso>['pedirSesion']>
  ): Promise<RespuestaSesion | undefined> {
    const pedida = ++this.#pedidas
    const respuesta = await acceso().pedirSesion(...peticion)
    if (vigente()) return respuesta
    if (pedida === this.#pedidas) await acceso().descartar()
    return undefined
  }

  /** Everything is read and asked before anything is stored: a no leaves the former session as it was. */
  async #instalarSesion(
    respuesta: RespuestaSesion | undefined,
    { cuentaNueva: nueva = false, yaHecha = false, reactivar = false },
  ): Promise<boolean> {
    if (!respuesta) return false
    const { cuenta: sesion, datos } = respuesta
    if (!sesion) throw new ErrorLogin('sesion_invalida', 'Respuesta de sesión incompleta')
    // Only who signs in needs it: the first page does without.
    const { vincularBaseLocalCuenta } = await import('#data/database/cuenta')
    await buscar('EstadoAcceso').abrirSellado()
    let cuentaNueva = nueva
    const alDejarAparte = () => {
      cuentaNueva = false
    }
    const abierta =
      this.preguntas &&
      (await vincularBaseLocalCuenta(sesion.idTenant, this.preguntas, {
        traerTrabajoLocal: nueva,
        // Who has just made it may still do without it; whoever comes to one that is there would never get in.
        ...(yaHecha && { alDejarAparte }),
        soltarSesion: () => {
          const { token } = buscar('EstadoSesion')
          this.#prestar(undefined)
          return () => this.#prestar(token)
        },
      }))
    if (!abierta) {
      await acceso().descartar()
      return false
    }
    // The PIN by which its owner opens this device without an account becomes that of his first one.
    const cuenta = await acceso().instalar(cuentaNueva)
    await anotarSiHayPin()
    await this.#anotarNegocio(datos)
    // He comes in all the same where a draft can't be written.
    if (cuentaNueva) await heredarLoEmpezado(perfilDeCuenta(cuenta).idUsuario).catch(() => {})
    await this.#abrirSesion(cuenta)
    // It learns from here what its owner has settled, without an account or before a restored copy.
    if (cuentaNueva || reactivar) await avalarLoDeAqui(exigirBase()).catch(() => {})
    return true
  }

  #empezarTurno() {
    this.#turno++
    this.#perdida = undefined
  }

  /** Online or not: what the device knows is shown at once. */
  async #abrirSesion(cuenta: CuentaAbierta) {
    await buscar('BaseLocal').abrir(cuenta.idTenant)
    this.#empezarTurno()
    this.#conPin = false
    this.tienePin = cuenta.tienePin
    this.#enlazar(cuenta)
    this.#decidir(() => buscar('EstadoSesion').abrirSesionNube(cuenta.token, perfilDeCuenta(cuenta)))
    this.#aplicarPermisos(cuenta)
    this.#conectar()
  }

  /** Whoever works here, or nobody, goes on with this session to the cloud. */
  #prestar(token: string | undefined) {
    this.#decidir(() => {
      buscar('EstadoSesion').token = token
    })
  }

  /** Before anybody hears of the session: whoever does has something to ask, and a business may live at an address of its own. */
  #enlazar(cuenta: CuentaAbierta) {
    this.#enlace = cuenta
    fijarUrlNegocio(cuenta.urlApi)
  }

  #conectar() {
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
    const vigentes = await acceso().renovarPermisos(permisos)
    // Another one came in while the cloud was asked.
    if (this.#enlace?.correo !== enlace.correo || !buscar('EstadoSesion').cuentaPropia) return
    this.#enlace = { ...this.#enlace, permisos: vigentes }
    this.#aplicarPermisos(this.#enlace)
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

  /** For whoever waits to ask his account something: one that ran out is renewed, unless the cloud takes its time. */
  async renovarPronto(): Promise<void> {
    const tarde = new Promise(seguir => setTimeout(seguir, MS_PRONTO))
    await Promise.race([this.renovarSesion(), tarde])
  }

  async #renovarEnlace(enlace: CuentaAbierta): Promise<boolean> {
    try {
      const { cuenta: nueva, datos } = (await acceso().renovar(await datosEquipo())) ?? {}
      // Another one signed in while the answer was on its way.
      if (!nueva || this.#enlace?.token !== enlace.token) return this.#enlace !== undefined
      await this.#anotarNegocio(datos)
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
      const otraUrl = error instanceof ErrorLogin && direccionMudada(error)
      if (otraUrl && this.#enlace?.token === enlace.token) this.#enlazar({ ...this.#enlace, urlApi: otraUrl })
      this.#rechazada = codigo === 'sesion_invalida'
      return !DEFINITIVOS.includes(codigo)
    }
  }

  async #anotarNegocio({ nombreNegocio = '', tipoNegocio = '' }: Partial<RespuestaSesion['datos']> = {}) {
    if (nombreNegocio) await buscar('EstadoAcceso').fijar({ nombreNegocio })
    await buscarOpcional('ServicioModulos')?.suponerGiro(tipoNegocio)
  }

  /** Sends what the business of this device still owes its cloud, though nobody may be in. */
  async subirLoPendiente(): Promise<void> {
    const sinNadie = !this.#enlace
    const cuenta = sinNadie ? await acceso().enlazar(buscar('EstadoAcceso').cuentaLigada) : undefined
    if (sinNadie && !cuenta) return
    if (cuenta) {
      this.#enlazar(cuenta)
      this.#prestar(cuenta.token)
      this.#conectar()
    }
    await buscarOpcional('MonitorConexion')?.comprobar()
    // The rows then name them.
    await buscarOpcional('SincronizadorMedia')?.subir()
    const { subirYConfirmar } = await import('#data/sync/sinNoticia')
    await subirYConfirmar()
    if (!cuenta) return
    // Locked anew, the PIN that lets another business come in would have been typed in vain.
    await acceso().desenlazar()
    this.#dejarSinNadie()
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
      await acceso().perder(enlace)
      await anotarSiHayPin()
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
    const prestada = await acceso().enlazar(buscar('EstadoAcceso').cuentaLigada)
    await this.#trabajarComo(perfil, permisos, prestada, turno)
    this.#conPin = conPin
    this.tienePin = tienePin
  }

  /** Signs out, here and in the cloud. What waits for its upload stays on the device. */
  async cerrarSesion(): Promise<void> {
    this.cerrandoSesion = true
    try {
      const salida = acceso().salir()
      this.bloquear()
      await salida
      await anotarSiHayPin()
    } finally {
      this.cerrandoSesion = false
    }
  }

  /**
   * Somebody leaves this device for good. An employee leaves it to the others; with whoever runs the shop it leaves the
   * account, and what was done without one opens again.
   */
  async salirDeLaCuenta(): Promise<void> {
    this.cerrandoSesion = true
    let seVa = false
    try {
      const salida = acceso().salirDelEquipo()
      this.bloquear()
      seVa = await salida
    } finally {
      this.cerrandoSesion = false
    }
    await anotarSiHayPin()
    if (!seVa) return
    const estado = buscar('EstadoAcceso')
    const ultimoTenantLocal = estado.cuentaLigada || estado.ultimoTenantLocal
    // The account's employees go with it: who works without one comes back in as before.
    const tieneUsuarios = (await leerUsuariosLocales()).length > 0
    await estado.fijar({ cuentaLigada: '', ultimoTenantLocal, tieneUsuarios, negociosCuenta: '' })
    await anotarSiHayPin()
  }

  alCerrar() {
    this.#empezarTurno()
  }

  /** Whoever comes next must tell who he is; the account's session waits for the right PIN. */
  bloquear(motivo?: MotivoCierre) {
    void acceso()
      .cerrar()
      .catch(() => {})
    this.#dejarSinNadie(motivo)
  }

  #dejarSinNadie(motivo?: MotivoCierre) {
    this.#detenerNube()
    this.#decidir(() => {
      buscar('EstadoSesion').cerrar(motivo)
      buscar('RolActual').cerrar()
    })
  }
}

const siempre = () => true
const nunca = async () => false

const conNube = ({ conSesion }: CuentaDelEquipo) => conSesion && hayUrlLogin()

const perfilDeVendedor = ({ id, usuario, rol }: FichaVendedor): PerfilUsuario => ({
  idUsuario: id,
  usuario,
  rol,
})

const datosEquipo = async () => {
  const id_instalacion = await idDispositivo()
  const nombre_equipo = `Equipo ${id_instalacion.slice(-4).toUpperCase()}`
  return { id_instalacion, nombre_equipo, ...origenCliente() }
}
