import ButtonBase from '@mui/material/ButtonBase'
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { porTema } from '#ui/porTema'
import { RADIO_TARJETA } from '#ui/temas'
import { InsigniaIcono } from '#ui/text/InsigniaIcono'

interface PropsTarjeta {
  icono: string
  titulo: string
  cifra: string
  detalle: string
  /** To what it sums up; without it there is no way there for this user. */
  alPresionar?: () => unknown
}

/** All of them at a glance: five in one row on a desk, two beside each other on a phone. */
export const RejillaCifras = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fill, minmax(160px, 1fr))',
  gap: 10,
  '@media (min-width: 600px)': { gridTemplateColumns: 'repeat(auto-fill, minmax(230px, 1fr))' },
})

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
    '& .cifra': { fontSize: 22, fontWeight: 800, letterSpacing: -0.4, fontVariantNumeric: 'tabular-nums' },
    '& .detalle': { fontSize: 13, color: palette.text.secondary },
    // On a phone the sign would only take room from the figure.
    '@media (max-width: 599.95px)': {
      gridTemplateColumns: 'minmax(0, 1fr)',
      padding: 12,
      '& .insignia': { display: 'none' },
      '& .cifra': { fontSize: 20 },
    },
  })),
)

/** One figure of the business, and the way to what is behind it. */
export const TarjetaCifra = ({ icono, titulo, cifra, detalle, alPresionar }: PropsTarjeta) => (
  <Tarjeta {...marca('tarjeta', titulo)} disabled={!alPresionar} onClick={() => void alPresionar?.()}>
    <InsigniaIcono icono={icono} />
    <span className="titulo">{titulo}</span>
    <strong className="cifra">{cifra}</strong>
    <span className="detalle">{detalle}</span>
  </Tarjeta>
)
