/*
 * Draws one product of the ranking as a card: picture with the place on its corner, name, SKU,
 * quantity and amount. It keeps no state and asks for nothing; whoever draws the list passes the
 * product and its place. The root is a list item, so it belongs inside a list element.
 */
import { styled } from '@mui/material/styles'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import type { ProductoMasVendido } from './articulosMasVendidos'

/** Gold, silver and bronze; the others take the colours of the theme. */
const MEDALLAS = [
  { backgroundColor: '#e8c547', color: '#3d3200' },
  { backgroundColor: '#c8ccd4', color: '#2a2e34' },
  { backgroundColor: '#d4956a', color: '#3d2610' },
]

/**
 * The picture's box is positioned so that the badge, which is absolute, hangs from its corner and
 * not from the card's. The text column has a minimum width of 0 because a flex item otherwise
 * won't shrink below its content; with that, a long name breaks anywhere instead of pushing the
 * card wider.
 */
const Tarjeta = styled('li')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 16,
    padding: '12px 14px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 16,
    background: palette.background.paper,
    '& .foto': { position: 'relative', flexShrink: 0 },
    '& .puesto': {
      position: 'absolute',
      top: -6,
      right: -8,
      display: 'grid',
      placeItems: 'center',
      width: 28,
      height: 28,
      borderRadius: '50%',
      border: `2px solid ${palette.background.paper}`,
      backgroundColor: palette.primary.main,
      color: palette.primary.contrastText,
      fontSize: 13,
      fontWeight: 800,
    },
    '& .textos': { minWidth: 0, flex: 1 },
    '& strong': { display: 'block', fontSize: 15, lineHeight: 1.25, overflowWrap: 'anywhere' },
    '& small': { fontSize: 12.5, color: palette.text.secondary },
    '& .datos': { display: 'flex', flexWrap: 'wrap', gap: 8, marginTop: 6 },
    '& .dato': {
      display: 'flex',
      alignItems: 'center',
      gap: 5,
      padding: '3px 9px',
      borderRadius: 8,
      background: palette.marca.suave,
      color: palette.marca.enSuave,
      fontSize: 12,
    },
    '& .dato b': { fontVariantNumeric: 'tabular-nums' },
  })),
)

/**
 * A small pill with icon, label and figure; the figure comes as finished text, so the caller
 * decides its format.
 */
const Dato = ({ icono, etiqueta, valor }: { icono: string; etiqueta: string; valor: string }) => (
  <span className="dato">
    <Icono nombre={icono} tamano={15} />
    {etiqueta} <b>{valor}</b>
  </span>
)

/** A product and its place among the best-selling ones. */
export const TarjetaRankingProducto = ({
  producto,
  puesto,
}: {
  /**
   * The quantity is shown without decimals: 6.5 reads 7.
   */
  producto: ProductoMasVendido
  /**
   * Counts from 1. Places 1 to 3 find their medal at index 0 to 2, and its inline style wins over
   * the badge's class; place 4 finds nothing at index 3 and keeps the primary colours of the
   * theme.
   */
  puesto: number
}) => (
  <Tarjeta>
    <span className="foto">
      <MiniaturaArticulo url={producto.imagen} lado={64} etiqueta="Más vendidos" />
      <span className="puesto" style={MEDALLAS[puesto - 1]}>
        {puesto}
      </span>
    </span>
    <div className="textos">
      <strong>{producto.nombre}</strong>
      {producto.sku && <small>SKU {producto.sku}</small>}
      <div className="datos">
        <Dato icono="inventory_2_outlined" etiqueta="Cant." valor={producto.cantidad.toFixed(0)} />
        <Dato icono="payments_outlined" etiqueta="Importe" valor={formatearDinero(producto.importe)} />
      </div>
    </div>
  </Tarjeta>
)
