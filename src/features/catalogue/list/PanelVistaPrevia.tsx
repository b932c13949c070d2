/*
 * Draws the product that is chosen in the list controller: pictures, name, figures, compatible
 * products, tags and description in a body that scrolls, with a row of actions below it. The
 * choice is not passed in. It is read from the controller inside an observer, so choosing another
 * product redraws the panel without help from its parent. The body is keyed by the product's id
 * and built anew for each product, while the actions stand outside that key. What is done here
 * goes back to the same controller: a compatible product to choose, a product for the cart.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import type { Articulo } from '#business/article/Articulo'
import { medidaDePrecio } from '#business/article/claveDeMedida'
import { precioHoy } from '#business/price/precioHoy'
import { TarjetaFichaRefaccion } from '#features/autoparts/puertas'
import { agregarArticuloAPedido, seHacenPedidos } from '#features/suppliers/orders/puertas'
import { puedeEditarArticulos } from '#nav/access/permisos'
import { Boton } from '#ui/fields/Boton'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { SeccionPlegable } from '#ui/pages/SeccionPlegable'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { TextoCopiable } from '#ui/text/TextoCopiable'
import { TextoHtml } from '#ui/text/TextoHtml'
import { ChipStock } from '../ChipStock'
import { CopiarDescripcion } from '../CopiarDescripcion'
import { agregarConAviso } from '../cart/agregarConAviso'
import { abrirDetalleArticulo } from '../detail/abrirDetalleArticulo'
import { abrirFormularioArticulo } from '../editor/abrirFormularioArticulo'
import { GaleriaArticulo } from '../GaleriaArticulo'
import { abrirIngresoRapido } from '../quick/abrirIngresoRapido'
import { ResumenArticulo } from '../ResumenArticulo'
import { TarjetaCompatibles } from '../relations/PanelCompatibles'
import { TextoResaltado } from '../search/TextoResaltado'
import { compartirArticulo } from '../share/compartirArticulo'
import type { ControladorListaArticulos } from './ControladorListaArticulos'
import { FichasEtiquetas } from './FichasEtiquetas'

/**
 * With minHeight 0 the card may be lower than its content, so the excess falls to .cuerpo, which
 * scrolls, and .acciones stays in sight below it. In .cifras the right margin of the small text
 * takes up the free room and pushes the stock to the far end. The cast brings back the typing of
 * Card's component prop, which styled drops; without it component="aside" would not compile.
 */
const Marco = styled(Card)(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  minHeight: 0,
  '& > .cuerpo': {
    flex: '1 1 0',
    overflowY: 'auto',
    padding: 14,
    display: 'grid',
    // The long name of a tag would push price and stock out of it.
    gridTemplateColumns: 'minmax(0, 1fr)',
    gap: 10,
    alignContent: 'start',
    // Cards would make room for one another by cutting their ends off.
    gridAutoRows: 'max-content',
  },
  '& mark': { backgroundColor: 'transparent', color: palette.primary.main, fontWeight: 800 },
  '& .cifras': { display: 'flex', flexWrap: 'wrap', alignItems: 'baseline', gap: 6 },
  '& .cifras small': { fontSize: 13, color: palette.text.secondary, marginRight: 'auto' },
  '& .acciones': {
    display: 'flex',
    gap: 8,
    padding: 12,
    borderTop: `1px solid ${palette.divider}`,
    flexWrap: 'wrap',
    justifyContent: 'space-around',
    '& > :first-of-type': { flex: '1 0 100%' },
  },
  '& .vacio': { margin: 'auto', color: palette.text.secondary },
})) as typeof Card

interface PropsVistaPrevia {
  lista: ControladorListaArticulos
}

/** The chosen product beside the list. */
export const PanelVistaPrevia = observer(({ lista }: PropsVistaPrevia) => {
  const articulo = lista.elegido
  // With nothing chosen, the empty object leaves pagado at 0 and oferta undefined. Neither is
  // drawn then, as the figures stand in the branch that has a product.
  const { pagado = 0, oferta } = articulo ? precioHoy(articulo) : {}
  const medida = articulo && medidaDePrecio(articulo)
  // The small text beside the price joins what there is: for a measure of kg and no offer it reads
  // "por kg · c/IVA", without a measure just "c/IVA", since the gaps are filtered out before the
  // dots are set. Name and stock hand over plain text as valor, while texto carries the highlights
  // or the chip. A compatible product that the list shows at the moment becomes the chosen one;
  // one outside the current filter opens its detail instead.
  return (
    <Marco component="aside" className="vista-previa" aria-label="Vista previa">
      {articulo ? (
        <>
          <div className="cuerpo" key={articulo.idUuid}>
            <GaleriaArticulo articulo={articulo} alto={220} />
            <TextoCopiable
              etiqueta="Nombre"
              valor={articulo.nombre}
              texto={<TextoResaltado texto={articulo.nombre} busqueda={lista.consulta} />}
              estilo={{
                fontSize: 17,
                fontWeight: 700,
                lineHeight: 1.25,
                textAlign: 'left',
                overflowWrap: 'anywhere',
              }}
            />
            <div className="cifras">
              <TextoCopiable
                etiqueta="Precio c/IVA"
                valor={formatearDinero(pagado)}
                estilo={{ fontSize: 26, fontWeight: 700, letterSpacing: -0.5, lineHeight: 1.1 }}
              />
              <small>{[medida && `por ${medida}`, 'c/IVA', oferta].filter(Boolean).join(' · ')}</small>
              <TextoCopiable
                etiqueta="Stock"
                valor={articulo.esServicio ? 'Sin inventario' : formatearCantidad(articulo.stock)}
                texto={articulo.esServicio ? 'Sin inventario' : <ChipStock articulo={articulo} />}
              />
            </div>
            <div>
              <ResumenArticulo articulo={articulo} busqueda={lista.consulta} />
            </div>
            <TarjetaFichaRefaccion articulo={articulo} angosta sinRotulos />
            <TarjetaCompatibles
              siHay
              articulo={articulo}
              alAgregar={agregarConAviso}
              alAbrir={otro =>
                lista.lista.visibles.includes(otro) ? lista.elegir(otro) : abrirDetalleArticulo(otro)
              }
            />
            <FichasEtiquetas articulo={articulo} lista={lista} />
            <Descripcion articulo={articulo} />
          </div>
          <Acciones articulo={articulo} lista={lista} />
        </>
      ) : (
        <p className="vacio">Selecciona un artículo</p>
      )}
    </Marco>
  )
})

/** Closed at first: a supplier's own, long and full of pictures, would be drawn with each arrow key. */
function Descripcion({ articulo }: { articulo: Articulo }) {
  // Starts closed again for each product because the key on the panel's body mounts this anew.
  // Without that key a section once opened would stay open for the next product.
  const [abierta, setAbierta] = useState(false)
  // Has to come after useState, as hooks must run in the same order on each drawing. A description
  // of mere blanks counts as none, but empty markup such as "<p></p>" still gets its section.
  if (!articulo.descripcion?.trim()) return null
  return (
    <SeccionPlegable
      titulo="Descripción"
      icono="description_outlined"
      expandida={abierta}
      alAlternar={() => setAbierta(!abierta)}
    >
      <TextoHtml texto={articulo.descripcion} />
      <CopiarDescripcion articulo={articulo} />
    </SeccionPlegable>
  )
}

/**
 * The first button has a row to itself by the style of .acciones, so the cart must stay first. A
 * service has neither quick stock nor supplier order. Whoever may not edit keeps cart, share and
 * detail, and the supplier order where orders are made. Apart from the cart, each action passes
 * the product through lista.tomar at the moment of the press.
 */
const Acciones = observer(({ articulo, lista }: PropsVistaPrevia & { articulo: Articulo }) => (
  <div className="acciones cierre">
    <Boton
      variante="relleno"
      icono="add_shopping_cart"
      etiqueta="Al carrito"
      alPresionar={() => lista.agregarAlCarrito(articulo)}
    />
    {puedeEditarArticulos() && !articulo.esServicio && (
      <BotonIcono
        icono="inventory_outlined"
        etiqueta="Ingreso rápido de stock"
        estilo="tonal"
        alPresionar={() => abrirIngresoRapido(lista.tomar(articulo))}
      />
    )}
    {puedeEditarArticulos() && (
      <BotonIcono
        icono="edit_outlined"
        etiqueta="Editar"
        estilo="tonal"
        alPresionar={() => void abrirFormularioArticulo({ articulo: lista.tomar(articulo) })}
      />
    )}
    {!articulo.esServicio && seHacenPedidos() && (
      <BotonIcono
        icono="local_shipping_outlined"
        etiqueta="Agregar a pedido a proveedor"
        estilo="tonal"
        alPresionar={() => agregarArticuloAPedido(lista.tomar(articulo))}
      />
    )}
    <BotonIcono
      icono="share_outlined"
      etiqueta="Compartir con precio"
      estilo="tonal"
      alPresionar={() => compartirArticulo(lista.tomar(articulo))}
    />
    <BotonIcono
      icono="open_in_new"
      etiqueta="Ver detalle completo"
      estilo="tonal"
      alPresionar={() => void abrirDetalleArticulo(lista.tomar(articulo))}
    />
  </div>
))
