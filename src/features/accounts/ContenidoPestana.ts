import { styled } from '@mui/material/styles'

/** A list in a tab: it has the height that is left, and scrolls by itself. */
export const ContenidoPestana = styled('main')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 10px 0',
})
