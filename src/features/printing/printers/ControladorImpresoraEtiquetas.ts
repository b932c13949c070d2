import { makeAutoObservable } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { leerDinero } from '#ui/text/formato'
import { esHostValido } from '../impresora'
import {
  altoValido,
  anchoValido,
  type ConfigEtiquetas,
  cambiarConfigEtiquetas,
  configEtiquetas,
  formatearMm,
  PERSONALIZADO,
  TAMANOS,
} from '../labels/ConfigEtiquetas'
import { ETIQUETA_PRUEBA } from '../labels/EtiquetaParaImprimir'
import { imprimirEtiquetas, llevaBarras } from '../labels/imprimirEtiquetas'
import { PuertosHallados } from './PuertosHallados'

const TITULO = 'Impresora de etiquetas'
const MS_PRUEBA = 4000

/** Chooses and tries the label printer. Every change is stored at once. */
export class ControladorImpresoraEtiquetas {
  textoIp: string
  textoPuerto: string
  textoAncho: string
  textoAlto: string
  errorIp: string | undefined
  errorTamano: string | undefined
  readonly puertos = new PuertosHallados()

  constructor() {
    const { ip, puerto, anchoMm, altoMm } = configEtiquetas()
    this.textoIp = ip
    this.textoPuerto = String(puerto)
    this.textoAncho = formatearMm(anchoMm)
    this.textoAlto = formatearMm(altoMm)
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

  escribir(campo: 'textoIp' | 'textoPuerto' | 'textoAncho' | 'textoAlto', texto: string) {
    this[campo] = texto
    if (campo === 'textoIp') this.errorIp = undefined
    this.errorTamano = undefined
  }

  async elegirTamano(clave: string) {
    const tamano = TAMANOS.find(({ claveTamano }) => claveTamano === clave)
    const guardado = this.cambiar(tamano ?? { claveTamano: PERSONALIZADO })
    this.textoAncho = formatearMm(this.config.anchoMm)
    this.textoAlto = formatearMm(this.config.altoMm)
    await guardado
  }

  /** Stores the size when a label can have it. */
  async guardarTamanoPersonalizado(): Promise<boolean> {
    const [anchoMm, altoMm] = [leerDinero(this.textoAncho), leerDinero(this.textoAlto)]
    if (!anchoValido(anchoMm) || !altoValido(altoMm)) {
      this.errorTamano = 'Ancho entre 10 y 200 mm y alto entre 5 y 200 mm.'
      return false
    }
    await this.cambiar({ claveTamano: PERSONALIZADO, anchoMm, altoMm })
    return true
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
