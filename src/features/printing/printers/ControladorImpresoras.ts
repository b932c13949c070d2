/*
 * Gives the settings page of the ticket printer its state and actions. Settings live in the shared
 * preferences, and changes pass through cambiar; only the network address has a draft, in red.
 * Page and model tests go through probar, which first makes sure of that address and turns a
 * failure into a notice. The drawer and Bluetooth actions go their own way.
 */
import { makeAutoObservable, when } from 'mobx'
import type { Ajustes } from '#data/settings/ajustes'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { avisarImpresora, avisarSinImprimir, motivoImpresora } from '../avisarImpresora'
import { caracteresPorLinea, esSistemaDirecto } from '../impresora'
import { abrirCajon, describirDestino, encolarTicket, imprimirPdfComoTicket, PULSO_ENVIADO } from '../puertas'
import { impresoraBluetooth } from '../ServicioImpresoraBluetooth'
import { DireccionRed } from './DireccionRed'

/** Chooses and tries the ticket printer. Every change is stored at once. */
export class ControladorImpresoras {
  /**
   * Must stay above red: the constructor of DireccionRed calls leer at once, and leer reads this
   * field.
   */
  readonly ajustes = buscar('PreferenciasApp')
  readonly red = new DireccionRed({
    titulo: 'Impresora de red',
    ejemplo: '192.168.1.50',
    // Read anew on each call: confirmar takes the port back from here right after it starts to
    // store, to show the one that was kept.
    leer: () => ({ ip: this.ajustes.impresoraIp, puerto: this.ajustes.impresoraPuerto }),
    guardar: ({ ip, puerto }) => this.cambiar({ impresoraIp: ip, impresoraPuerto: puerto }),
  })

  constructor() {
    makeAutoObservable(this, { ajustes: false, red: false }, { autoBind: true })
  }

  /** The bytes are ours: darkness, cut and drawer can be set. */
  get hablaEscPos(): boolean {
    // A system printer counts as well when esSistemaDirecto says so of these settings.
    return this.ajustes.impresoraTipo !== 'SISTEMA' || esSistemaDirecto(this.ajustes)
  }

  get caracteres(): number {
    return caracteresPorLinea(this.ajustes)
  }

  cambiar(cambios: Partial<Ajustes>) {
    return this.ajustes.cambiar(cambios)
  }

  /** Tried at once: only a printer that answers is stored. */
  async usarBluetooth({ id, nombre }: PuertoHallado) {
    try {
      // Connecting comes first: if it fails, the catch is reached before anything is stored and
      // the former printer stays chosen.
      await impresoraBluetooth().conectar(id)
      await this.cambiar({ impresoraTipo: 'BLUETOOTH', impresoraDireccion: id, impresoraNombre: nombre })
      mostrarAviso('Impresora', `Conectada y guardada: ${nombre}`)
    } catch (error) {
      avisarImpresora('Impresora', `No se pudo conectar: ${motivoImpresora(error)}`, error)
    }
  }

  async desconectar() {
    await impresoraBluetooth().desconectar()
    mostrarAviso('Impresora', 'Impresora desconectada')
  }

  async olvidarBluetooth() {
    // Disconnected while the address is still stored, then forgotten. The printer type isn't
    // touched.
    await impresoraBluetooth().desconectar()
    await this.cambiar({ impresoraDireccion: '', impresoraNombre: '' })
    mostrarAviso('Impresora', 'Configuración de impresora limpiada')
  }

  imprimirPrueba() {
    return this.probar('Prueba', async () => {
      // Loaded only when a test is asked for, so that opening the settings doesn't bring in the
      // code that draws pages.
      const { paginaPrueba } = await import('../paginasPrueba')
      const pagina = await paginaPrueba(this.ajustes, describirDestino())
      await imprimirPdfComoTicket(pagina, 'la prueba de impresora')
    })
  }

  /** A strip for each family of printers: the darkest one tells which is yours. */
  probarModelos() {
    return this.probar('Prueba de modelos', async () => {
      // The strips are drawn inside the function that is handed to the queue, not before it. Each
      // one keeps its family on the way to tirasDeModelos.
      await encolarTicket('la prueba de modelos', async () => {
        const [{ tirasPrueba }, { tirasDeModelos }] = await Promise.all([
          import('../paginasPrueba'),
          import('../ticketDesdePdf'),
        ])
        return tirasDeModelos(await tirasPrueba(this.ajustes), this.ajustes)
      })
    })
  }

  async probarCajon() {
    try {
      const trabajo = await abrirCajon({ forzar: true })
      // Waits until the job is no longer active. Without a job there is nothing to wait for, and
      // no notice of success follows either.
      await when(() => !trabajo?.activo)
      // What went wrong there has been told by the queue.
      if (trabajo?.estado === 'terminado') mostrarAviso('Cajón', PULSO_ENVIADO)
    } catch (error) {
      avisarImpresora('Cajón', `No se pudo abrir: ${motivoImpresora(error)}`, error)
    }
  }

  private async probar(titulo: string, imprimir: () => Promise<void>) {
    // exigir and not confirmar: the test button stands away from the address field, so an invalid
    // address has to be told in a notice. Nothing is printed then.
    if (this.ajustes.impresoraTipo === 'RED' && !(await this.red.exigir())) return
    try {
      await imprimir()
    } catch (error) {
      avisarSinImprimir(titulo, error)
    }
  }
}
