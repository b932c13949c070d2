import { styled } from '@mui/material/styles'
import { ANCHO_PAGINA } from '../pantalla'

/** Around a list that is a page, or one tab of it. */
export const AreaLista = styled('main')({
  display: 'flex',
  flexDirection: 'column',
  flex: '1 1 0',
  minHeight: 0,
  padding: '8px 10px 0',
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { padding: '10px 16px 0' },
})
