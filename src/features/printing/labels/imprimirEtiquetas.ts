import { when } from 'mobx'
import { dibujarEnHilo } from '#business/paper/enHilo'
import { buscar } from '#registry'
import { avisarHecho, mostrarAviso } from '#ui/dialogs/avisos'
import { contar } from '#ui/lists/NombreRegistros'
import { colaImpresion, type TrabajoImpresion } from '../ColaImpresion'
import { enlaceEtiquetas } from '../EnlaceImpresora'
import { esHostValido } from '../impresora'
import { imprimirPdfSistema } from '../puertas'
import { type ConfigEtiquetas, configEtiquetas } from './ConfigEtiquetas'
import { contarEtiquetas, type EtiquetaParaImprimir } from './EtiquetaParaImprimir'
import { ETIQUETAS, imprimirPorPartes } from './imprimirPorPartes'
import { partirEnDocumentos } from './partirEnDocumentos'
import { documentoPdfEtiquetas, llevaBarrasPdf } from './pdfEtiquetas'
import type { PedidoEtiquetas } from './pdfEtiquetasEnHilo'
import { cabePrecioTspl, llevaBarrasTspl, programasEtiquetas } from './programaTspl'
import { sinEstorbarVenta } from './sinEstorbarVenta'

/** Fewer are drawn before another thread has begun. */
const MUCHAS = 20

/** Labels can be printed as this device is set up. */
export function impresoraEtiquetasLista({ tipo, ip, direccionBluetooth }: ConfigEtiquetas): boolean {
  if (tipo === 'RED') return esHostValido(ip)
  return tipo === 'SISTEMA' || direccionBluetooth.trim() !== ''
}

/** Where labels go, in words. */
export function describirDestinoEtiquetas(config: ConfigEtiquetas): string {
  const { tipo, ip, puerto, nombreBluetooth, direccionBluetooth, anchoMm, altoMm } = config
  if (tipo === 'RED') return `Etiquetas red ${ip}:${puerto}`
  if (tipo === 'BLUETOOTH') return `Etiquetas Bluetooth ${nombreBluetooth.trim() || direccionBluetooth}`
  const impresora = buscar('PreferenciasApp').impresoraSistemaEtiquetaNombre || 'Diálogo del sistema'
  return `${impresora} (PDF ${Math.round(anchoMm)}x${Math.round(altoMm)} mm)`
}

/** Whether the label of an article has its barcode; some are too long for their label. */
export const llevaBarras = (etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): boolean =>
  (config.tipo === 'SISTEMA' ? llevaBarrasPdf : llevaBarrasTspl)(etiqueta, config)

export async function pdfDeEtiquetas(
  etiquetas: readonly EtiquetaParaImprimir[],
  config: ConfigEtiquetas,
): Promise<Uint8Array> {
  if (contarEtiquetas(etiquetas) < MUCHAS) return documentoPdfEtiquetas(etiquetas, config)
  const hilo = new Worker(new URL('./pdfEtiquetasEnHilo.ts', import.meta.url), { type: 'module' })
  const pedido: PedidoEtiquetas = { etiquetas, config }
  return (await dibujarEnHilo(hilo, pedido))!
}

/** Whoever sees nothing happen prints them twice. A job that failed is told by the queue. */
async function avisarSalida(trabajo: TrabajoImpresion, cuantas: number) {
  await when(() => !trabajo.activo)
  if (trabajo.estado === 'terminado') avisarHecho(`Impresas ${contar(cuantas, ETIQUETAS)}`, 'Etiquetas')
  if (trabajo.estado === 'cancelado') mostrarAviso('Etiquetas', 'Impresión cancelada')
}

/** Nothing where labels are pages for the system. */
function destinoEtiquetas() {
  const config = configEtiquetas()
  const enlace = enlaceEtiquetas(config, buscar('PreferenciasApp'))
  return enlace && { enlace, destino: describirDestinoEtiquetas(config) }
}

/** Prints labels as this device is set up; true once all are on their way. Fails in words when there is no printer for them. */
export async function imprimirEtiquetas(
  etiquetas: readonly EtiquetaParaImprimir[],
  titulo: string,
): Promise<boolean> {
  const p = buscar('PreferenciasApp')
  const config = configEtiquetas(p)
  const pedidas = etiquetas.filter(({ copias }) => copias >= 1)
  if (!pedidas.length) throw new Error('No hay etiquetas para imprimir.')
  const destino = destinoEtiquetas()
  const total = contarEtiquetas(pedidas)
  const sinPrecio = destino ? pedidas.filter(una => !cabePrecioTspl(una, config)) : []
  if (sinPrecio.length)
    mostrarAviso(
      'Etiquetas',
      `El precio de «${sinPrecio[0]!.nombre}»${sinPrecio.length > 1 ? ` y ${sinPrecio.length - 1} más` : ''} no cabe: sale sin él. Usa una etiqueta más ancha.`,
    )
  if (!destino) {
    const impresora = p.impresoraSistemaEtiquetaNombre
    return imprimirPorPartes(partirEnDocumentos(pedidas), {
      total,
      sinPreguntar: impresora !== '',
      hacer: async (parte, numero) => {
        const pdf = await pdfDeEtiquetas(parte, config)
        if (!impresora) await sinEstorbarVenta()
        return imprimirPdfSistema(pdf, numero ? `${titulo}, parte ${numero}` : titulo, impresora)
      },
    })
  }
  const trabajo = colaImpresion().encolar({
    titulo,
    ...destino,
    destinoActual: destinoEtiquetas,
    porArticulo: true,
    bloques: programasEtiquetas(pedidas, config),
    // A label printer that is told to feed a ticket would print the command.
    alCancelar: new Uint8Array(),
  })
  void avisarSalida(trabajo, total)
  return true
}
