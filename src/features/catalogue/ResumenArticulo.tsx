import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { detalleVariante } from '#business/article/VarianteProducto'
import { seVeCosto, seVenNotas, seVeProveedor } from '#business/article/visibilidad'
import { costoConIva, precioConIva } from '#business/price/precioConIva'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { textoExistencias } from './etiquetasArticulo'
import { obtenerListaVariantes } from './ListaVariantes'
import { EnlaceWebArticulo } from './links/EnlaceWebArticulo'
import { useOtrasSucursales } from './OtrasSucursales'

/** What people ask for at the counter; a tap copies it. */
export const ResumenArticulo = observer(({ articulo }: { articulo: Articulo }) => {
  const { skuProveedor, claveProveedor, codigoBarras, ubicacion, nombreDepartamento = '' } = articulo
  const { precioMayoreo = 0, cantidadMinMayoreo = 0, notasInternas = '' } = articulo
  const otras = useOtrasSucursales(articulo)
  const proveedor = seVeProveedor()
  const costo = formatearDinero(costoConIva(articulo))
  const mayoreo = formatearDinero(precioConIva(precioMayoreo))
  const tallas = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
  return (
    <>
      {tallas.length > 0 && (
        <FilaCopiable
          etiqueta="Tallas y colores"
          valor={tallas
            .map(({ talla, color, stock }) => `${detalleVariante(talla, color)}: ${formatearCantidad(stock)}`)
            .join(', ')}
          icono="palette_outlined"
        />
      )}
      {articulo.sku.trim() && <FilaCopiable etiqueta="SKU" valor={articulo.sku} icono="tag" />}
      {codigoBarras.trim() && (
        <FilaCopiable etiqueta="Código de barras" valor={codigoBarras} icono="barcode_reader" />
      )}
      {proveedor && skuProveedor.trim() && (
        <FilaCopiable etiqueta="SKU proveedor" valor={skuProveedor} icono="local_shipping_outlined" />
      )}
      {proveedor && claveProveedor.trim() && (
        <FilaCopiable etiqueta="Clave proveedor" valor={claveProveedor} icono="key" />
      )}
      {ubicacion.trim() && <FilaCopiable etiqueta="Ubicación" valor={ubicacion} icono="place_outlined" />}
      {otras.length > 0 && (
        <FilaCopiable
          etiqueta="Otras sucursales"
          valor={textoExistencias(otras)}
          icono="storefront_outlined"
        />
      )}
      <FilaCopiable
        etiqueta="Departamento"
        valor={nombreDepartamento.trim() || 'Sin departamento'}
        icono="business_outlined"
      />
      {seVeCosto() && articulo.precioCompra > 0 && (
        <FilaCopiable etiqueta="Costo c/IVA" valor={costo} icono="shopping_bag_outlined" />
      )}
      {precioMayoreo > 0 && cantidadMinMayoreo > 0 && (
        <FilaCopiable
          etiqueta={`Mayoreo c/IVA desde ${formatearCantidad(cantidadMinMayoreo)}`}
          valor={mayoreo}
          icono="local_offer_outlined"
        />
      )}
      {seVenNotas() && notasInternas.trim() && (
        <FilaCopiable etiqueta="Notas internas" valor={notasInternas.trim()} icono="sticky_note_2_outlined" />
      )}
      <EnlaceWebArticulo articulo={articulo} />
    </>
  )
})
