import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { imprimirRemisionTaller } from '#features/documents/puertas'
import { guardarTxtPedido } from '#features/suppliers/guardarTxtPedido'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { articuloDeLinea } from './lines/articuloDeLinea'
import type { PestanaVenta } from './PestanaVenta'

/** What a workshop gets with the parts: everything but their prices. Nothing is saved by it. */
export async function entregarRemision({ lineas, documento, comprador, nota, vehiculo }: PestanaVenta) {
  if (lineas.length === 0) return mostrarAviso('Remisión', 'Agrega artículos antes de generar PDF.')
  const refacciones = obtenerRefacciones()
  await refacciones.fichas.carga
  await imprimirRemisionTaller({
    folio: documento?.folio.trim() || `REM-${Date.now() % 10_000}`,
    taller: comprador.nombre.trim() || 'PUBLICO GENERAL',
    observaciones: nota.trim(),
    unidad: vehiculo.etiquetaVehiculo,
    placa: vehiculo.placa,
    vin: vehiculo.vin,
    piezas: lineas.map(({ cantidad, claveUnidad, idArticulo, sku, nombreArticulo }) => {
      const articulo = articuloDeLinea({ idArticulo })
      const ficha = articulo && refacciones.fichaDe(articulo)
      return {
        cantidad,
        unidad: claveUnidad ?? '',
        numeroParte: ficha ? ficha.numero_parte : sku,
        marca: ficha?.marca_pieza ?? '',
        descripcion: nombreArticulo,
      }
    }),
  })
}

/** The open document as an order for whoever supplies these articles. */
export async function guardarPedido({ lineas }: PestanaVenta) {
  if (lineas.length === 0) return mostrarAviso('Proveedor', 'Agrega al menos un artículo')
  await guardarTxtPedido(
    lineas.map(({ cantidad, sku, skuProveedor = '' }) => ({ cantidad, sku, skuProveedor })),
  )
}
