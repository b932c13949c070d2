/*
 * Renders the lines of a cash summary as a two-column grid: the name at the left, the formatted
 * amount right-aligned beside it.
 */
import { styled } from '@mui/material/styles'
import { formatearDinero } from '#ui/text/formato'
import type { RenglonCaja } from './renglonesCaja'

const Tabla = styled('dl')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) auto',
  gap: '5px 16px',
  margin: 0,
  fontSize: 14,
  '& dt': { color: palette.text.secondary },
  '& dd': { margin: 0, textAlign: 'right', fontWeight: 600, fontVariantNumeric: 'tabular-nums' },
  '& .fuerte': { color: palette.text.primary, fontWeight: 800 },
  '& dd.fuerte': { fontSize: 17 },
}))

/** Amounts under each other, their names at the left. */
export const TablaRenglones = ({ renglones }: { renglones: readonly RenglonCaja[] }) => (
  <Tabla>
    {renglones.map(({ etiqueta, monto, fuerte }) => {
      const clase = fuerte && 'fuerte'
      // The dt and dd must be direct children of the grid to fall into its two columns, so each
      // pair is returned as an array; the $ keeps its two keys apart.
      return [
        <dt key={etiqueta} className={clase}>
          {etiqueta}
        </dt>,
        <dd key={`${etiqueta}$`} className={clase}>
          {formatearDinero(monto)}
        </dd>,
      ]
    })}
  </Tabla>
)
