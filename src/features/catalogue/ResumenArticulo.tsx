/*
 * Draws the details of one product as a column of copiable rows, leaving out those that have
 * nothing to say or that this user may not see. Sizes come from `ListaVariantes` and stock
 * elsewhere from `useOtrasSucursales`; the rest is read from the product itself. Being an
 * observer, it draws again when the observable data it reads changes. Texts and amounts are
 * prepared first, and the conditions in the markup then decide which of them appear.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { seVeCosto, seVenNotas, seVeProveedor } from '#business/article/visibilidad'
import { existenciaDeTalla } from '#business/goods/apartadas'
import { costoConIva, precioConIva } from '#business/price/precioConIva'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { FilaCopiable } from '#ui/text/FilaCopiable'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { TextoCopiable } from '#ui/text/TextoCopiable'
import { textoExistencias } from './etiquetasArticulo'
import { obtenerListaVariantes } from './ListaVariantes'
import { EnlaceWebArticulo } from './links/EnlaceWebArticulo'
import { useOtrasSucursales } from './OtrasSucursales'
import { TextoResaltado } from './search/TextoResaltado'

/** Instructions for the staff may be long, and are there to be read whole. */
const Notas = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 2,
  padding: '6px 0',
  fontSize: 14,
  lineHeight: 1.35,
  textAlign: 'left',
  '& strong': { display: 'flex', alignItems: 'center', gap: 8, fontSize: 13 },
  '& .icono': { color: palette.primary.main },
}))

interface PropsResumen {
  articulo: Articulo
  /** What was searched for: it stands out in the codes. */
  busqueda?: string
}

/** What people ask for at the counter; a tap copies it. */
export const ResumenArticulo = observer(({ articulo, busqueda = '' }: PropsResumen) => {
  const { skuProveedor, claveProveedor, codigoBarras, ubicacion, nombreDepartamento = '' } = articulo
  // Fields that may be undefined get a default here, so that `trim()` and the comparisons below
  // need no further checks.
  const { precioMayoreo = 0, cantidadMinMayoreo = 0, notasInternas = '' } = articulo
  // A hook, so it must run on each render, before any condition. For a service or a business with
  // a single branch it gives an empty list, and the row is left out.
  const otras = useOtrasSucursales(articulo)
  const proveedor = seVeProveedor()
  // Worked out even where it stays hidden: `seVeCosto()` and a cost above 0 are checked only at
  // the row.
  const costo = formatearDinero(costoConIva(articulo))
  const mayoreo = formatearDinero(precioConIva(precioMayoreo))
  // Empty while the module is off, and for a service, even if sizes from its time as goods are
  // still stored.
  const tallas = moduloEnUso('variantes') ? obtenerListaVariantes().deArticulo(articulo.idUuid) : []
  // A blank value gives '', which React draws as nothing. Otherwise the value is copied just as
  // stored, while the text shown marks what was searched for.
  const codigo = (etiqueta: string, valor: string, icono: string) =>
    valor.trim() && (
      <FilaCopiable
        etiqueta={etiqueta}
        valor={valor}
        texto={<TextoResaltado texto={valor} busqueda={busqueda} />}
        icono={icono}
      />
    )
  // One text for each size, with `hay` choosing what follows the colon. The row uses it twice:
  // what is copied has the plain `stock`, joined by commas, while what is shown takes its wording
  // from `existenciaDeTalla`, joined by semicolons.
  const porTalla = (hay: (talla: VarianteProducto) => string) =>
    tallas.map(talla => `${detalleVariante(talla.talla, talla.color)}: ${hay(talla)}`)
  // Numbers are compared with 0 before `&&`, since React would print a bare 0. Wholesale needs
  // both its price and its minimum: a price of 50 with a minimum of 0 shows no row. The department
  // has no condition, and says 'Sin departamento' when blank.
  return (
    <>
      {tallas.length > 0 && (
        <FilaCopiable
          etiqueta="Tallas y colores"
          valor={porTalla(({ stock }) => formatearCantidad(stock)).join(', ')}
          texto={porTalla(existenciaDeTalla).join('; ')}
          icono="palette_outlined"
          lineas={12}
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
          lineas={6}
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
        <Notas>
          <strong>
            <Icono nombre="sticky_note_2_outlined" tamano={16} /> Notas internas
          </strong>
          <TextoCopiable
            etiqueta="Notas internas"
            valor={notasInternas.trim()}
            estilo={{ whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' }}
          />
        </Notas>
      )}
      <EnlaceWebArticulo articulo={articulo} />
    </>
  )
})
