import { styled } from '@mui/material/styles'

/** Two fields side by side where both have room. */
export const Par = styled('div')({
  display: 'grid',
  gridTemplateColumns: 'repeat(auto-fit, minmax(min(100%, 200px), 1fr))',
  gap: 12,
  alignItems: 'start',
})
