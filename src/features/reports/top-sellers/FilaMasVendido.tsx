import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { claveDePieza } from '#features/autoparts/nombreConClave'
import { FilaLista } from '#ui/lists/FilaLista'
import { porTema } from '#ui/porTema'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import type { ProductoMasVendido } from './articulosMasVendidos'

/** Gold, silver and bronze; the others are just a number. */
const MEDALLAS = [
  { backgroundColor: '#e8c547', color: '#3d3200' },
  { backgroundColor: '#c8ccd4', color: '#2a2e34' },
  { backgroundColor: '#d4956a', color: '#3d2610' },
]

const Puesto = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 28,
    height: 28,
    borderRadius: '50%',
    color: palette.text.secondary,
    fontSize: 13,
    fontWeight: 800,
  })),
)

interface PropsFila {
  producto: ProductoMasVendido
  puesto: number
  /** Of the quantity that the first one sold. */
  parte: number
  /** Some product of the ranking has one: then all keep room for it. */
  conFoto?: boolean
  /** Among few, as high as its text. */
  completa?: boolean
}

/** A product and its place among the best-selling ones. */
export const FilaMasVendido = observer(({ producto, puesto, parte, conFoto, completa }: PropsFila) => (
  <FilaLista
    inicio={
      <>
        <Puesto style={MEDALLAS[puesto - 1]}>{puesto}</Puesto>
        {conFoto && <RetratoArticulo articulo={producto.articulo} nombre={producto.nombre} lado={32} />}
      </>
    }
    completa={completa}
    titulo={producto.nombre}
    datos={[claveDePieza({ idUuid: producto.clave }), producto.sku && `SKU ${producto.sku}`]}
    cifra={`Cant. ${formatearCantidad(producto.cantidad)}`}
    parte={parte}
    estado={`Importe ${formatearDinero(producto.pagado)}`}
  />
))
