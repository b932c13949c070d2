import type { Articulo } from '#business/article/Articulo'
import { medidaDeClave } from '#business/article/claveDeMedida'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { lineasComoSeLeen } from '#business/document/comoSeLee'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { nombresDePapel } from '#business/paper/base'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { imprimirRemisionTaller, type RemisionTaller } from '#features/documents/puertas'
import { entradasDeLineas } from '#features/suppliers/entradasPedido'
import { guardarTxtPedido } from '#features/suppliers/guardarTxtPedido'
import { mostrarAviso } from '#ui/dialogs/avisos'
import type { PestanaVenta } from './PestanaVenta'

/** As people call it: to them the "H87" of an invoice says nothing. Empty: pieces. */
const medidaDe = (claveUnidad?: string, articulo?: Articulo): string => {
  const medida = medidaDeClave(claveUnidad) ?? articulo?.unidadMedida ?? ''
  return medida === 'PIEZA' ? '' : medida
}

/** Parts as a workshop reads them: all but what they cost. Ask once the part sheets have been read. */
export const piezasSinPrecio = (lineas: readonly LineaDocumento[]): RemisionTaller['piezas'] =>
  lineasComoSeLeen(lineas).map(linea => {
    const { cantidad, claveUnidad, idArticulo } = linea
    const articulo = articuloDeLinea({ idArticulo })
    const ficha = articulo && obtenerRefacciones().fichaDe(articulo)
    return {
      cantidad,
      unidad: medidaDe(claveUnidad, articulo),
      numeroParte: ficha?.numero_parte || codigoDeLinea(linea),
      marca: ficha?.marca_pieza ?? '',
      descripcion: nombreLineaConDetalle(linea),
    }
  })

/** What a workshop gets with the parts: everything but their prices. Nothing is saved by it. */
export async function entregarRemision({ lineas, documento, comprador, pie, vehiculo }: PestanaVenta) {
  if (lineas.length === 0) return mostrarAviso('Remisión', 'Agrega artículos antes de generar PDF.')
  await Promise.all([obtenerRefacciones().fichas.carga, nombresDePapel()])
  await imprimirRemisionTaller({
    de: comprador,
    folio: documento?.folio.trim() || `REM-${Date.now() % 10_000}`,
    taller: comprador.nombre.trim() || 'PUBLICO GENERAL',
    // What the cashier noted for the shop is on no paper.
    observaciones: pie.notas.trim(),
    unidad: vehiculo.etiquetaVehiculo,
    placa: vehiculo.placa,
    vin: vehiculo.vin,
    piezas: piezasSinPrecio(lineas),
  })
}

/** The open document as an order for whoever supplies these articles. */
export async function guardarPedido({ lineas }: PestanaVenta) {
  if (lineas.length === 0) return mostrarAviso('Proveedor', 'Agrega al menos un artículo')
  await guardarTxtPedido(() => entradasDeLineas(lineas))
}
