/*
 * Shows one product with its photos, price, stock and identification, and offers what may be done
 * with it. The product is looked up in the catalogue by the route; if it is no longer there, the
 * copy that came with the route's arguments is shown instead. The two are kept apart all through
 * the page: `articulo` is what is displayed, `vigente` is the catalogue's own record, and whatever
 * changes, sells, orders or labels the product asks for the latter. A scan on this page replaces
 * it with the next product.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { medidaDePrecio } from '#business/article/claveDeMedida'
import { imagenesArticulo } from '#business/article/imagenesArticulo'
import { ASPECTO_STOCK, nivelStock } from '#business/article/nivelStock'
import { hayMostrador } from '#business/drawer/puedeCobrar'
import { existenciaDe } from '#business/goods/apartadas'
import { precioHoy } from '#business/price/precioHoy'
import { TarjetaFichaRefaccion } from '#features/autoparts/puertas'
import { ClavesSatArticulo } from '#features/invoicing/puertas'
import { abrirEtiquetas, etiquetasDeArticulo, seOfrecenEtiquetas } from '#features/printing/labels/puertas'
import { agregarArticuloAPedido, seHacenPedidos } from '#features/suppliers/orders/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { seLeOfrece } from '#nav/routes/lugares'
import { abrirRuta, reemplazarRuta, regresar } from '#nav/routes/navegador'
import { useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import { abrirRegistro } from '#ui/pages/abrirRegistro'
import { type AccionEncabezado, AYUDA } from '#ui/pages/accionesEncabezado'
import { CuerpoPagina } from '#ui/pages/CuerpoPagina'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { PaginaSinRegistro } from '#ui/pages/PaginaSinRegistro'
import { TarjetaSeccion } from '#ui/pages/TarjetaSeccion'
import { useRegistro } from '#ui/pages/useRegistro'
import { usePantallaAncha, usePantallaAngosta } from '#ui/pantalla'
import { FichaCopiable } from '#ui/text/FichaCopiable'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { TextoCopiable } from '#ui/text/TextoCopiable'
import { TextoHtml } from '#ui/text/TextoHtml'
import { CopiarDescripcion } from '../CopiarDescripcion'
import { agregarConAviso } from '../cart/agregarConAviso'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { GaleriaArticulo } from '../GaleriaArticulo'
import { obtenerListaArticulos } from '../list/ControladorListaArticulos'
import { eliminarArticulos, puedeEliminarArticulos } from '../list/eliminarArticulos'
import { FichasEtiquetas } from '../list/FichasEtiquetas'
import { escanearArticulo } from '../picker/escanearArticulo'
import { abrirIngresoRapido } from '../quick/abrirIngresoRapido'
import { ResumenArticulo } from '../ResumenArticulo'
import { TarjetaCompatibles } from '../relations/PanelCompatibles'
import { compartirArticulo } from '../share/compartirArticulo'
import { abrirDetalleArticulo, rutaDetalle } from './abrirDetalleArticulo'

/**
 * One column by default, two with the class `ancha`. Among the action buttons, a last one at an
 * odd place would stand alone in its row, so it takes the full width: of three buttons the third
 * spans both columns, of four none does.
 */
const Marco = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr)',
  gap: 12,
  padding: 10,
  alignContent: 'start',
  '&.ancha': { gridTemplateColumns: '5fr 6fr', gap: 24, padding: 0, alignItems: 'start' },
  // The long name of a tag would make the page wider than a phone.
  '& .columna': { display: 'grid', gridTemplateColumns: 'minmax(0, 1fr)', gap: 12 },
  '& .fichas': { display: 'flex', flexWrap: 'wrap', gap: 8 },
  '& .acciones': { display: 'grid', gridTemplateColumns: '3fr 2fr', gap: 8 },
  '& .acciones > :nth-of-type(odd):last-of-type': { gridColumn: '1 / -1' },
  '& .descripcion': { padding: 14 },
})

/**
 * The page is left only if the deletion went through; when `eliminarArticulos` gives a falsy
 * answer the product stays on screen. The alternative route is the product list.
 */
async function eliminar(articulo: Articulo) {
  if (await eliminarArticulos([articulo])) regresar(true, { rutaAlterna: '/listar-articulos' })
}

/** Where the touched tag tells: the product may have been opened from a ticket, or from the search. */
const verLista = () => abrirRuta('/listar-articulos', { enPestana: true })

/**
 * Shared by the waiting page and the finished one, so that the heading stays the same when the
 * product arrives.
 */
const TITULO = { titulo: 'Detalle de artículo', icono: 'inventory_2_outlined' }

/** What can be done with it; `vigente`: as it is in the catalogue now. On a phone the page itself offers to share it. */
function accionesDeArticulo(angosta: boolean, articulo?: Articulo, vigente?: Articulo): AccionEncabezado[] {
  // The order of the pushes is the order in the heading. Each entry has its own condition, so any
  // of them may be missing without moving the rest out of order.
  const acciones: AccionEncabezado[] = []
  if (vigente && puedeEditarArticulos())
    acciones.push({
      icono: 'edit_outlined',
      etiqueta: 'Editar',
      estilo: 'destacado',
      // Takes `vigente`, not `articulo`: editing the copy that came from an old document would
      // start from outdated data.
      alPresionar: () => void abrirFormularioArticulo({ articulo: vigente }),
    })
  // Sharing needs no catalogue record, so it is offered for a product that is gone as well. It is
  // left out just where `Acciones` has its own button, on a narrow screen with a current product.
  // A product that is gone has no `Acciones`, so on a phone this is its one way to be shared.
  if (articulo && !(angosta && vigente))
    acciones.push({
      icono: 'share_outlined',
      etiqueta: 'Compartir',
      alPresionar: () => compartirArticulo(articulo),
    })
  if (vigente && seOfrecenEtiquetas())
    acciones.push({
      icono: 'qr_code_2',
      etiqueta: 'Imprimir etiqueta',
      alPresionar: () => abrirEtiquetas(etiquetasDeArticulo(vigente)),
    })
  // Deleting has a permission of its own, apart from editing: a user may have either one without
  // the other.
  if (vigente && puedeEliminarArticulos())
    acciones.push({ icono: 'delete_outline', etiqueta: 'Eliminar', alPresionar: () => eliminar(vigente) })
  // A service has no stock, so there is nothing to order from a supplier, and for the same reason
  // no kardex below.
  if (vigente && !vigente.esServicio && seHacenPedidos())
    acciones.push({
      icono: 'local_shipping_outlined',
      etiqueta: 'Agregar a pedido',
      alPresionar: () => agregarArticuloAPedido(vigente),
    })
  // Asks whether this user is offered the page at all, so that the button does not lead to a place
  // that is closed to them.
  if (vigente && !vigente.esServicio && seLeOfrece('/almacen/kardex'))
    acciones.push({
      icono: 'swap_vert',
      etiqueta: 'Kardex',
      alPresionar: () => abrirRegistro('/almacen/kardex', vigente),
    })
  // Pushed without a condition: with no product at all, help is the one entry left.
  acciones.push(AYUDA)
  return acciones
}

/** One product with everything that is asked of it at the counter. */
export default observer(function PantallaDetalleArticulo() {
  const ancha = usePantallaAncha()
  const angosta = usePantallaAngosta()
  const registro = useRegistro(buscar('ListaArticulos'))
  // `useRegistro` may also answer with a word such as 'cargando' or 'ilegible'. Narrowing to an
  // object here keeps those words out of everything that expects a product.
  const vigente = typeof registro === 'object' ? registro : undefined
  // Of a sold one that is out of the catalogue by now, what the document knows of it.
  const { articulo: deAntes } = (useRuta().argumentos ?? {}) as { articulo?: Articulo }
  // The catalogue comes first, so that a price or stock changed since the page was opened shows
  // the present value; the route's copy is only a fallback. With neither, the card 'Artículo no
  // disponible' is shown.
  const articulo = vigente ?? deAntes
  // Decides the place of `Venta`: with photos the gallery takes the first column and `Venta` goes
  // to the second, without them `Venta` takes the gallery's place. The two conditions below
  // exclude each other, so it is drawn once.
  const conFotos = articulo && imagenesArticulo(articulo).length > 0
  // One price after the other is looked up, or one box after the other received.
  const siguiente = (codigo: string) =>
    escanearArticulo('Ver artículo', codigo, otro => reemplazarRuta('/detalle-articulo', rutaDetalle(otro)), {
      conServicios: true,
    })
  // Gives a list of one shortcut or of none, to be spread into the others. Without a current
  // product or the permission to edit, the key is not registered at all, instead of being
  // registered and doing nothing.
  const conVigente = (tecla: string, etiqueta: string, hacer: (de: Articulo) => unknown) =>
    vigente && puedeEditarArticulos()
      ? [{ tecla, ctrl: true, etiqueta, alEscribir: true, accion: () => hacer(vigente) }]
      : []
  useAtajos(
    10,
    [
      ...conVigente('e', 'Editar', de => abrirFormularioArticulo({ articulo: de })),
      ...(vigente?.esServicio ? [] : conVigente('i', 'Ingreso rápido', abrirIngresoRapido)),
    ],
    { titulo: 'Detalle de artículo', alEscanear: siguiente },
  )
  // Has to stay below the hooks: React needs the same hooks in the same order on every render, and
  // this return ends some of them early. It also goes before the fallback: while the catalogue is
  // loading, the route's copy is not shown, which would wrongly be marked as no longer in the
  // catalogue.
  if (registro === 'cargando' || registro === 'ilegible')
    return <PaginaSinRegistro {...TITULO} estado={registro} />
  return (
    <>
      <EncabezadoPagina {...TITULO} acciones={accionesDeArticulo(angosta, articulo, vigente)} enLinea={1} />
      <CuerpoPagina anchoMaximo={1320}>
        {articulo ? (
          <Marco className={ancha ? 'ancha' : undefined}>
            <div className="columna">
              {conFotos ? (
                <GaleriaArticulo key={articulo.idUuid} articulo={articulo} alto={ancha ? 420 : 230} />
              ) : (
                <Venta articulo={articulo} vigente={vigente !== undefined} />
              )}
              {ancha && <Explicacion articulo={articulo} />}
            </div>
            <div className="columna">
              {conFotos && <Venta articulo={articulo} vigente={vigente !== undefined} />}
              <TarjetaSeccion icono="badge_outlined" titulo="Identificación">
                <ResumenArticulo articulo={articulo} />
                <ClavesSatArticulo articulo={articulo} />
              </TarjetaSeccion>
              {!ancha && <Explicacion articulo={articulo} />}
            </div>
          </Marco>
        ) : (
          <TarjetaEstadoVacio
            icono="inventory_2_outlined"
            titulo="Artículo no disponible"
            mensaje="Ya no está en el catálogo de este equipo."
            textoBoton="Ver artículos"
            alPulsar={() => regresar(undefined, { rutaAlterna: '/listar-articulos' })}
          />
        )}
      </CuerpoPagina>
    </>
  )
})

/** What it costs, how much there is, and what to do with it now. */
const Venta = observer(({ articulo, vigente }: { articulo: Articulo; vigente: boolean }) => {
  // For a service these words stand in place of the number, and the card below goes without the
  // stock text and colour. The card is drawn only for a current product, since the stock in an old
  // copy says nothing about now.
  const existencia = articulo.esServicio ? 'Sin inventario' : formatearCantidad(articulo.stock)
  // `pagado` is the price shown and `oferta` goes into its label. The label leaves out the parts
  // that are missing: with the measure 'kg' and no offer it reads 'Precio venta c/IVA · por kg'.
  const { pagado, oferta } = precioHoy(articulo)
  const medida = medidaDePrecio(articulo)
  return (
    <div className="columna">
      {!vigente && <CajaAviso>Ya no está en el catálogo.</CajaAviso>}
      <TextoCopiable
        etiqueta="Nombre"
        valor={articulo.nombre}
        estilo={{ fontSize: 21, fontWeight: 800, lineHeight: 1.22, letterSpacing: -0.25, textAlign: 'left' }}
      />
      <div className="fichas">
        <FichaCopiable
          etiqueta={['Precio venta c/IVA', medida && `por ${medida}`, oferta].filter(Boolean).join(' · ')}
          valor={formatearDinero(pagado)}
          icono="sell_outlined"
          destacada
        />
        {vigente && (
          <FichaCopiable
            etiqueta="Stock"
            valor={existencia}
            texto={articulo.esServicio ? undefined : existenciaDe(articulo)}
            icono="inventory_2_outlined"
            color={articulo.esServicio ? undefined : ASPECTO_STOCK[nivelStock(articulo)].color}
          />
        )}
      </div>
      {vigente && <Acciones articulo={articulo} />}
      <FichasEtiquetas articulo={articulo} lista={obtenerListaArticulos()} alTocar={verLista} />
    </div>
  )
})

/**
 * Drawn by `Venta` for current products only, so the buttons need not check that again. Without a
 * counter the first one speaks of the cart and the quotation is missing.
 */
const Acciones = observer(({ articulo }: { articulo: Articulo }) => {
  // Besides shortening a label, this brings in the share button that the heading leaves out on
  // narrow screens. The two conditions belong together: change one alone and sharing appears twice
  // or not at all.
  const angosta = usePantallaAngosta()
  return (
    <div className="acciones">
      <Boton
        variante="relleno"
        icono="add_shopping_cart"
        etiqueta={hayMostrador() ? 'Agregar a venta' : 'Agregar al carrito'}
        alPresionar={() => agregarConAviso(articulo)}
      />
      {hayMostrador() && (
        <Boton
          icono="receipt_long_outlined"
          etiqueta="Cotización"
          alPresionar={() => agregarConAviso(articulo, 'cotizacion')}
        />
      )}
      {puedeEditarArticulos() && !articulo.esServicio && (
        <Boton
          icono="inventory_outlined"
          etiqueta={angosta ? 'Ingreso rápido' : 'Ingreso rápido de stock'}
          alPresionar={() => abrirIngresoRapido(articulo)}
        />
      )}
      {angosta && (
        <Boton icono="share_outlined" etiqueta="Compartir" alPresionar={() => compartirArticulo(articulo)} />
      )}
    </div>
  )
})

/** What it is for, and what goes with it. */
const Explicacion = observer(({ articulo }: { articulo: Articulo }) => (
  <>
    <TarjetaFichaRefaccion articulo={articulo} angosta={usePantallaAngosta()} />
    <TarjetaCompatibles articulo={articulo} alAgregar={agregarConAviso} alAbrir={abrirDetalleArticulo} />
    {articulo.descripcion?.trim() && (
      <TarjetaSeccion
        icono="description_outlined"
        titulo="Descripción"
        accesorio={<CopiarDescripcion articulo={articulo} />}
        cuerpo={
          <div className="descripcion">
            <TextoHtml texto={articulo.descripcion} />
          </div>
        }
      />
    )}
  </>
))
