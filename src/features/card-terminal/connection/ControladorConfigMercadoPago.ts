/*
 * Holds the state of the screen where the owner connects Mercado Pago, edits its settings and
 * arranges his terminals. What the cloud answers passes through aplicar, which refreshes the
 * configuration, the terminals and, if nothing was touched, the form. Actions run through
 * intentar, which turns a failure into a message and a dialog. Connecting spans two visits:
 * conectar opens the browser and sets a mark, and the return of the app to the foreground picks it
 * up again. The screen must call alCerrar when it goes, to end that listening.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { urlBaseNube } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { avisarHecho, avisoError } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'
import { Formulario } from '#ui/forms/Formulario'
import { contar } from '#ui/lists/NombreRegistros'
import {
  type ConfigMercadoPago,
  conectadoPorOAuth,
  esModoPdv,
  nombreTerminal,
  type TerminalPoint,
} from '../ConfigMercadoPago'
import type { CredencialesMp } from '../ServicioMercadoPago'

/** An answer without it was a success, too. */
interface Guardada {
  readonly config?: ConfigMercadoPago
}

const VACIAS: CredencialesMp = { activo: false, modoPrueba: false, accessToken: '', webhookSecret: '' }
const TITULO = 'Mercado Pago'
const esWeb = (url: string) => /^https?:/i.test(url.trim())

/** How the business charges cards, while the owner arranges it. */
export class ControladorConfigMercadoPago {
  cargando = true
  mostrarAvanzado = false
  mensaje = ''
  /** The terminal that is being changed. */
  terminalOcupada = ''
  /** The owner is in his browser, to allow it. */
  autorizando = false
  readonly alCerrar: () => void
  config: ConfigMercadoPago | undefined
  terminales: readonly TerminalPoint[] = []
  readonly formulario = new Formulario<CredencialesMp, Guardada>(VACIAS, {
    guardar: datos => this.guardar(datos),
    // Until a configuration has been read the form holds only the empty values, which must not be
    // saved over the real ones.
    puedeEditar: () => this.config !== undefined,
  })

  constructor() {
    // The configuration and the list are replaced whole, so only the reference is watched. Binding
    // lets the methods be handed over as plain callbacks.
    makeAutoObservable(
      this,
      { config: observableRef, terminales: observableRef, formulario: false, alCerrar: false },
      { autoBind: true },
    )
    void this.cargar()
    this.alCerrar = plataforma().vida.alCambiar(estado => {
      // The app also comes to the foreground for other reasons; only after conectar has opened the
      // browser does that mean anything here.
      if (estado === 'resumed' && this.autorizando) void this.alVolver()
    })
  }

  /** Where the cloud hears of payments. */
  get direccionAvisos(): string {
    // A missing or blank address falls back to the cloud's own. Slashes at the end of the base are
    // cut off, so that the path isn't joined with two.
    return this.config?.webhookUrl?.trim() || `${urlBaseNube().replace(/\/+$/, '')}/webhooks/mercadopago`
  }

  alternarAvanzado() {
    this.mostrarAvanzado = !this.mostrarAvanzado
  }

  private aplicar(config: ConfigMercadoPago | undefined) {
    // An answer without a configuration leaves everything as it was.
    if (!config) return
    const { activo, modoPrueba } = config
    const [accessToken, webhookSecret] = [config.accessTokenEnmascarado, config.webhookSecretEnmascarado]
    // What was switched or typed, and not saved yet, stays.
    if (!this.formulario.tocado) this.formulario.reiniciar({ activo, modoPrueba, accessToken, webhookSecret })
    this.config = config
    this.terminales = config.terminales
  }

  async cargar(): Promise<void> {
    this.cargando = true
    this.mensaje = ''
    try {
      const config = await buscar('ServicioMercadoPago').leerConfig()
      runInAction(() => this.aplicar(config))
    } catch (error) {
      this.decir(`No se pudo cargar la configuración: ${mensajeDeError(error)}`)
    } finally {
      // After an await the code is outside the action that began it, so changes of state need one
      // of their own.
      runInAction(() => {
        this.cargando = false
      })
    }
  }

  private decir(mensaje: string) {
    this.mensaje = mensaje
  }

  /**
   * Callers need no try of their own: the answer is false after a failure and true otherwise. True
   * means only that nothing was thrown, so conectar also answers true where the owner declined the
   * dialog.
   */
  private async intentar(accion: () => Promise<unknown>, titulo = TITULO): Promise<boolean> {
    this.mensaje = ''
    try {
      await accion()
      return true
    } catch (error) {
      const mensaje = mensajeDeError(error)
      this.decir(mensaje)
      await avisoError(mensaje, { titulo, error })
      return false
    }
  }

  /** What nobody typed goes back masked, as it came. */
  private async guardar(datos: CredencialesMp): Promise<Guardada | undefined> {
    const [accessToken, webhookSecret] = [datos.accessToken.trim(), datos.webhookSecret.trim()]
    let guardada: Guardada | undefined
    await this.intentar(async () => {
      const config = await buscar('ServicioMercadoPago').guardarConfig({
        ...datos,
        accessToken,
        webhookSecret,
      })
      // An object even where the answer had no configuration inside; undefined is left for a save
      // that failed, and that is how the two are told apart.
      guardada = { config }
    })
    return guardada
  }

  /** The keys that were typed are seen no more. */
  alGuardar({ config }: Guardada) {
    this.aplicar(config)
    this.decir('Configuración guardada')
    avisarHecho('Configuración de Mercado Pago guardada')
  }

  buscarTerminales(): Promise<boolean> {
    return this.intentar(async () => {
      const terminales = await buscar('ServicioMercadoPago').buscarTerminales()
      runInAction(() => {
        // This list holds until the next aplicar, which puts the one from the configuration in its
        // place.
        this.terminales = terminales
      })
      this.decir(
        terminales.length
          ? `${contar(terminales.length, ['terminal encontrada', 'terminales encontradas'])}. Activa las que cobran en tu negocio.`
          : 'Mercado Pago no devolvió terminales. Vincula la Point a una caja en tu cuenta.',
      )
    })
  }

  /** The owner agrees in his browser, and comes back. */
  conectar(): Promise<boolean> {
    return this.intentar(async () => {
      const url = await buscar('ServicioMercadoPago').iniciarOAuth()
      // A browser opens a page only for somebody who has just pressed a button.
      const abrir = await confirmar(TITULO, 'En su página autoriza a Tiendora, y vuelve aquí.', {
        confirmar: 'Abrir Mercado Pago',
      })
      if (!abrir) return
      // Anything but a web address is refused before the system is asked to open it. The error
      // ends in intentar, which shows it.
      if (!esWeb(url) || !(await plataforma().sistema.abrirEnlace(url)))
        throw new Error('No se pudo abrir Mercado Pago')
      runInAction(() => {
        // Set only once the page has opened; a declined dialog or a failure leaves no return to
        // wait for.
        this.autorizando = true
      })
    })
  }

  /** He is back. Where he has allowed it, his terminals are what comes next. */
  private async alVolver(): Promise<void> {
    await this.cargar()
    // The mark stays set where he came back without allowing it or the reading failed, so the next
    // return looks again.
    if (!this.config || !conectadoPorOAuth(this.config)) return
    runInAction(() => {
      this.autorizando = false
    })
    if (!this.terminales.length) await this.buscarTerminales()
    // A single terminal that is off is switched on for him. With two or more the choice is his,
    // and none is touched.
    const [unica, otra] = this.terminales
    if (unica && !otra && !unica.activo) await this.cambiarActivo(unica, true)
  }

  async desconectar(): Promise<void> {
    const acepta = await confirmar(
      'Desconectar Mercado Pago',
      'Ninguna caja podrá cobrar con terminal ni con link hasta que lo conectes otra vez.',
      { confirmar: 'Desconectar', destructiva: true },
    )
    if (!acepta) return
    await this.intentar(async () => {
      const config = await buscar('ServicioMercadoPago').desconectar()
      runInAction(() => this.aplicar(config))
      this.decir('Cuenta desconectada')
      avisarHecho('Mercado Pago desconectado')
    })
  }

  private async enTerminal(terminal: TerminalPoint, accion: () => Promise<unknown>): Promise<void> {
    // One change at a time: a second one is dropped without a message while the first is running,
    // whichever terminal it is for.
    if (this.terminalOcupada) return
    this.terminalOcupada = terminal.terminalId
    await this.intentar(async () => {
      await accion()
      // Read again after the change, so that the list shows what the cloud now holds and not what
      // was asked for.
      const config = await buscar('ServicioMercadoPago').leerConfig()
      runInAction(() => this.aplicar(config))
    }, nombreTerminal(terminal))
    // Also reached when the change failed, since intentar catches that; otherwise no terminal
    // could be changed again.
    runInAction(() => {
      this.terminalOcupada = ''
    })
  }

  cambiarActivo(terminal: TerminalPoint, activo: boolean): Promise<void> {
    const { terminalId } = terminal
    return this.enTerminal(terminal, () =>
      buscar('ServicioMercadoPago').cambiarTerminal(terminalId, { activo }),
    )
  }

  /** An empty name shows the terminal's number again. */
  renombrar(terminal: TerminalPoint, alias: string): Promise<void> {
    const { terminalId } = terminal
    return this.enTerminal(terminal, () =>
      buscar('ServicioMercadoPago').cambiarTerminal(terminalId, { alias: alias.trim() }),
    )
  }

  /** Between taking charges from here and working by itself. */
  cambiarModo(terminal: TerminalPoint): Promise<void> {
    return this.enTerminal(terminal, async () => {
      // The new mode is the opposite of the one last read, so it depends on the list being fresh.
      const modo = esModoPdv(terminal) ? 'STANDALONE' : 'PDV'
      const mensaje = await buscar('ServicioMercadoPago').cambiarModo(terminal.terminalId, modo)
      avisarHecho(mensaje, nombreTerminal(terminal))
    })
  }
}
