import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { textoVisibleLinea } from '#business/document/textosDocumento'
import { precioPagado } from '#business/document/totales'
import { precioSinIva } from '#business/price/precioConIva'
import { buscarLocalId } from '#data/database/ids'
import { buscar } from '#registry'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'

/** All that a document knows of what it has sold. */
const segunDocumento = (linea: LineaDocumento, pagado: number): Articulo => {
  const { idArticulo, skuProveedor, cantidad, imagenUrl, tasaIva } = linea
  return leerArticuloJson({
    idArticulo,
    nombre: linea.nombreArticuloCatalogo || textoVisibleLinea(linea),
    sku: codigoDeLinea(linea),
    skuProveedor,
    precioVenta: precioSinIva(pagado),
    stock: cantidad,
    imagenUrl,
    tasaIva: tasaIva === undefined ? undefined : String(tasaIva),
  })
}

/** The product of a sold line; of one that is out of the catalogue by now, what the document knows. `pagado`: for a piece. */
export function articuloVendido(linea: LineaDocumento, pagado = precioPagado(linea)): Articulo | undefined {
  const { idArticulo } = linea
  if (!idArticulo) return undefined
  const lista = buscar('ListaArticulos')
  return (
    lista.porNumero(idArticulo) ??
    // Sold under a record that is part of another one by now.
    lista.porUuid(obtenerUniones().quedaDe(buscarLocalId('articulo', idArticulo) ?? '')) ??
    segunDocumento(linea, pagado)
  )
}

/** What can be done with what a line has sold, for which the customer paid so much apiece. */
export function accionesDeLinea(linea: LineaDocumento, pagado: number): AccionEncabezado[] {
  const articulo = articuloVendido(linea, pagado)
  // A deposit is nothing to offer to others.
  if (!articulo && linea.cascoDe) return []
  return [
    ...(articulo
      ? [
          {
            icono: 'visibility_outlined',
            etiqueta: 'Ver detalle del artículo',
            alPresionar: () => void abrirDetalleArticulo(articulo),
          },
        ]
      : []),
    {
      icono: 'share_outlined',
      etiqueta: 'Compartir artículo',
      // A kit, and what was typed by hand, have no page of their own.
      alPresionar: async () =>
        (await import('./compartirArticulo')).compartirArticulo(articulo ?? segunDocumento(linea, pagado), {
          pagado,
        }),
    },
  ]
}
