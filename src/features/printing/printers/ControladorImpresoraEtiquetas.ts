import { makeAutoObservable } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { esHostValido } from '../impresora'
import { type ConfigEtiquetas, cambiarConfigEtiquetas, configEtiquetas } from '../labels/ConfigEtiquetas'
import { ETIQUETA_PRUEBA } from '../labels/EtiquetaParaImprimir'
import { imprimirEtiquetas, llevaBarras } from '../labels/imprimirEtiquetas'
import { PuertosHallados } from './PuertosHallados'

const TITULO = 'Impresora de etiquetas'
const MS_PRUEBA = 4000

/** Chooses and tries the label printer. Every change is stored at once. */
export class ControladorImpresoraEtiquetas {
  textoIp: string
  textoPuerto: string
  errorIp: string | undefined
  readonly puertos = new PuertosHallados()

  constructor() {
    const { ip, puerto } = configEtiquetas()
    this.textoIp = ip
    this.textoPuerto = String(puerto)
    makeAutoObservable(this, { puertos: false }, { autoBind: true })
  }

  get config(): ConfigEtiquetas {
    return configEtiquetas()
  }

  /** The usual barcode has room beside the QR. */
  get cabenBarras(): boolean {
    return llevaBarras(ETIQUETA_PRUEBA, { ...this.config, incluirCodigoBarras: true })
  }

  cambiar(cambios: Partial<ConfigEtiquetas>) {
    return cambiarConfigEtiquetas(cambios)
  }

  escribir(campo: 'textoIp' | 'textoPuerto', texto: string) {
    this[campo] = texto
    this.errorIp = undefined
  }

  /** Stores the address when it can be one. */
  async confirmarRed(): Promise<boolean> {
    if (!esHostValido(this.textoIp)) {
      this.errorIp = 'Escribe una IP válida, ej. 192.168.1.60'
      return false
    }
    const guardado = this.cambiar({ ip: this.textoIp.trim(), puerto: Number(this.textoPuerto) })
    // Now, not when it is on disk: the user may be typing the port by then.
    this.textoPuerto = String(this.config.puerto)
    await guardado
    return true
  }

  async probarConexion() {
    if (!(await this.confirmarRed())) return
    const { ip, puerto } = this.config
    try {
      const conexion = await plataforma().tcp.conectar(ip, puerto, MS_PRUEBA)
      await conexion.cerrar()
      mostrarAviso(TITULO, `Conexión correcta con ${ip}:${puerto}`)
    } catch (error) {
      this.fallo(TITULO, `No responde ${ip}:${puerto}. Revisa que esté encendida y en la misma red.`, error)
    }
  }

  async usar({ id, nombre }: PuertoHallado) {
    await this.cambiar({ tipo: 'BLUETOOTH', direccionBluetooth: id, nombreBluetooth: nombre })
    mostrarAviso(TITULO, `Guardada: ${nombre}`)
  }

  async imprimirPrueba() {
    if (this.config.tipo === 'RED' && !(await this.confirmarRed())) return
    try {
      await imprimirEtiquetas([ETIQUETA_PRUEBA], 'la etiqueta de prueba')
    } catch (error) {
      const motivo = mensajeDeError(error, 'la impresora no respondió')
      this.fallo('Prueba de etiqueta', `No se pudo imprimir: ${motivo}`, error)
    }
  }

  private fallo(titulo: string, mensaje: string, traza: unknown) {
    buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Impresoras', mensaje, traza })
    mostrarAviso(titulo, mensaje, { segundos: 8 })
  }
}
