import { mismaClaveEmpresa } from '#data/database/archivosBase'
import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { guardarSeguro, leerSeguro } from '#data/secure/colaSegura'
import { esPin, hashPin, verificarHashPin } from '#data/secure/pin'
import { type CaminoLogin, direccionMudada, pedirLogin } from '#data/session/ClienteLogin'
import { jwtPorVencer } from '#data/session/jwt'
import { leerBloqueAcceso, type SesionAbierta } from '#data/session/leerBloqueAcceso'
import { esPinDeLaCuenta, subirPinCuenta, tienePinLaCuenta } from '#data/session/pinDeLaCuenta'
import { TABLA_UBICACIONES } from '#data/sync/tablas'
import type {
  Acceso,
  CuentaAbierta,
  DatosEquipo,
  Entrada,
  FichaVendedor,
  PinRechazado,
  PruebaPin,
  RespuestaSesion,
} from '#platform/Acceso'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorValidacion } from '#platform/ErrorValidacion'
import type { RespuestaHttp } from '#platform/Http'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import type { Plataforma } from '#platform/Plataforma'
import { CodigosEnviados } from './CodigosEnviados'
import {
  CLAVE_CUENTAS,
  type CuentaGuardada,
  CuentasGuardadas,
  type Quien,
  sinSecretos,
} from './CuentasGuardadas'
import { CLAVES_DERECHOS, Derechos, type Revision } from './Derechos'
import { estaSinEstrenar } from './estaSinEstrenar'
import { CLAVE_INTENTOS, IntentosPin } from './IntentosPin'
import { clavePermisos, importaQuien, quienDecide } from './quienDecide'
import { CLAVE_RECUPERACION, RecuperacionPin } from './RecuperacionPin'
import { ADMINISTRADOR, normalizarUsuario } from './reglasVendedor'
import { DEFINITIVOS } from './sesionPerdida'
import { CLAVE_VENDEDORES, VendedoresGuardados } from './VendedoresGuardados'

/** What no PIN ever gives: the account has another one by now, which isn't known here yet. */
const CAMBIADO = 'cambiado'
const SIN_SESION = { token: '', refresh: '' }
const ROL_DUENO = 'ADMINISTRADOR'
/** Somebody who mistypes his PIN waits no longer for a cloud that doesn't answer. */
const ESPERA_NUBE_MS = 4000
const PIN_JORNADA = 'jornada_pin_'

const RESERVADAS = [...CLAVES_DERECHOS, CLAVE_CUENTAS, CLAVE_VENDEDORES, CLAVE_INTENTOS, CLAVE_RECUPERACION]

/** Secrets that only whoever keeps the door reads and writes. */
export const esDeLaPorteria = (nombre: string) =>
  RESERVADAS.includes(nombre) || nombre.startsWith(PIN_JORNADA)

/** Who is in. */
interface Dentro {
  readonly negocio: string
  /** Of his account; empty for an owner without one. */
  readonly correo: string
  readonly vendedor?: Pick<FichaVendedor, 'id' | 'usuario'>
  readonly rol: string
  readonly permisos: string
  /** He has typed his PIN; else his account has just said who he is, or nobody has locked this. */
  readonly conPin: boolean
}

interface Renovada {
  cuenta: CuentaGuardada
  datos: RespuestaSesion['datos']
}

interface OpcionesPorteria {
  /** What support signs with, as everybody may know it. */
  llaveSoporte?: string
  /**
   * The page is somewhere else, and anybody may have written what it asks: nothing counts that isn't proved here. A page that
   * keeps the door itself has nobody to prove it to.
   */
  estricta?: boolean
}

/** Keeps the door of this device for one page. */
export class Porteria implements Acceso {
  readonly #puertos: Pick<Plataforma, 'secretos'> & CaminoLogin
  readonly #cuentas: CuentasGuardadas
  readonly #vendedores: VendedoresGuardados
  readonly #intentos: IntentosPin
  readonly #recuperacion: RecuperacionPin
  readonly #derechos: Derechos
  readonly #codigos = new CodigosEnviados()
  readonly #estricta: boolean
  #dentro: Dentro | undefined
  /** Counts who wanted to come in: an answer that comes late lets nobody in where the next one works. */
  #llegadas = 0
  /** Whose session with the cloud is in use. */
  #enlace: Quien | undefined
  /** The business whose owner has typed his PIN since a session was asked for. */
  #probado: string | undefined
  /** What this device tells of itself. */
  #equipo: DatosEquipo = {}
  /** Whose account each choice of a business belongs to. */
  readonly #correos = new Map<string, string>()
  /** Sessions that were asked for: only the answer to the last one lets anybody in. */
  #pedidas = 0
  #porInstalar: { sesion: SesionAbierta; pinDeAntes: string } | undefined
  /** Under way, by what each session is renewed with. */
  readonly #renovaciones = new Map<string, Promise<Renovada | undefined>>()
  /** Sessions that the cloud has ended, and why. */
  readonly #rechazadas = new Map<string, string>()

  constructor(
    puertos: Pick<Plataforma, 'secretos'> & CaminoLogin,
    { llaveSoporte = '', estricta = false }: OpcionesPorteria = {},
  ) {
    this.#puertos = puertos
    this.#cuentas = new CuentasGuardadas(puertos)
    this.#vendedores = new VendedoresGuardados(puertos)
    this.#intentos = new IntentosPin(puertos)
    this.#recuperacion = new RecuperacionPin(puertos, llaveSoporte)
    this.#derechos = new Derechos(puertos)
    this.#estricta = estricta
  }

  /** The session in use belongs to somebody else than whoever is in: to whom it is lent. */
  get prestadaA(): 'encargado' | 'vendedor' | undefined {
    const { correo, vendedor, rol } = this.#dentro ?? {}
    if (!vendedor && correo === this.#enlace?.correo) return undefined
    return rol === ROL_DUENO ? 'encargado' : 'vendedor'
  }

  get #hayNube() {
    return this.#puertos.nube.direcciones.login !== ''
  }

  async cuentas() {
    return (await this.#cuentas.todas()).map(sinSecretos)
  }

  vendedores(negocio: string) {
    return this.#vendedores.de(negocio)
  }

  // Coming in

  /** Who opens this device with a PIN under that name: an account by its e-mail, whoever runs the shop as "administrador". */
  async #conNombre(negocio: string, nombre: string): Promise<CuentaGuardada[]> {
    const usuario = normalizarUsuario(nombre)
    return (await this.#cuentas.de(negocio)).filter(
      ({ pin, correo, rol }) => pin && (usuario === ADMINISTRADOR ? rol === ROL_DUENO : correo === usuario),
    )
  }

  async probarPin(negocio: string, nombre: string, pin: string): Promise<PruebaPin> {
    const cuentas = await this.#conNombre(negocio, nombre)
    if (!cuentas.length) return this.#probarPinVendedor(negocio, nombre, pin)
    return this.#intentos.probar<PruebaPin>(cuentas.map(fallosDeCuenta), async libres => {
      const posibles = cuentas.filter(cuenta => libres.includes(fallosDeCuenta(cuenta)))
      const cuenta = await this.#deQuienEs(pin, posibles)
      if (cuenta?.rol === ROL_DUENO) this.#probado = negocio
      return cuenta && { de: fallosDeCuenta(cuenta), bien: { bien: true, cuenta: sinSecretos(cuenta) } }
    })
  }

  async #probarPinVendedor(negocio: string, nombre: string, pin: string): Promise<PruebaPin> {
    const usuario = normalizarUsuario(nombre)
    const suyo = (await this.#vendedores.de(negocio)).find(ficha => ficha.usuario === usuario)
    const de = suyo ? fallosDeVendedor(suyo) : usuario
    return this.#intentos.probar<PruebaPin>([de], async () => {
      const vendedor = await this.#vendedores.conPin(negocio, nombre, pin)
      return vendedor && { de, bien: { bien: true, vendedor } }
    })
  }

  async #deQuienEs(pin: string, cuentas: readonly CuentaGuardada[]) {
    for (const cuenta of cuentas) if (await verificarHashPin(pin, cuenta.pin)) return cuenta
    return undefined
  }

  async entrarConPin(
    negocio: string,
    nombre: string,
    pin: string,
    equipo: DatosEquipo,
  ): Promise<Entrada | PinRechazado> {
    const llegada = ++this.#llegadas
    this.#equipo = equipo
    const enEquipo = await this.probarPin(negocio, nombre, pin)
    const prueba =
      enEquipo.bien || enEquipo.espera
        ? enEquipo
        : await Promise.race([this.#probarPinNuevo(negocio, nombre, pin, equipo), sinRespuesta()])
    if (!prueba.bien) return prueba
    if (llegada !== this.#llegadas) return { bien: false, espera: 0 }
    const { cuenta, vendedor } = prueba
    if (cuenta) {
      const { correo, rol, permisos } = cuenta
      this.#dentro = { negocio, correo, rol, permisos, conPin: true }
    } else {
      const { id, usuario, rol } = vendedor
      this.#dentro = { negocio, correo: '', vendedor: { id, usuario }, rol, permisos: '', conPin: true }
    }
    return { ...prueba, enlace: await this.enlazar(negocio) }
  }

  /** The owner may have given him another PIN, which only his account knows yet. */
  async #probarPinNuevo(
    negocio: string,
    nombre: string,
    pin: string,
    equipo: DatosEquipo,
  ): Promise<PruebaPin> {
    for (const cuenta of await this.#conNombre(negocio, nombre)) {
      const token = await this.#llaveDe(cuenta, equipo)
      if (!token || !(await esPinDeLaCuenta(token, pin, this.#puertos))) continue
      const suya = await this.#cuentas.cambiar(cuenta, { pin: await hashPin(pin) })
      if (!suya) continue
      await this.#intentos.olvidar(fallosDeCuenta(suya))
      return { bien: true, cuenta: sinSecretos(suya) }
    }
    return { bien: false, espera: 0 }
  }

  async entrarSinPin(negocio: string) {
    const suyas = await this.#cuentas.de(negocio)
    if (suyas.some(({ pin }) => pin)) return undefined
    const abierta = this.#hayNube ? suyas.find(({ token }) => token) : undefined
    if (!abierta && !(await this.#estaLibre(negocio))) return undefined
    const { correo = '', rol = ROL_DUENO, permisos = '' } = abierta ?? {}
    this.#llegadas++
    this.#dentro = { negocio, correo, rol, permisos, conPin: false }
    return { cuenta: abierta && sinSecretos(abierta), enlace: await this.enlazar(negocio) }
  }

  /** Nobody has to prove anything for work without an account, unless the device belongs to somebody with a PIN. */
  async #estaLibre(negocio: string): Promise<boolean> {
    if (!this.#estricta) return true
    return mismaClaveEmpresa(negocio, '') && !(await this.#esDeOtro(negocio))
  }

  /** A business with a PIN works here, and it is another one. Work without an account is nobody else's. */
  async #esDeOtro(negocio: string): Promise<boolean> {
    return (await this.#cuentas.todas()).some(
      ({ pin, idTenant }) => pin && !mismaClaveEmpresa(idTenant, '') && !mismaClaveEmpresa(idTenant, negocio),
    )
  }

  async cerrar() {
    this.#probado = undefined
    this.#dentro = undefined
    this.#enlace = undefined
  }

  // With an account

  async identificar(...[ruta, cuerpo]: Parameters<Acceso['identificar']>) {
    const respuesta = await pedirLogin('POST', ruta, { cuerpo }, this.#puertos)
    const correo = ruta === '/v1/sesion/google' ? correoDeGoogle(cuerpo.id_token) : cuerpo.correo
    this.#correos.set(leerTexto(respuesta.token_eleccion), enMinusculas(correo))
    return respuesta
  }

  async pedirSesion(...[ruta, datos, nombre]: Parameters<Acceso['pedirSesion']>) {
    this.#probado = undefined
    const { correo: dado, ...cuerpo } = datos
    const { token_google, token_eleccion, id_tenant } = cuerpo
    const correo =
      ruta === '/v1/registro'
        ? enMinusculas(token_google ? correoDeGoogle(token_google) : dado)
        : this.#correos.get(leerTexto(token_eleccion))
    if (!correo) throw new ErrorLogin('sesion_invalida', 'Vuelve a escribir tu correo y tu contraseña.')
    if (!token_google && ruta === '/v1/registro') Object.assign(cuerpo, { correo: dado })
    const pinDeAntes = (await this.#mia())?.pin ?? ''
    const pedida = ++this.#pedidas
    const respuesta = await pedirLogin('POST', ruta, { cuerpo }, this.#puertos)
    const sesion = leerBloqueAcceso(respuesta, { correo, nombre, idTenant: leerTexto(id_tenant) })
    if (pedida === this.#pedidas) this.#porInstalar = sesion && { sesion, pinDeAntes }
    else if (sesion) this.#cerrarEnNube(sesion)
    if (sesion && cuerpo.reactivar) await this.#derechos.releer(sesion.idTenant)
    return { cuenta: sesion && sinSecretos({ ...NADA_AUN, ...sesion }), datos: sinLlaves(respuesta) }
  }

  async instalar(cuentaNueva: boolean): Promise<CuentaAbierta> {
    const { sesion, pinDeAntes } = this.#porInstalar ?? {}
    this.#porInstalar = undefined
    if (!sesion) throw new ErrorLogin('sin_sesion', 'Nadie ha iniciado sesión')
    // Without a PIN of his own nobody gets back to his session: it would only lie there, open to all.
    const sobra = ({ pin, correo, idTenant }: CuentaGuardada) =>
      !pin && correo !== sesion.correo && mismaClaveEmpresa(idTenant, sesion.idTenant)
    for (const cuenta of await this.#cuentas.todas()) if (sobra(cuenta)) this.#cerrarEnNube(cuenta)
    await this.#cuentas.olvidar(sobra)
    const pin = cuentaNueva && pinDeAntes ? { pin: pinDeAntes, pinPorSubir: true } : {}
    const cuenta = await this.#cuentas.guardar(sesion, { ...sesion, ...pin }, { primero: true })
    const { idTenant: negocio, correo, rol, permisos } = cuenta
    if (cuentaNueva && (await this.#dejaElDueno(''))) {
      await this.#derechos.llevarA(negocio)
      await this.#vendedores.llevar('', negocio)
    }
    this.#llegadas++
    this.#dentro = { negocio, correo, rol, permisos, conPin: false }
    this.#rechazadas.delete(claveDe(cuenta))
    return this.#abrir(cuenta)
  }

  async estaSinEstrenar() {
    const sesion = this.#porInstalar?.sesion
    return sesion !== undefined && estaSinEstrenar(sesion, this.#puertos)
  }

  async descartar() {
    if (this.#porInstalar) this.#cerrarEnNube(this.#porInstalar.sesion)
    this.#porInstalar = undefined
  }

  async olvidarNegocio(anterior: string, nuevo: string) {
    const entra = this.#porInstalar?.sesion.idTenant
    const esSuyo = !this.#estricta || (entra !== undefined && mismaClaveEmpresa(entra, nuevo))
    if (!esSuyo || !(await this.#dejaElDueno(anterior))) throw new Error(SIN_DERECHO)
    // Whatever the page calls the former one: nobody's people go without him.
    const otros = new Set((await this.#cuentas.todas()).map(({ idTenant }) => idTenant))
    const seVan: string[] = []
    for (const otro of otros)
      if (otro !== '' && !mismaClaveEmpresa(otro, nuevo) && (await this.#dejaElDueno(otro))) seVan.push(otro)
    await this.#vendedores.olvidarDe(anterior)
    await this.#cuentas.olvidar(({ idTenant }) => seVan.includes(idTenant))
  }

  /** He is in or has just typed his PIN; or he has none. */
  async #dejaElDueno(negocio: string): Promise<boolean> {
    if (!this.#estricta) return true
    const { rol, negocio: abierto = '' } = this.#dentro ?? {}
    if (rol === ROL_DUENO && mismaClaveEmpresa(abierto, negocio)) return true
    if (this.#probado !== undefined && mismaClaveEmpresa(this.#probado, negocio)) return true
    return !(await this.#cuentas.de(negocio)).some(({ pin }) => pin)
  }

  #abrir(cuenta: CuentaGuardada): CuentaAbierta {
    const { correo, idTenant, token } = cuenta
    this.#enlace = { correo, idTenant }
    return { ...sinSecretos(cuenta), token }
  }

  async enlazar(negocio: string): Promise<CuentaAbierta | undefined> {
    const dentro = this.#dentro
    const cuentas = this.#hayNube
      ? (await this.#cuentas.de(dentro?.negocio ?? negocio)).filter(({ token }) => token)
      : []
    const propia = dentro?.vendedor ? undefined : cuentas.find(({ correo }) => correo === dentro?.correo)
    // Nobody who runs the shop works through the account of somebody who may do less.
    const ajena =
      cuentas.find(({ rol }) => rol === ROL_DUENO) ?? (dentro?.rol === ROL_DUENO ? undefined : cuentas[0])
    const cuenta = propia ?? (dentro ? ajena : cuentas[0])
    if (cuenta) return this.#abrir(cuenta)
    this.#enlace = undefined
    return undefined
  }

  async desenlazar() {
    this.#enlace = undefined
  }

  async renovar(equipo: DatosEquipo) {
    this.#equipo = equipo
    const cuenta = this.#enlace && (await this.#cuentas.la(this.#enlace))
    const renovada = cuenta && (await this.#renovar(cuenta, equipo))
    if (!renovada) return undefined
    const { token } = renovada.cuenta
    return { cuenta: { ...sinSecretos(renovada.cuenta), token }, datos: renovada.datos }
  }

  /**
   * New tokens for an account of this device, whoever works here; the old ones are good for nothing afterwards, and whoever
   * used them twice would be taken for a thief.
   */
  #renovar(cuenta: CuentaGuardada, equipo: DatosEquipo) {
    const { refresh } = cuenta
    const enCurso =
      this.#renovaciones.get(refresh) ??
      this.#pedirRenovacion(cuenta, equipo).finally(() => this.#renovaciones.delete(refresh))
    this.#renovaciones.set(refresh, enCurso)
    return enCurso
  }

  async #pedirRenovacion(cuenta: CuentaGuardada, equipo: DatosEquipo): Promise<Renovada | undefined> {
    const cuerpo = { ...equipo, refresh: cuenta.refresh }
    const respuesta = await pedirLogin('POST', '/v1/sesion/renovar', { cuerpo }, this.#puertos).catch(
      async error => {
        if (!(error instanceof ErrorLogin)) throw error
        if (DEFINITIVOS.includes(error.codigo)) this.#rechazadas.set(claveDe(cuenta), error.codigo)
        const urlApi = direccionMudada(error)
        if (urlApi) await this.#cuentas.cambiar(cuenta, { urlApi })
        throw error
      },
    )
    const sesion = leerBloqueAcceso(respuesta, cuenta)
    // He has left meanwhile, or has signed in again.
    if (!sesion || (await this.#cuentas.la(cuenta))?.refresh !== cuenta.refresh) return undefined
    const nueva = await this.#cuentas.cambiar(cuenta, sesion)
    if (!nueva) return undefined
    this.#rechazadas.delete(claveDe(cuenta))
    if (this.#estricta) void this.#derechos.actualizar(nueva).catch(() => {})
    if (this.#esQuienEsta(nueva)) this.#dentro = { ...this.#dentro!, rol: nueva.rol }
    return { cuenta: nueva, datos: sinLlaves(respuesta) }
  }

  /** A token of that account that is still good; nothing where its session is over or the cloud doesn't answer. */
  async #llaveDe(cuenta: CuentaGuardada, equipo: DatosEquipo): Promise<string | undefined> {
    if (!cuenta.token || !this.#hayNube) return undefined
    if (!jwtPorVencer(cuenta.token)) return cuenta.token
    return (await this.#renovar(cuenta, equipo).catch(() => undefined))?.cuenta.token
  }

  async perder(quien: Quien) {
    const codigo = this.#rechazadas.get(claveDe(quien))
    const cuenta = codigo && (await this.#cuentas.la(quien))
    this.#rechazadas.delete(claveDe(quien))
    if (!cuenta) return
    // The owner sent an employee away: his PIN doesn't let him in again.
    if (codigo === 'sesion_invalida' && cuenta.rol !== ROL_DUENO) await this.#olvidar(cuenta)
    else await this.#cuentas.cambiar(cuenta, SIN_SESION)
  }

  #olvidar(quien: Quien) {
    return this.#cuentas.olvidar(cuenta => claveDe(cuenta) === claveDe(quien))
  }

  /** Not being able to is no reason to stay. */
  #cerrarEnNube({ refresh }: Pick<CuentaGuardada, 'refresh'>) {
    if (refresh && this.#hayNube)
      void pedirLogin('POST', '/v1/sesion/cerrar', { cuerpo: { refresh } }, this.#puertos).catch(() => {})
  }

  // Whoever is in

  #esQuienEsta({ correo, idTenant }: Quien): boolean {
    const { vendedor, correo: suyo, negocio = '' } = this.#dentro ?? {}
    return !vendedor && correo === suyo && mismaClaveEmpresa(idTenant, negocio)
  }

  /** The account of whoever is in. */
  async #mia(): Promise<CuentaGuardada | undefined> {
    if (!this.#dentro || this.#dentro.vendedor) return undefined
    const { correo, negocio: idTenant } = this.#dentro
    return this.#cuentas.la({ correo, idTenant })
  }

  async salir() {
    const cuenta = await this.#mia()
    if (!cuenta) return
    this.#cerrarEnNube(cuenta)
    if (cuenta.pin) await this.#cuentas.cambiar(cuenta, SIN_SESION)
    else await this.#olvidar(cuenta)
  }

  async salirDelEquipo() {
    const dentro = this.#dentro
    // An employee leaves it to the others.
    if (!dentro || dentro.vendedor) return false
    const { correo, negocio: idTenant, rol } = dentro
    await this.salir()
    await this.#olvidar({ correo, idTenant })
    const quedan = await this.#cuentas.de(idTenant)
    if (rol !== ROL_DUENO && quedan.some(otra => otra.rol === ROL_DUENO)) return false
    for (const cuenta of quedan) this.#cerrarEnNube(cuenta)
    await this.#cuentas.olvidar(cuenta => mismaClaveEmpresa(cuenta.idTenant, idTenant))
    return true
  }

  async cambiarPin(nuevo: string, actual: string, soloAqui = false): Promise<PinRechazado | undefined> {
    const dentro = this.#dentro
    if (!dentro) throw new Error(SIN_DERECHO)
    const { correo, negocio, vendedor, rol } = dentro
    const nombre = vendedor?.usuario ?? (correo || ADMINISTRADOR)
    const mia = await this.#mia()
    // Only who has just proved by his account who he is may do without the one he has.
    if (vendedor || (mia?.pin && (actual || dentro.conPin))) {
      const prueba = await this.probarPin(negocio, nombre, actual)
      if (!prueba.bien) return prueba
      if ((prueba.cuenta?.correo ?? '') !== correo) return { bien: false, espera: 0 }
    }
    if (vendedor) {
      await this.#vendedores.cambiarPin(vendedor.id, nuevo)
      await this.#intentos.olvidar(fallosDeVendedor(vendedor))
    } else {
      const enNube = Boolean(mia?.token) && this.#hayNube
      const pinPorSubir = !soloAqui && !(enNube && (await subirPinCuenta(mia!.token, nuevo, this.#puertos)))
      const cambios = { rol, pinPorSubir, pin: await hashPin(nuevo) }
      const suya = await this.#cuentas.guardar({ correo, idTenant: negocio }, cambios)
      await this.#intentos.olvidar(fallosDeCuenta(suya))
    }
    return undefined
  }

  async traerPin(pin: string) {
    const cuenta = await this.#mia()
    if (!cuenta) throw new ErrorLogin('sin_sesion', 'No hay sesión para verificar el PIN')
    const { token } = cuenta
    await pedirLogin('POST', '/v1/cuenta/pin/verificar', { cuerpo: { pin }, token }, this.#puertos)
    await this.#cuentas.cambiar(cuenta, { pin: await hashPin(pin) })
  }

  async revisarPin(pin: string) {
    const dentro = this.#dentro
    const cuenta = await this.#mia()
    if (!cuenta?.token || !this.#hayNube) return true
    const { token } = cuenta
    const enLaCuenta = !cuenta.pinPorSubir && (await tienePinLaCuenta(token, this.#puertos))
    // Where it may have none, it calls every PIN a wrong one.
    if (enLaCuenta === undefined) return true
    const porSubir = !enLaCuenta
    if (porSubir && !(await verificarHashPin(pin, cuenta.pin))) return true
    const bien = await (porSubir ? subirPinCuenta : esPinDeLaCuenta)(token, pin, this.#puertos)
    if (this.#dentro !== dentro) return true
    if (porSubir && bien) await this.#cuentas.cambiar(cuenta, { pinPorSubir: false })
    // Meanwhile he may have chosen another himself.
    if (porSubir || bien !== false || (await this.#mia())?.pin !== cuenta.pin) return true
    await this.#cuentas.cambiar(cuenta, { pin: CAMBIADO })
    return false
  }

  solicitudRecuperacion() {
    return this.#recuperacion.solicitud()
  }

  async recuperarPin(negocio: string, pin: string, codigo: string) {
    if (!esPin(pin)) return 'pinInvalido'
    return this.#recuperacion.usar(codigo, async () => {
      const suya = laDelDueno(await this.#cuentas.de(negocio))
      // His account, if he has one here, hears of it as soon as he comes in.
      const cambios = { rol: ROL_DUENO, pinPorSubir: true, pin: await hashPin(pin) }
      const guardada = await this.#cuentas.guardar(suya ?? { correo: '', idTenant: negocio }, cambios)
      await this.#intentos.olvidar(fallosDeCuenta(guardada))
    })
  }

  // What others may do

  /**
   * An employee may have been sent away, or have lost a right, while this till was off; his page needn't want to know it. What
   * the cloud says of him by now holds.
   */
  async #ponerAlDia(): Promise<void> {
    const cuenta = await this.#mia()
    if (!cuenta?.token || leerClaimsJwt(cuenta.token)?.rol === 'dueno') return
    const token = await this.#llaveDe(cuenta, this.#equipo)
    const falla = token && (await this.#derechos.actualizar({ ...cuenta, token }))
    if (falla) await this.#renovar(cuenta, this.#equipo).catch(() => {})
    const fuera = this.#rechazadas.has(claveDe(cuenta))
    if (!fuera && (falla || !token)) return
    const { rol } = (await this.#cuentas.la(cuenta)) ?? cuenta
    const ahora = fuera
      ? { rol: 'VENDEDOR', permisos: '' }
      : { rol, permisos: await this.#derechos.permisosVigentes(cuenta) }
    await this.#cuentas.cambiar(cuenta, { permisos: ahora.permisos })
    if (this.#esQuienEsta(cuenta)) this.#dentro = { ...this.#dentro!, ...ahora }
  }

  /** For what can't be taken back by the cloud afterwards. */
  async #exigirEncargadoAhora(...derechos: string[]) {
    if (this.#estricta) await Promise.race([this.#ponerAlDia().catch(() => {}), sinRespuesta()])
    await this.#exigirEncargado(...derechos)
  }

  /** Only who runs the shop, or whom its owner lets. */
  async #exigirEncargado(...derechos: string[]) {
    if (!this.#estricta) return
    const { rol, permisos = '', negocio = '' } = this.#dentro ?? {}
    const puede = rol === ROL_DUENO || permisos.split(' ').some(clave => derechos.includes(clave))
    if (!puede || (await this.#esDeOtro(negocio))) throw new Error(SIN_DERECHO)
  }

  /** Nobody decides for a business that he hasn't come into, whatever his page calls it. */
  #suyo(negocio: string): string {
    return this.#estricta ? (this.#dentro?.negocio ?? '') : negocio
  }

  async renovarPermisos(dichos: string) {
    const cuenta = await this.#mia()
    if (!cuenta || cuenta.permisos === dichos) return dichos
    const permisos = this.#estricta ? await this.#permisosDe(cuenta, dichos) : dichos
    await this.#cuentas.cambiar(cuenta, { permisos })
    if (this.#esQuienEsta(cuenta)) this.#dentro = { ...this.#dentro!, permisos }
    return permisos
  }

  /** As the cloud has them. Without it nobody gains any, and what was taken away through the shop's network is gone. */
  async #permisosDe(cuenta: CuentaGuardada, dichos: string): Promise<string> {
    const leidos = await this.#derechos.actualizar(cuenta).then(
      falla => !falla,
      () => false,
    )
    if (leidos) return this.#derechos.permisosDe(cuenta.idCuenta)
    const tenia = cuenta.permisos.split(' ')
    const menos = dichos !== '' && dichos.split(' ').every(clave => tenia.includes(clave))
    return menos ? dichos : cuenta.permisos
  }

  async avalar(...[clave, valor, deAntes]: Parameters<Acceso['avalar']>) {
    await this.#exigirEncargado(...quienDecide(clave))
    const { negocio = '' } = this.#dentro ?? {}
    const suyas = (await this.#cuentas.de(negocio)).filter(
      ({ idCuenta }) => idCuenta && clave === clavePermisos(idCuenta),
    )
    // Nobody grants himself anything.
    if (suyas.some(cuenta => this.#esQuienEsta(cuenta))) throw new Error(SIN_DERECHO)
    const quien = (await this.#mia())?.idCuenta
    if (deAntes) {
      const nuevo = await this.#derechos.loQueNadieDijo(negocio, clave, valor)
      if (Object.keys(nuevo).length) await this.#derechos.avalar(negocio, clave, nuevo, quien)
      return
    }
    await this.#derechos.avalar(negocio, clave, valor, quien)
    if (!('permisos' in valor)) return
    const permisos = leerLista(valor.permisos).map(String).join(' ')
    for (const cuenta of suyas) await this.#cuentas.cambiar(cuenta, { permisos })
  }

  /** Which of these rows may go to the cloud with the session in use; where the cloud has something else to say first, its answer. */
  async revisarSubida(
    cambios: readonly Readonly<Record<string, unknown>>[],
  ): Promise<Revision | RespuestaHttp> {
    const enlace = this.#enlace && (await this.#cuentas.la(this.#enlace))
    if (!enlace) return { pasan: [...cambios], anotar: async () => {} }
    const prestada = this.prestadaA !== undefined
    const revision = await this.#derechos.revisarSubida(enlace, cambios)
    return 'estado' in revision || !prestada ? revision : sinLugares(revision)
  }

  /** The same with the session of whoever runs the shop, where he has one here and it isn't in use: the cloud takes more from him. */
  async revisarPorElDueno(
    cambios: readonly Readonly<Record<string, unknown>>[],
  ): Promise<(Revision & { token: string }) | undefined> {
    const cuentas = await this.#cuentas.de(this.#dentro?.negocio ?? '')
    const suya = cuentas.find(({ rol, token }) => rol === ROL_DUENO && token)
    if (suya?.correo === this.#enlace?.correo) return undefined
    const token = suya && (await this.#llaveDe(suya, this.#equipo))
    const revision = token && (await this.#derechos.revisarSubida({ ...suya, token }, cambios))
    return !revision || 'estado' in revision ? undefined : { ...sinLugares(revision), token }
  }

  /**
   * What the other tills may hear from this one of the rows of each operation: whoever sells here doesn't say how they do. Without a PIN
   * everybody who works here is its owner.
   */
  async paraOtros(operaciones: readonly (readonly Readonly<Record<string, unknown>>[])[]) {
    if (!this.#estricta || !operaciones.flat().some(({ tabla }) => importaQuien(tabla))) return operaciones
    const hayDueno = (await this.#cuentas.todas()).some(({ pin }) => pin)
    return hayDueno ? this.#derechos.paraOtros(operaciones) : operaciones
  }

  async agregarVendedor(nombre: string, pin: string, negocio: string) {
    await this.#exigirEncargadoAhora('acc.usuarios.admin')
    return this.#vendedores.agregar(nombre, pin, this.#suyo(negocio))
  }

  async cambiarVendedor(...[negocio, id, { pin, activo, politica }]: Parameters<Acceso['cambiarVendedor']>) {
    await this.#exigirEncargadoAhora('acc.usuarios.admin')
    const suyo = (await this.#vendedores.de(this.#suyo(negocio))).find(ficha => ficha.id === id)
    if (!suyo) throw new ErrorValidacion('Usuario no encontrado')
    if (pin !== undefined) {
      await this.#vendedores.cambiarPin(id, pin)
      // He forgot the former one, and has tried it too often: he needn't wait with the new one.
      await this.#intentos.olvidar(fallosDeVendedor(suyo))
    }
    if (activo !== undefined) await this.#vendedores.activar(id, activo)
    if (politica) await this.#vendedores.fijarPolitica(id, politica)
  }

  async desbloquearEmpleado(correo: string) {
    await this.#exigirEncargado()
    const cuentas = await this.#cuentas.de(this.#dentro?.negocio ?? '')
    // Nobody gets further tries at the PIN of another who runs the shop.
    const suya = cuentas.find(cuenta => cuenta.correo === enMinusculas(correo) && cuenta.rol !== ROL_DUENO)
    if (suya) await this.#intentos.olvidar(fallosDeCuenta(suya))
  }

  async nuevoCodigo() {
    return this.#codigos.nuevo(this.#estricta)
  }

  async probarCodigo(vale: string, texto: string) {
    return this.#codigos.probar(vale, texto)
  }

  /** What that stands for: not for the page. */
  codigoDe(vale: string): string | undefined {
    return this.#codigos.codigoDe(vale)
  }

  async fijarPinJornada(idEmpleado: string, pin: string) {
    await this.#exigirEncargadoAhora('acc.usuarios.admin', 'mod.usuarios')
    const clave = claveJornada(idEmpleado)
    await guardarSeguro(clave, await hashPin(pin), this.#puertos)
    await this.#intentos.olvidar(clave)
  }

  async probarPinJornada(idEmpleado: string, pin: string) {
    const clave = claveJornada(idEmpleado)
    const guardado = await leerSeguro(clave, this.#puertos)
    if (!guardado) return undefined
    let visto = false
    const prueba = await this.#intentos.probar([clave], async () => {
      visto = true
      const bien = await verificarHashPin(pin, guardado)
      return bien ? { de: clave, bien: { bien, espera: 0 } } : undefined
    })
    return { ...prueba, visto }
  }
}

const SIN_DERECHO = 'Solo quien administra el negocio puede hacerlo'

/** With somebody else's session nobody says where that one is. */
const sinLugares = ({ pasan, anotar }: Revision): Revision => ({
  pasan: pasan.map(fila => (fila?.tabla === TABLA_UBICACIONES ? undefined : fila)),
  anotar,
})

const NADA_AUN = { permisos: '', pin: '', pinPorSubir: false }

const sinRespuesta = () =>
  new Promise<PinRechazado>(cumplir => {
    setTimeout(() => cumplir({ bien: false, espera: 0 }), ESPERA_NUBE_MS)
  })

/** A manager opens everything, too, and has a PIN of his own: who owns the shop only his session tells. */
function laDelDueno(cuentas: readonly CuentaGuardada[]): CuentaGuardada | undefined {
  const encargadas = cuentas
    .filter(({ rol }) => rol === ROL_DUENO)
    .map(cuenta => ({ cuenta, enNube: cuenta.correo ? leerClaimsJwt(cuenta.token)?.rol : 'dueno' }))
  const seguras = encargadas.filter(({ enNube }) => enNube === 'dueno')
  const dudosas = encargadas.filter(({ enNube }) => enNube === undefined)
  return (seguras[0] ?? (dudosas.length === 1 ? dudosas[0] : undefined))?.cuenta
}

const enMinusculas = (correo: unknown) => leerTexto(correo).trim().toLowerCase()

/** The login server has taken this token for Google's. */
const correoDeGoogle = (idToken: unknown) => leerClaimsJwt(leerTexto(idToken))?.email

const claveJornada = (idEmpleado: string) => PIN_JORNADA + idEmpleado.trim().toLowerCase()

const claveDe = ({ correo, idTenant }: Quien) => `${correo} ${idTenant}`

/**
 * Whoever has two names has no more tries than others. And each person has his own: nobody makes up for wrong ones at the PIN
 * of the owner by the right one of a manager, or of a namesake in another business, which may be his own.
 */
const fallosDeCuenta = ({ correo, idTenant }: Quien) => `${correo || ADMINISTRADOR} ${idTenant}`

const fallosDeVendedor = ({ usuario, id }: Pick<FichaVendedor, 'usuario' | 'id'>) => `${usuario} ${id}`

/** What the login server says besides. */
const sinLlaves = ({ resultado, correo, negocio }: Record<string, unknown>) => ({
  resultado: leerTexto(resultado),
  correo: leerTexto(correo),
  nombreNegocio: leerTexto(leerObjeto(negocio).nombre).trim(),
  tipoNegocio: leerTexto(leerObjeto(negocio).tipo_negocio).trim(),
})
