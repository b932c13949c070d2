import { makeAutoObservable } from 'mobx'
import { pieDeFabrica } from '#data/settings/ajustes'
import { buscar } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmar } from '#ui/dialogs/dialogos'

declare module '#registry' {
  interface Servicios {
    ControladorPieCotizacion: ControladorPieCotizacion
  }
}

const avisar = (mensaje: string) => mostrarAviso('Configuración de ventas', mensaje)
const limpiar = (texto: string) => texto.trim().toUpperCase()

/** What new quotes say under their lines. */
export class ControladorPieCotizacion {
  factura = ''
  advertencia = ''
  lineasAzules: string[] = []

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
    this.leer()
  }

  private leer() {
    const { pieFactura, pieAdvertencia, pieLineasAzules } = buscar('PreferenciasApp')
    Object.assign(this, {
      factura: pieFactura,
      advertencia: pieAdvertencia,
      lineasAzules: [...pieLineasAzules],
    })
  }

  cambiar(campo: 'factura' | 'advertencia', texto: string) {
    this[campo] = texto
  }

  cambiarLinea(lugar: number, texto: string) {
    this.lineasAzules[lugar] = texto
  }

  agregarLinea() {
    this.lineasAzules.push('')
  }

  quitarLinea(lugar: number) {
    this.lineasAzules.splice(lugar, 1)
  }

  async guardar() {
    await this.escribir(this.factura, this.advertencia, this.lineasAzules)
    avisar('Pie de cotización guardado como predeterminado')
  }

  async restaurar() {
    const si = await confirmar(
      'Restaurar pie de fábrica',
      'Se reemplazarán los textos guardados por los valores de fábrica (línea factura, advertencia y 3 líneas azules clásicas).',
      { confirmar: 'Restaurar' },
    )
    if (!si) return
    const { advertencia, validez, anticipo, entrega } = pieDeFabrica
    await this.escribir('', advertencia, [validez, anticipo, entrega])
    avisar('Pie restaurado a los valores de fábrica')
  }

  private async escribir(factura: string, advertencia: string, azules: readonly string[]) {
    const lineas = azules.map(limpiar).filter(Boolean)
    const [validez = '', anticipo = '', entrega = ''] = lineas
    await buscar('PreferenciasApp').cambiar({
      pieFactura: limpiar(factura),
      pieAdvertencia: limpiar(advertencia),
      pieLineasAzules: lineas,
      pieValidez: validez,
      pieAnticipo: anticipo,
      pieEntrega: entrega,
    })
    this.leer()
  }
}
