import { makeAutoObservable } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import type { Ajustes } from '#data/settings/ajustes'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { buscar, buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { colaImpresion } from '../ColaImpresion'
import { enlaceTickets } from '../EnlaceImpresora'
import { caracteresPorLinea, esHostValido, esSistemaDirecto } from '../impresora'
import { abrirCajon, describirDestino, imprimirPdfComoTicket } from '../puertas'
import { impresoraBluetooth } from '../ServicioImpresoraBluetooth'
import { PuertosHallados } from './PuertosHallados'

const MS_PRUEBA = 4000

/** Chooses and tries the ticket printer. Every change is stored at once. */
export class ControladorImpresoras {
  textoIp: string
  textoPuerto: string
  errorIp: string | undefined
  readonly puertos = new PuertosHallados()
  readonly ajustes = buscar('PreferenciasApp')

  constructor() {
    this.textoIp = this.ajustes.impresoraIp
    this.textoPuerto = String(this.ajustes.impresoraPuerto)
    makeAutoObservable(this, { ajustes: false, puertos: false }, { autoBind: true })
  }

  /** The bytes are ours: darkness, cut and drawer can be set. */
  get hablaEscPos(): boolean {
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
      await impresoraBluetooth().conectar(id)
      await this.cambiar({ impresoraTipo: 'BLUETOOTH', impresoraDireccion: id, impresoraNombre: nombre })
      mostrarAviso('Impresora', `Conectada y guardada: ${nombre}`)
    } catch (error) {
      this.fallo(
        'Impresora',
        `No se pudo conectar: ${mensajeDeError(error, 'la impresora no respondió')}`,
        error,
      )
    }
  }

  async desconectar() {
    await impresoraBluetooth().desconectar()
    mostrarAviso('Impresora', 'Impresora desconectada')
  }

  async olvidarBluetooth() {
    await impresoraBluetooth().desconectar()
    await this.cambiar({ impresoraDireccion: '', impresoraNombre: '' })
    mostrarAviso('Impresora', 'Configuración de impresora limpiada')
  }

  escribirIp(texto: string) {
    this.textoIp = texto
    this.errorIp = undefined
  }

  escribirPuerto(texto: string) {
    this.textoPuerto = texto
  }

  /** Stores the address when it can be one. */
  async confirmarRed(): Promise<boolean> {
    if (!esHostValido(this.textoIp)) {
      this.errorIp = 'Escribe una IP válida, ej. 192.168.1.50'
      return false
    }
    const guardado = this.cambiar({
      impresoraIp: this.textoIp,
      impresoraPuerto: Number(this.textoPuerto),
    })
    // Now, not when it is on disk: the user may be typing the port by then.
    this.textoPuerto = String(this.ajustes.impresoraPuerto)
    await guardado
    return true
  }

  async probarConexion() {
    if (!(await this.confirmarRed())) return
    const { impresoraIp, impresoraPuerto } = this.ajustes
    const destino = `${impresoraIp}:${impresoraPuerto}`
    try {
      const conexion = await plataforma().tcp.conectar(impresoraIp, impresoraPuerto, MS_PRUEBA)
      await conexion.cerrar()
      mostrarAviso('Impresora de red', `Conexión correcta con ${destino}`)
    } catch (error) {
      this.fallo(
        'Impresora de red',
        `No responde ${destino}. Revisa que esté encendida y en la misma red.`,
        error,
      )
    }
  }

  imprimirPrueba() {
    return this.probar('Prueba', async () => {
      const { paginaPrueba } = await import('../paginasPrueba')
      const pagina = await paginaPrueba(this.ajustes, describirDestino())
      await imprimirPdfComoTicket(pagina, 'la prueba de impresora')
    })
  }

  /** A strip for each family of printers: the darkest one tells which is yours. */
  probarModelos() {
    return this.probar('Prueba de modelos', async () => {
      const enlace = enlaceTickets(this.ajustes)
      if (!enlace) return
      const [{ tirasPrueba }, { tirasDeModelos }] = await Promise.all([
        import('../paginasPrueba'),
        import('../ticketDesdePdf'),
      ])
      const bloques = await tirasDeModelos(await tirasPrueba(this.ajustes), this.ajustes)
      colaImpresion().encolar({
        titulo: 'la prueba de modelos',
        destino: describirDestino(),
        bloques,
        enlace,
      })
    })
  }

  async probarCajon() {
    try {
      await abrirCajon({ forzar: true })
      mostrarAviso('Cajón', 'Pulso enviado al cajón.')
    } catch (error) {
      this.fallo('Cajón', `No se pudo abrir: ${mensajeDeError(error, 'la impresora no respondió')}`, error)
    }
  }

  private async probar(titulo: string, imprimir: () => Promise<void>) {
    if (this.ajustes.impresoraTipo === 'RED' && !(await this.confirmarRed())) return
    try {
      await imprimir()
    } catch (error) {
      this.fallo(titulo, `No se pudo imprimir: ${mensajeDeError(error, 'la impresora no respondió')}`, error)
    }
  }

  private fallo(titulo: string, mensaje: string, traza: unknown) {
    buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Impresoras', mensaje, traza })
    mostrarAviso(titulo, mensaje, { segundos: 8 })
  }
}
