/*
 * Draws one wide button that shows the chosen product with its picture, codes and stock, or an
 * invitation to choose one. It keeps no state: product and tap handler come from the page, and the
 * route and the article list serve just to tell "loading" from "nothing chosen".
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { marca } from '#nav/keyboard/marcas'
import { useRuta } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { porTema } from '#ui/porTema'
import { formatearCantidad } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'

/**
 * `minWidth: 0` lets the text column shrink below its content, so that a long name wraps instead
 * of pushing the search icon out.
 */
const Tarjeta = styled('button')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    width: '100%',
    minHeight: 56,
    padding: '8px 14px',
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: 12,
    background: palette.background.paper,
    textAlign: 'start',
    '&:hover, &:focus-visible': { borderColor: palette.marca.acento, outline: 'none' },
    '& .textos': { flex: 1, minWidth: 0 },
    '& strong': { display: 'block', fontSize: 15, overflowWrap: 'anywhere' },
    '& small': { fontSize: 13.5, color: palette.text.secondary },
    '& b': { fontSize: 15, color: palette.text.primary, fontVariantNumeric: 'tabular-nums' },
  })),
)

interface PropsElegido {
  articulo?: Articulo
  /** Nobody knows yet what there is where the page looks. */
  sinStock?: boolean
  /**
   * What it returns is dropped, so a promise isn't awaited here and has to deal with its own
   * failures.
   */
  alElegir: () => unknown
}

/** The product that a page of the warehouse works on, with its stock; a tap picks another one. */
export const TarjetaArticuloElegido = observer(({ articulo, sinStock, alElegir }: PropsElegido) => {
  const { id } = useRuta().consulta
  // Empty codes fall out before joining, so a product with just a SKU gets no stray dot.
  const codigo = articulo && [claveDePieza(articulo), articulo.sku.trim()].filter(Boolean).join(' · ')
  // An id in the route whose product isn't there yet means waiting only until the list is loaded;
  // after that the card asks for a choice.
  const cargando = !articulo && id && !buscar('ListaArticulos').cargada
  return (
    <Tarjeta
      type="button"
      onClick={() => void alElegir()}
      {...marca('tarjeta', 'Elegir artículo', 'inventory_2_outlined')}
    >
      <RetratoArticulo articulo={articulo} lado={40} />
      <span className="textos">
        <strong>{articulo?.nombre ?? (cargando ? 'Cargando…' : 'Elige un artículo')}</strong>
        <small>
          {articulo ? (
            <>
              {codigo && `${codigo} · `}Stock <b>{sinStock ? '…' : formatearCantidad(articulo.stock)}</b>
            </>
          ) : (
            'Busca por nombre, SKU o escanea'
          )}
        </small>
      </span>
      <Icono nombre="search" />
    </Tarjeta>
  )
})
