import { styled } from '@mui/material/styles'

/** Two fields side by side where both have room. */
export const Par = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 200px), 1fr))',
  gap: 12,
  alignItems: 'start',
})

/** How many, and what one costs: few digits beside more, on a phone, too. */
export const ParConCantidad = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) minmax(0, 2fr)',
  gap: 12,
  alignItems: 'start',
})

/** An address beside its port, which needs little room. */
export const ParConPuerto = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'minmax(0, 1fr) 110px',
  gap: 12,
})

/** Buttons or chips: as many side by side as there is room for. */
export const EnFila = styled('div')({ display: 'flex', flexWrap: 'wrap', gap: 8 })
