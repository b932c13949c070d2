/*
 * Draws one product as a row of a list to choose from: its portrait, its name with the typed text
 * marked, a line of data that tells it apart, and its price and stock at the end. The row passes
 * the product on to a part that reads price and stock by itself, as an observer of its own. It
 * fills the height its list gives it, so list and row have to agree on the one exported here.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { existenciaDe } from '#business/goods/apartadas'
import { precioHoy } from '#business/price/precioHoy'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { porTema } from '#ui/porTema'
import { formatearDinero } from '#ui/text/formato'
import { enRenglones, enUnRenglon } from '#ui/text/recorte'
import { TextoResaltado } from '../search/TextoResaltado'

/**
 * `CampoPieza` gives this to its list as the height of each row and shows at most 4.5 of them, 270
 * px. Two lines of name take 34 px, which leaves about 26 for the data below: larger type needs a
 * larger row.
 */
export const ALTO_HALLADO = 60

const Fila = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    height: '100%',
    padding: '0 20px',
    borderBottom: `1px solid ${palette.divider}`,
    '& .ficha': { flex: '1 1 0', minWidth: 0 },
    '& .ficha > *': enUnRenglon,
    // Parts differ at the end of their names.
    '& .ficha > .nombre': {
      ...enRenglones(2),
      whiteSpace: 'normal',
      fontSize: 14.5,
      fontWeight: 600,
      lineHeight: '17px',
    },
    '& mark': { backgroundColor: 'transparent', color: palette.primary.main, fontWeight: 800 },
    '& .datos, & .cifras': { fontSize: 13, color: palette.text.secondary },
    '& .cifras': { display: 'grid', justifyItems: 'end', fontVariantNumeric: 'tabular-nums' },
    '& strong': { fontSize: 14, color: palette.text.primary },
  })),
)

/** Many things are told apart by what they cost. */
const Cifras = observer(({ articulo }: { articulo: Articulo }) => {
  // A product without a price shows no figure rather than a zero, and a service has no stock to
  // tell.
  const { pagado } = precioHoy(articulo)
  return (
    <span className="cifras">
      {pagado > 0 && <strong>{formatearDinero(pagado)}</strong>}
      <span>{articulo.esServicio ? 'Servicio' : `Stock ${existenciaDe(articulo)}`}</span>
    </span>
  )
})

/** A product among those to choose from, with what was typed marked in its name. */
export const Hallado = observer(({ articulo, texto }: { articulo: Articulo; texto: string }) => (
  <Fila>
    <RetratoArticulo articulo={articulo} lado={40} />
    <div className="ficha">
      <div className="nombre">
        <TextoResaltado texto={articulo.nombre} busqueda={texto} />
      </div>
      <div className="datos">
        {[claveDePieza(articulo), articulo.sku, articulo.nombreDepartamento]
          .filter(dato => dato?.trim())
          .join(' · ')}
      </div>
    </div>
    <Cifras articulo={articulo} />
  </Fila>
))
