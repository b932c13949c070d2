import { styled } from '@mui/material/styles'

/** What a step shows; it scrolls over its buttons. */
export const CuerpoPaso = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 16,
  padding: '18px 16px',
  overflowY: 'auto',
  '& > *': { flexShrink: 0 },
  '& h1': { margin: 0, fontSize: 24, fontWeight: 800, letterSpacing: -0.5, lineHeight: 1.2 },
  '& header p': { margin: '4px 0 0', color: palette.text.secondary },
}))

/** The way back and the way on, under the thumb. */
export const PiePaso = styled('footer')(({ theme: { palette } }) => ({
  flexShrink: 0,
  display: 'flex',
  gap: 10,
  padding: '10px 16px 14px',
  borderTop: `1px solid ${palette.divider}`,
  '&.final': { flexWrap: 'wrap', justifyContent: 'end', alignItems: 'center' },
  '& .nota': { flex: '1 1 200px', fontSize: 13.5, color: palette.text.secondary },
  '&:not(.final) > :last-child': { flex: 1 },
}))
