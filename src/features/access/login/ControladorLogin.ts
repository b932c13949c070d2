import { makeAutoObservable, reaction, runInAction } from 'mobx'
import { acceso } from '#data/access/acceso'
import { ADMINISTRADOR, normalizarUsuario } from '#data/access/reglasVendedor'
import { mensajeDeError } from '#data/cloud/errores'
import { hayUrlLogin } from '#data/cloud/urls'
import { ErrorNegocioDanado } from '#data/database/BaseLocal'
import { leerTexto } from '#data/database/valores'
import { pedirLogin, sondearLogin } from '#data/session/ClienteLogin'
import { leerCuentas } from '#data/session/CuentasDelEquipo'
import type { IdentidadBloqueo } from '#data/session/EstadoBloqueo'
import { type NegocioDeCuenta, negociosDeCuenta } from '#data/session/negociosDeCuenta'
import { personasConPin } from '#data/session/personasConPin'
import { textoPinRechazado } from '#data/session/probarPin'
import type { DatosRegistro, EleccionNegocio, Identificacion } from '#data/session/ServicioSesion'
import { NOMBRE_NEGOCIO } from '#data/settings/ajustes'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { leerDueno, volverAPreguntarDestinos } from '#features/notifications/puertas'
import { ofrecerRecuperacion } from '#features/settings/puertas'
import { ErrorLogin } from '#platform/ErrorLogin'
import { ErrorRed } from '#platform/Http'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisoAdvertencia, mostrarAviso } from '#ui/dialogs/avisos'
import { avisarCuentaCerrada } from '../avisarCuentaCerrada'
import { documentosLegalesVigentes } from '../legal/DocumentoLegal'
import { navegarTrasLogin } from '../navegarTrasLogin'
import { asegurarPinCuenta, cambiarPinOlvidado } from '../pin/asegurarPinCuenta'
import { soporte } from '../pin/soporte'
import { preguntasCuenta } from '../preguntasCuenta'
import { estrenarFoto } from '../profile/fotoPerfil'
import {
  correoIntentadoAqui,
  correoPorConfirmar,
  correoRegistradoAqui,
  guardarCorreoIntentado,
  guardarCorreoPorConfirmar,
  guardarCorreoRegistrado,
  recordarDatos,
  recordarUsuario,
  usuarioRecordado,
} from './correosRecordados'
import { esCorreoLogin, modosLogin, textoErrorRegistro } from './modosLogin'
import {
  confirmarCorreo,
  elegirComoRecuperar,
  elegirNegocio,
  elegirPersona,
  ofrecerRecuperar,
  pedirCuentaNueva,
  pedirNegocioNuevo,
} from './preguntasLogin'

const SIN_INTERNET = 'Sin internet. Conéctate para iniciar sesión.'
const ENTRA_CON_CORREO = '. La primera vez en este equipo entra con tu correo y contraseña.'
const SIN_NUBE =
  'Tu cuenta ya no tiene negocios en la nube. En este equipo no hay datos locales ligados para recuperar. Puedes seguir en local o crear un negocio nuevo.'

/** The entrance: the PIN of this device, or an account in the cloud. */
export class ControladorLogin {
  usuario = ''
  secreto = ''
  modoCuenta = false
  recordar = recordarUsuario()
  porConfirmar = correoPorConfirmar()
  /** Who is asked for his PIN only; nothing: he writes his name, too. */
  identidad: IdentidadBloqueo | undefined
  /** Something is being done; "Cancelar" drops its result … */
  ocupado = false
  /** … unless that is there already, and the till is opening. */
  entrando = false
  private modosAlEntrar: ReturnType<typeof modosLogin> | undefined
  sinInternet = false
  /** The login server is being asked whether it is there. */
  comprobando = false
  /** Why it didn't work, at the field where the next try begins. */
  falla = ''
  campoFalla: 'usuario' | 'secreto' = 'secreto'
  /** What opens this device is lost: no PIN does any more. */
  private sinLlaves = buscar('EstadoAcceso').sellado
  readonly haciaNegocio: NegocioDeCuenta | undefined
  #intento = 0
  /** What was typed for an account that couldn't be made: the next try begins with it. */
  #registro: { nombre?: string; negocio?: string } = {}
  readonly #lectura: Promise<void>
  /** The line comes and goes while he stands there: what he reads of it follows. */
  readonly #soltarRed = plataforma().red.alCambiar(() => {
    if (this.modos.modoNube) void this.comprobarConexion()
  })
  /** Whoever leaves his account stands here before it has gone: only then it shows what he is asked for. */
  readonly #soltarModo: () => void
  /** Somebody else takes over: until that is settled, nobody knows whose PIN is being typed. */
  #relevo: Promise<void> | undefined

  /** `pinOlvidado`: he comes in with the account to choose another PIN. `negocio`: he wants to change to that one of his. */
  constructor(
    readonly modoVincular = false,
    public pinOlvidado = false,
    negocio = '',
  ) {
    this.haciaNegocio = negociosDeCuenta().find(({ id }) => id === negocio)
    makeAutoObservable(this, { modoVincular: false, haciaNegocio: false }, { autoBind: true })
    buscar('ServicioSesion').preguntas = preguntasCuenta
    this.llenarCampos()
    this.#soltarModo = reaction(
      () => this.modos.modoPin,
      modoPin => {
        // The owner's name at the PIN is no address of an account.
        if (modoPin ? !this.usuario : !esCorreoLogin(this.usuario)) this.llenarCampos()
        if (this.modos.modoNube) void this.comprobarConexion()
      },
    )
    this.#lectura = this.conocerPersonas()
    if (this.modos.modoNube) void this.comprobarConexion()
  }

  alCerrar() {
    this.#soltarRed()
    this.#soltarModo()
  }

  private get personas() {
    return buscar('EstadoBloqueo').personas
  }

  private async conocerPersonas() {
    // What can't be opened lets nobody in.
    const personas = await personasConPin().catch(() => [])
    buscar('EstadoBloqueo').fijarPersonas(personas)
    runInAction(() => {
      this.sinLlaves ||= buscar('EstadoAcceso').tieneClaveLocal && personas.length === 0
      const { identidad } = this
      if (identidad && !personas.some(({ usuario }) => usuario === identidad.usuario))
        this.identificar(personas[0])
    })
  }

  private identificar(quien: IdentidadBloqueo | undefined, secreto = '') {
    this.identidad = quien
    this.usuario = quien?.usuario ?? ''
    this.secreto = secreto
    this.falla = ''
  }

  /** While the till opens, the ways in stay as they were: a PIN made on the way asks nobody for it yet. */
  get modos() {
    return (this.ocupado && this.entrando && this.modosAlEntrar) || this.modosDeAhora
  }

  private get modosDeAhora() {
    const acceso = buscar('EstadoAcceso')
    return modosLogin({
      tieneClaveLocal: acceso.tieneClaveLocal,
      tieneUsuarios: acceso.tieneUsuarios,
      cuentaLigada: acceso.cuentaLigada !== '',
      haySoporte: soporte.llave !== '',
      sinLlaves: this.sinLlaves,
      hayNube: hayUrlLogin(),
      hayGoogle: plataforma().nube.direcciones.google,
      modoCuenta: this.modoCuenta,
      modoVincular: this.modoVincular,
      hayIdentidad: this.identidad !== undefined,
      sesionAbierta: buscar('EstadoSesion').tieneSesion,
    })
  }

  cambiar(cambios: Partial<Pick<this, 'usuario' | 'secreto' | 'recordar'>>) {
    this.falla = ''
    Object.assign(this, cambios)
  }

  cambiarModo() {
    this.pinOlvidado = false
    this.ponerModo(!this.modoCuenta)
  }

  private ponerModo(modoCuenta: boolean) {
    const escrito = this.usuario
    this.modoCuenta = modoCuenta
    this.llenarCampos()
    if (this.modos.modoNube && esCorreoLogin(escrito)) this.usuario ||= escrito
  }

  /** Somebody else than the one whose name stands there. What he types from now on is his. */
  async noSoyYo(): Promise<void> {
    this.cambiar({ secreto: '' })
    this.#relevo = this.relevar()
    await this.#relevo
  }

  private async relevar(): Promise<void> {
    // What was known when the till was locked may lack somebody who is new.
    await this.#lectura
    const otras = this.personas?.filter(({ usuario }) => usuario !== this.identidad?.usuario) ?? []
    const quien = otras.length > 1 ? await elegirPersona(otras) : otras[0]
    if (!quien && otras.length) return
    runInAction(() => this.identificar(quien, this.secreto))
    if (quien) await buscar('EstadoBloqueo').recordar(quien)
  }

  private llenarCampos() {
    const { modoPin } = this.modos
    const { identidad } = buscar('EstadoBloqueo')
    this.identificar(modoPin ? identidad : undefined)
    if (modoPin) this.usuario ||= ADMINISTRADOR
    else {
      // A seller of this till has no account.
      const suyo = this.pinOlvidado && identidad && esCorreoLogin(identidad.usuario) ? identidad.usuario : ''
      const { email } = buscar('EstadoSesion').usuarioActual
      this.usuario = (this.modoVincular && email) || usuarioRecordado() || suyo
    }
  }

  async comprobarConexion(): Promise<boolean> {
    this.comprobando = true
    const contesta = await sondearLogin()
    runInAction(() => {
      this.comprobando = false
      this.sinInternet = !contesta
    })
    return contesta
  }

  get puedeCancelar() {
    return this.ocupado && !this.entrando
  }

  cancelar() {
    if (this.soltarIntento()) mostrarAviso('Acceso', 'Cancelado. Puedes intentar de nuevo.')
  }

  /** From the start: who waits too long may have typed something else than he thinks. */
  refrescarFormulario() {
    if (!this.soltarIntento()) return
    const { modoPin } = this.modos
    if (modoPin) this.llenarCampos()
    else this.cambiar({ secreto: '' })
    mostrarAviso('Acceso', `Formulario listo. Escribe tu ${modoPin ? 'PIN' : 'contraseña'} de nuevo.`)
  }

  private soltarIntento(): boolean {
    if (!this.puedeCancelar) return false
    this.#intento++
    this.ocupado = false
    return true
  }

  async enviar(): Promise<void> {
    await this.#relevo
    const { modoPin } = this.modos
    const [usuario, secreto] = [this.usuario.trim(), this.secreto]
    if (!usuario || !secreto)
      return this.rechazar(
        modoPin ? 'Usuario y PIN son obligatorios' : 'Correo y contraseña son obligatorios',
        secreto,
        usuario ? 'secreto' : 'usuario',
      )
    if (modoPin) return this.conAviso(vigente => this.entrarConPin(usuario, secreto, vigente))
    if (!esCorreoLogin(usuario))
      return this.rechazar('Ingresa un correo electrónico válido', secreto, 'usuario')
    return this.conAviso(vigente => this.entrarConCuenta({ correo: usuario, contrasena: secreto }, vigente))
  }

  async entrarConGoogle(): Promise<void> {
    await this.conAviso(async vigente => {
      // Else a page opens that can't load, and is waited for.
      if (!(await this.comprobarConexion())) return this.rechazar(SIN_INTERNET, this.secreto)
      if (!vigente()) return
      const { nube, sistema } = plataforma()
      const quien = await nube.entrarConGoogle(url => sistema.abrirEnlace(url))
      if (!vigente()) return
      if (!quien)
        return mostrarAviso('Google', 'No se completó el acceso. Si cerraste la pestaña, vuelve a intentar.')
      try {
        await this.entrarConCuenta(quien, vigente)
      } catch (error) {
        if (!(error instanceof ErrorLogin) || error.codigo !== 'registro_requerido') throw error
        const documentos = await documentosLegalesVigentes()
        const negocio = await pedirNegocioNuevo(quien.correo, this.negocioPropuesto, documentos)
        if (!negocio) return
        this.#registro.negocio = negocio
        const nombre = String(error.datos.nombre ?? '')
        const aceptados = documentos.map(({ id }) => id)
        await this.registrar({ ...quien, negocio, nombre, documentos: aceptados }, vigente)
      }
    })
  }

  async registrarse(): Promise<void> {
    const google = await this.conAviso(async vigente => {
      const documentos = await documentosLegalesVigentes()
      const propuesta = {
        correo: esCorreoLogin(this.usuario) ? this.usuario : leerDueno().correo,
        nombre: this.#registro.nombre ?? '',
        negocio: this.negocioPropuesto,
      }
      const datos = await pedirCuentaNueva(propuesta, this.modos.ofreceGoogle, documentos)
      if (datos === 'google') return true
      if (!datos) return false
      const { correo, nombre, negocio } = datos
      this.#registro = { nombre, negocio }
      // Where it has an account already, or must be confirmed first, he comes in with it.
      this.cambiar({ usuario: correo })
      await this.registrar({ ...datos, documentos: documentos.map(({ id }) => id) }, vigente)
      return false
    })
    if (google) await this.entrarConGoogle()
  }

  /** As it was typed just now, or when the shop was set up. */
  private get negocioPropuesto(): string {
    const { empresaNombre } = buscar('PreferenciasApp')
    return this.#registro.negocio ?? (empresaNombre === NOMBRE_NEGOCIO ? '' : empresaNombre)
  }

  /** On with what was done here before anybody had an account. */
  async seguirSinCuenta(): Promise<void> {
    await this.conAviso(async () => {
      if (await buscar('ServicioSesion').seguirSinCuenta()) return navegarTrasLogin()
      runInAction(this.llenarCampos)
      this.rechazar('Lo que se trabajó sin cuenta está protegido con un PIN.')
    })
  }

  async olvideMiPin(): Promise<void> {
    const { recuperaConCuenta, recuperaConSoporte, cuentaConGoogle } = this.modos
    const { idUsuario = 0, nombre } = this.identidad ?? {}
    // What follows is for whoever runs the shop, who may stand here just as well.
    if (idUsuario < 0)
      mostrarAviso(`PIN de ${nombre}`, 'Se lo cambia el dueño, en «Usuarios». Aquí se recupera el del dueño.')
    const conCuenta =
      recuperaConCuenta && (!recuperaConSoporte || (await elegirComoRecuperar(cuentaConGoogle)))
    if (conCuenta === undefined) return
    if (conCuenta) {
      this.pinOlvidado = true
      return this.ponerModo(true)
    }
    const { recuperarPin } = await import('../pin/DialogoRecuperarPin')
    if (!(await recuperarPin())) return
    runInAction(() => {
      this.sinLlaves = false
    })
    await this.conocerPersonas()
    // It is the owner's, whoever worked here last.
    runInAction(() => {
      this.identificar(undefined)
      this.usuario = ADMINISTRADOR
    })
  }

  async reenviarLiga(correo = this.porConfirmar): Promise<void> {
    if (!correo) return
    try {
      await pedirLogin('POST', '/v1/cuenta/correo/reenviar', { cuerpo: { correo, app: 'tiendora' } })
      mostrarAviso('Listo', 'Si el correo existe, reenviamos la liga.')
    } catch (error) {
      mostrarAviso('Aviso', 'No se pudo reenviar ahora. Intenta más tarde.', { error })
    }
  }

  async ocultarPorConfirmar(correo = ''): Promise<void> {
    runInAction(() => {
      this.porConfirmar = correo.trim().toLowerCase()
    })
    await guardarCorreoPorConfirmar(correo)
  }

  private async entrarConPin(usuario: string, pin: string, vigente: () => boolean) {
    const prueba = await buscar('ServicioSesion').entrarConPin(usuario, pin, this.alLlegar(vigente))
    if (!vigente()) return
    if (!prueba.bien) {
      // To a seller of this till its owner gives another one.
      const puedeRecuperar =
        this.modos.recuperaPin && (normalizarUsuario(usuario) === ADMINISTRADOR || usuario.includes('@'))
      const salida = puedeRecuperar ? ' o recupera tu PIN' : ''
      const falla = `Usuario o PIN incorrectos${this.esNuevoAqui(usuario) ? ENTRA_CON_CORREO : ''}`
      return this.rechazar(textoPinRechazado(prueba.espera, falla, salida))
    }
    navegarTrasLogin()
    if (prueba.cuenta && buscar('EstadoAcceso').cuentaLigada && !buscar('EstadoSesion').token)
      avisarCuentaCerrada()
  }

  /** An employee has the PIN that the owner gave him, but no till knows it before he has come in there with his account. */
  private esNuevoAqui(usuario: string): boolean {
    const correo = normalizarUsuario(usuario)
    const conocido = this.personas?.some(uno => normalizarUsuario(uno.usuario) === correo) ?? true
    return this.modos.puedeCambiarACuenta && esCorreoLogin(usuario) && !conocido
  }

  /** A wrong secret is typed anew, not corrected. */
  private rechazar(falla: string, secreto = '', campo: typeof this.campoFalla = 'secreto') {
    this.falla = falla
    this.campoFalla = campo
    this.secreto = secreto
  }

  private async entrarConCuenta(quien: Identificacion, vigente: () => boolean) {
    const sesion = buscar('ServicioSesion')
    const primerDia = requiereAsistenteInicial()
    const eleccion = await sesion.identificar(quien)
    if (!vigente()) return
    const { negocios } = eleccion
    if (!negocios.length) return this.recuperarNegocio(eleccion, vigente)
    const elegido =
      negocios.length === 1 ? negocios[0] : negocios.find(({ id }) => id === this.haciaNegocio?.id)
    const id = elegido?.id ?? (await elegirNegocio(negocios))
    if (!id || !vigente()) return
    // Registered on this device, and confirmed by mail since: what was done here meanwhile may come along.
    const esDueno = negocios.find(negocio => negocio.id === id)?.rol === 'dueno'
    let cuentaNueva = esDueno && eleccion.correo === correoRegistradoAqui()
    const entro = await sesion.entrarANegocio(eleccion, id, {
      vigente: this.alLlegar(vigente),
      async cuentaNueva() {
        // The answer to whoever made it may have been lost. In one that he had before, others may have worked.
        if (esDueno && eleccion.correo === correoIntentadoAqui())
          cuentaNueva ||= await acceso().estaSinEstrenar()
        return cuentaNueva
      },
    })
    if (!entro) return
    if (this.pinOlvidado) await cambiarPinOlvidado()
    if (primerDia && !cuentaNueva) await (await import('./retomarAsistente')).retomarAsistente()
    await this.trasLoginExitoso(quien.correo, { cuentaNueva, urlGoogle: fotoDeGoogle(quien) })
  }

  private async recuperarNegocio(eleccion: EleccionNegocio, vigente: () => boolean) {
    const { cuentaLigada, ultimoTenantLocal, nombreNegocio } = buscar('EstadoAcceso')
    const id = cuentaLigada.trim() || ultimoTenantLocal.trim()
    if (!id) return mostrarAviso('Nube borrada', SIN_NUBE)
    const sesion = buscar('ServicioSesion')
    const negocio = nombreNegocio || 'esta tienda'
    // Whoever was sent away has no business either: only the cloud knows which it is.
    const motivo = await sesion.entrarANegocio(eleccion, id, { vigente: this.alLlegar(vigente) }).then(
      entro => entro && 'entro',
      error => (error instanceof ErrorLogin && error.codigo) || Promise.reject(error),
    )
    if (!vigente()) return
    if (motivo === 'entro') return this.trasLoginExitoso(eleccion.correo)
    if (motivo === 'sin_permiso')
      return avisoAdvertencia(`Tu cuenta ya no es del equipo de ${negocio}. Habla con su dueño.`, {
        titulo: 'Ya no trabajas aquí',
      })
    if (!motivo) return
    const suya = (await leerCuentas()).find(({ correo }) => correo === eleccion.correo)
    if (suya && suya.rol !== 'ADMINISTRADOR')
      return avisoAdvertencia(`La nube de ${negocio} se borró. Solo su dueño puede recuperarla.`, {
        titulo: 'Nube borrada',
      })
    if (!(await ofrecerRecuperar(nombreNegocio))) return
    if (!(await sesion.entrarANegocio(eleccion, id, { reactivar: true, vigente: this.alLlegar(vigente) })))
      return
    await (await import('#features/sync-status/puertas')).recuperarNube()
    await this.trasLoginExitoso(eleccion.correo)
    mostrarAviso('Negocio recuperado', 'Lo que hay en este equipo vuelve a subirse a la nube.')
  }

  private async registrar(datos: DatosRegistro, vigente: () => boolean) {
    await guardarCorreoIntentado(datos.correo)
    if (await buscar('ServicioSesion').registrarNegocio(datos, this.alLlegar(vigente)))
      return this.trasLoginExitoso(datos.correo, { cuentaNueva: true, urlGoogle: fotoDeGoogle(datos) })
    // It is made all the same: when he comes in after all, his work may still come along.
    await guardarCorreoRegistrado(datos.correo)
  }

  private async trasLoginExitoso(correo: string, { cuentaNueva = false, urlGoogle = '' } = {}) {
    await this.ocultarPorConfirmar()
    await guardarCorreoRegistrado('')
    await guardarCorreoIntentado('')
    await recordarDatos(this.recordar, correo)
    await volverAPreguntarDestinos()
    void estrenarFoto({ urlGoogle, cuentaNueva }).catch(() => {})
    await asegurarPinCuenta()
    if (cuentaNueva) await buscar('ConfiguracionNegocio').publicarModulos()
    const { preguntarRolRed } = await import('#features/sync-status/network/preguntarRolRed')
    await preguntarRolRed()
    navegarTrasLogin()
  }

  /** To be asked once the answer is there: whoever hasn't called it off by then comes in. */
  private alLlegar(vigente: () => boolean) {
    return () => {
      runInAction(() => {
        this.modosAlEntrar = this.modosDeAhora
        this.entrando = vigente()
      })
      return this.entrando
    }
  }

  /** One thing at a time, and every failure in words. A cancelled one has no further effect. */
  private async conAviso<T>(accion: (vigente: () => boolean) => Promise<T>): Promise<T | undefined> {
    if (this.ocupado) return
    const intento = ++this.#intento
    this.ocupado = true
    this.entrando = false
    const vigente = () => this.#intento === intento
    try {
      return await conDatosSanos(() => accion(vigente))
    } catch (error) {
      if (vigente()) await this.avisarFalla(error)
    } finally {
      runInAction(() => {
        if (vigente()) this.ocupado = false
      })
    }
  }

  private async avisarFalla(error: unknown) {
    if (error instanceof ErrorRed) {
      runInAction(() => {
        this.sinInternet = true
      })
      return this.rechazar(SIN_INTERNET, this.secreto)
    }
    if (!(error instanceof ErrorLogin)) {
      const texto = mensajeDeError(error)
      return mostrarAviso('Error', texto, { error })
    }
    runInAction(() => {
      this.sinInternet = false
    })
    if (!['correo_pendiente', 'correo_no_confirmado'].includes(error.codigo))
      return this.rechazar(textoErrorRegistro(error))
    const correo = error.correo || this.usuario
    runInAction(() => {
      this.modoCuenta = true
    })
    if (error.codigo === 'correo_pendiente') await guardarCorreoRegistrado(correo)
    await this.ocultarPorConfirmar(correo)
    await confirmarCorreo(correo, () => this.reenviarLiga(correo))
  }
}

/** Behind the lock the data open only when somebody comes in: where they are damaged he may have them repaired, and goes on. */
async function conDatosSanos<T>(entrar: () => Promise<T>): Promise<T | undefined> {
  try {
    return await entrar()
  } catch (error) {
    if (!(error instanceof ErrorNegocioDanado)) throw error
    const hecho = await ofrecerRecuperacion(error)
    if (!hecho) return undefined
    return await entrar().finally(() => void avisoAdvertencia(hecho, { titulo: 'Datos recuperados' }))
  }
}

const fotoDeGoogle = (quien: Identificacion | DatosRegistro) =>
  'idToken' in quien && quien.idToken ? leerTexto(leerClaimsJwt(quien.idToken)?.picture) : ''
