/*
 * Draws one line of a supplier order as a list row: a label that ticks it off, with picture, name
 * and a strip of facts, and beside it the controls for quantity and actions, or the bare quantity
 * once the order can't be edited. The product is looked up by UUID and laid over the line, so the
 * row falls back on what the line itself holds when no product is found. The row stores nothing:
 * ticks, quantities, moves and removals go to the order's controller, and the observer redraws it
 * when what it read changes.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { seVeCosto } from '#business/article/visibilidad'
import { buscar } from '#registry'
import { MenuMasOpciones } from '#ui/dialogs/MenuMasOpciones'
import { Casilla } from '#ui/fields/Casilla'
import { PasosCantidad } from '#ui/fields/PasosCantidad'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { porTema } from '#ui/porTema'
import { formatearCosto } from '#ui/text/formatearCosto'
import { formatearCantidad } from '#ui/text/formato'
import type { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { type LineaPedido, porLlegar } from './PedidoProveedor'

/**
 * `minWidth: 0` on the label and its texts lets these flex items become narrower than their
 * content, so a long name wraps instead of pushing the controls out of the row.
 */
const Fila = styled('li')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    padding: '2px 4px',
    borderTop: `1px solid ${palette.divider}`,
    '& > label': {
      display: 'flex',
      alignItems: 'center',
      flex: '1 1 0',
      gap: 8,
      minWidth: 0,
      cursor: 'pointer',
    },
    '& .textos': { minWidth: 0, lineHeight: 1.3 },
    '& .nombre': { display: 'block', fontSize: 14, fontWeight: 600 },
    '& .datos': { fontSize: 13, color: palette.text.secondary },
    '&.marcada .nombre': { textDecoration: 'line-through', color: palette.text.secondary, fontWeight: 500 },
    '& .pedida': { padding: '0 8px', fontWeight: 700, fontVariantNumeric: 'tabular-nums' },
    // A thumb ticks off; how many is one tap on the number.
    '@media (max-width: 599.95px)': { gap: 4, '& .paso, & .foto': { display: 'none' } },
  })),
)

/**
 * `pedido` is the controller of the order, not its record; `linea` is the record of one line.
 */
interface PropsFila {
  linea: LineaPedido
  pedido: ControladorPedidoProveedor
}

/** Something to buy: the whole row ticks it off. */
export const FilaLineaPedido = observer(({ linea, pedido }: PropsFila) => {
  // A cost that nobody knows is undefined; as 0 it fails the `> 0` test below and isn't shown.
  const { cantidad, recibida, marcado, costoUnitario = 0 } = linea
  // Of 10 ordered, 4 received leaves 6 to come, so this is true; with 0 or 10 received it is
  // false. While it is true, a ticked line isn't struck through.
  const aMedias = recibida > 0 && porLlegar(linea) > 0
  const articulo = buscar('ListaArticulos').porUuid(linea.idArticulo)
  // The later spread wins, so the product's present name and SKU replace those kept on the line.
  // Spreading undefined adds nothing, which leaves the line's own.
  const { nombre, sku, skuProveedor = '' } = { ...linea, ...articulo }
  // With a stock of 7 and a minimum of 5 this reads `Stock 7/5`; a minimum below 1 is left out.
  const minimo = articulo && articulo.stockMinimo >= 1 ? `/${formatearCantidad(articulo.stockMinimo)}` : ''
  // Facts that don't apply become false, undefined or empty here, and are filtered out before
  // joining so that no stray separators appear.
  const datos = [
    skuProveedor || sku || 'Sin SKU',
    articulo && `Stock ${formatearCantidad(articulo.stock)}${minimo}`,
    seVeCosto() && costoUnitario > 0 && formatearCosto(costoUnitario),
    recibida > 0 && `Recibido ${formatearCantidad(recibida)}`,
    aMedias && `Faltan ${formatearCantidad(porLlegar(linea))}`,
  ]
  return (
    <Fila className={marcado && !aMedias ? 'marcada' : ''}>
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the box in it is one */}
      <label>
        <Casilla solo etiqueta={nombre} valor={marcado} alCambiar={valor => pedido.marcar([linea], valor)} />
        <span className="foto">
          <MiniaturaArticulo url={articulo?.imagenUrl} lado={36} />
        </span>
        <span className="textos">
          <span className="nombre">{nombre}</span>
          <span className="datos">{datos.filter(Boolean).join(' · ')}</span>
        </span>
      </label>
      {pedido.editable ? (
        <>
          <PasosCantidad
            nombre={nombre}
            cantidad={cantidad}
            decimales
            alCambiar={nueva => pedido.fijarCantidad(linea, nueva)}
          />
          <MenuMasOpciones
            etiqueta={`Acciones de ${nombre}`}
            opciones={[
              {
                icono: 'local_shipping_outlined',
                etiqueta: 'Cambiar proveedor',
                alPresionar: () => pedido.moverAProveedor(linea),
              },
              {
                icono: 'delete_outline',
                etiqueta: 'Quitar del pedido',
                alPresionar: () => pedido.quitar(linea),
              },
            ]}
          />
        </>
      ) : (
        <span className="pedida">x {formatearCantidad(cantidad)}</span>
      )}
    </Fila>
  )
})
