/*
 * Turns the prices being typed into two lines of text: the margin they leave, and a notice when
 * profit is to be put aside but can't be. Both take their figures from margenDe, so they can't
 * disagree on cost or price.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { formatearDinero } from '#ui/text/formato'
import type { DatosArticulo } from './DatosArticulo'
import { gananciaEnRiesgo, margenDe } from './revisarArticulo'

const RenglonMargen = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 14,
  fontVariantNumeric: 'tabular-nums',
  '&.gana': { color: palette.mode === 'dark' ? '#4ade80' : '#15803d', fontWeight: 600 },
  '&.pierde': { color: palette.error.main, fontWeight: 600 },
  '&.aviso': { color: palette.mode === 'dark' ? '#fbbf24' : '#b45309' },
}))

/** What one earns at these prices, while they are typed. */
export const Margen = observer(({ datos }: { datos: DatosArticulo }) => {
  const { ganancia, costo = 0, venta } = margenDe(datos)
  // Without a price, or with one of zero, there is nothing to show, and the share of the price
  // below would divide by zero.
  if (!venta) return null
  if (ganancia === undefined)
    return (
      <RenglonMargen className="aviso">
        Sin costo de compra: no hay margen completo. Este artículo no entra en los cálculos de ganancia.
      </RenglonMargen>
    )
  // Shops reckon it either way, and 30 % of one isn't 30 % of the other.
  const parte = (de: number) => `${Math.round((ganancia / de) * 100)}%`
  // A gain of exactly zero gets neither colour.
  const clase = ganancia > 0 ? 'gana' : ganancia < 0 ? 'pierde' : undefined
  return (
    <RenglonMargen className={clase} role="status">
      Margen de ganancia: {formatearDinero(ganancia)} ({parte(costo)} del costo, {parte(venta)} del precio)
    </RenglonMargen>
  )
})

/** Why the profit that is to be put aside would keep it from being saved. */
export const AvisoGanancia = observer(({ datos }: { datos: DatosArticulo }) => {
  const { costo, venta } = margenDe(datos)
  // A cost without a price stays quiet, as the price may still be on its way. A missing cost is
  // told even before there is a price, and a cost of zero counts as missing.
  if (!gananciaEnRiesgo(datos) || (costo && venta === undefined)) return null
  return (
    <RenglonMargen className="aviso">
      {costo
        ? 'Aviso: separar ganancia está activo pero el margen es ≤ 0. Ajusta precios o desactiva la opción antes de guardar.'
        : 'Aviso: separar ganancia está activo pero falta el costo. Escríbelo o desactiva la opción antes de guardar.'}
    </RenglonMargen>
  )
})
