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
import { TextoResaltado } from './search/TextoResaltado'

interface PropsResumen {
  articulo: Articulo
  /** What was searched for: it stands out in the codes. */
  busqueda?: string
}

/** What people ask for at the counter; a tap copies it. */
export const ResumenArticulo = observer(({ articulo, busqueda = '' }: PropsResumen) => {
  const { skuProveedor, claveProveedor, codigoBarras, ubicacion, nombreDepartamento = '' } = articulo
  const { precioMayoreo = 0, cantidadMinMayoreo = 0, notasInternas = '' } = articulo
  const otras = useOtrasSucursales(articulo)
  const proveedor = seVeProveedor()
  const costo = formatearDinero(costoConIva(articulo))
  const mayoreo = formatearDinero(precioConIva(precioMayoreo))
  const tallas = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
  const codigo = (etiqueta: string, valor: string, icono: string) =>
    valor.trim() && (
      <FilaCopiable
        etiqueta={etiqueta}
        valor={valor}
        texto={<TextoResaltado texto={valor} busqueda={busqueda} />}
        icono={icono}
      />
    )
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
      {codigo('SKU', articulo.sku, 'tag')}
      {codigo('Código de barras', codigoBarras, 'barcode_reader')}
      {proveedor && codigo('SKU proveedor', skuProveedor, 'local_shipping_outlined')}
      {proveedor && codigo('Clave proveedor', claveProveedor, 'key')}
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
