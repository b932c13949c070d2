import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { Children, type ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { porTema } from '#ui/porTema'
import { RADIO_TARJETA } from '#ui/temas'
import { letraDeCifra } from '#ui/text/anchoCifra'
import { InsigniaIcono } from '#ui/text/InsigniaIcono'

interface PropsTarjeta {
  icono: string
  titulo: string
  cifra: string
  detalle: string
  /** To what it sums up; without it there is no way there for this user. */
  alPresionar?: () => unknown
}

const Rejilla = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(160px, 1fr))',
  gap: 10,
  '@media (min-width: 600px)': { gridTemplateColumns: 'repeat(auto-fill, minmax(230px, 1fr))' },
  '@media (min-width: 1240px)': { gridTemplateColumns: 'repeat(var(--columnas), minmax(0, 1fr))' },
})

const POR_FILA = 5
const AL_MENOS = 3

interface PropsRejilla {
  className?: string
  children: ReactNode
}

/** All of them at a glance: up to five in a row on a desk, and rows of one length; two beside each other on a phone. */
export function RejillaCifras({ className, children }: PropsRejilla) {
  const cuantas = Children.toArray(children).length
  const columnas = Math.max(AL_MENOS, Math.ceil(cuantas / Math.ceil(cuantas / POR_FILA)))
  return (
    <Rejilla className={className} style={{ ['--columnas' as string]: columnas }}>
      {children}
    </Rejilla>
  )
}

const Tarjeta = styled(ButtonBase)(
  porTema(({ palette }) => ({
    display: 'grid',
    gridTemplateColumns: 'auto minmax(0, 1fr)',
    alignItems: 'center',
    alignContent: 'center',
    justifyContent: 'stretch',
    gap: '2px 12px',
    minHeight: 84,
    padding: 14,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: RADIO_TARJETA,
    background: palette.background.paper,
    fontFamily: 'inherit',
    textAlign: 'left',
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '& .insignia': { gridRow: 'span 3' },
    '& .titulo': { fontSize: 13, color: palette.text.secondary },
    '& .cifra': {
      containerType: 'inline-size',
      fontWeight: 800,
      lineHeight: '30px',
      letterSpacing: '-0.02em',
      fontVariantNumeric: 'tabular-nums',
    },
    '& .detalle': { fontSize: 13, color: palette.text.secondary },
    // On a phone the sign would only take room from the figure.
    '@media (max-width: 599.95px)': {
      gridTemplateColumns: 'minmax(0, 1fr)',
      padding: 12,
      '& .insignia': { display: 'none' },
    },
  })),
)

/** One figure of the business, and the way to what is behind it. */
export const TarjetaCifra = ({ icono, titulo, cifra, detalle, alPresionar }: PropsTarjeta) => (
  <Tarjeta {...marca('tarjeta', titulo)} disabled={!alPresionar} onClick={() => void alPresionar?.()}>
    <InsigniaIcono icono={icono} />
    <span className="titulo">{titulo}</span>
    <strong className="cifra">
      <span style={{ fontSize: letraDeCifra(cifra, 22) }}>{cifra}</span>
    </strong>
    <span className="detalle">{detalle}</span>
  </Tarjeta>
)
