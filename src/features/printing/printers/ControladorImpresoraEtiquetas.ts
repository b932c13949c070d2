/*
 * Gives the settings page of the label printer its state and actions. It keeps no copy of the
 * settings: what it shows is read from the stored configuration, and changes go back through
 * cambiarConfigEtiquetas. Only the network address has a draft, in red, until it is valid.
 */
import { makeAutoObservable } from 'mobx'
import type { PuertoHallado } from '#platform/PuertoSerie'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { type ConfigEtiquetas, cambiarConfigEtiquetas, configEtiquetas } from '../labels/ConfigEtiquetas'
import { ETIQUETA_PRUEBA } from '../labels/EtiquetaParaImprimir'
import { llevaBarras } from '../labels/imprimirEtiquetas'
import { imprimirEtiquetas } from '../labels/puertas'
import { DireccionRed } from './DireccionRed'

const TITULO = 'Impresora de etiquetas'

/** Chooses and tries the label printer. Every change is stored at once. */
export class ControladorImpresoraEtiquetas {
  readonly red = new DireccionRed({
    titulo: TITULO,
    ejemplo: '192.168.1.60',
    leer: configEtiquetas,
    guardar: cambiarConfigEtiquetas,
  })

  constructor() {
    // autoBind lets the page hand over these methods as bare callbacks. red is left out because it
    // makes itself observable.
    makeAutoObservable(this, { red: false }, { autoBind: true })
  }

  get config(): ConfigEtiquetas {
    return configEtiquetas()
  }

  /** The usual barcode has room beside the QR. */
  get cabenBarras(): boolean {
    // Forced on, so that the answer is about room alone and not about whether barcodes are
    // switched on now.
    return llevaBarras(ETIQUETA_PRUEBA, { ...this.config, incluirCodigoBarras: true })
  }

  cambiar(cambios: Partial<ConfigEtiquetas>) {
    return cambiarConfigEtiquetas(cambios)
  }

  async usar({ id, nombre }: PuertoHallado) {
    await this.cambiar({ tipo: 'BLUETOOTH', direccionBluetooth: id, nombreBluetooth: nombre })
    mostrarAviso(TITULO, `Guardada: ${nombre}`)
  }

  async imprimirPrueba() {
    // What is typed may not be stored yet, and printing reads what is stored. With an invalid
    // address nothing is printed, and the error stays at the field.
    if (this.config.tipo === 'RED' && !(await this.red.confirmar())) return
    await imprimirEtiquetas([ETIQUETA_PRUEBA], 'la etiqueta de prueba')
  }
}
