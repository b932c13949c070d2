import type { Theme } from '@mui/material/styles'

/** Texts whose colours somebody chose for white paper: by night they would be black on black. */
export const sobrePapel = ({ palette }: Pick<Theme, 'palette'>) =>
  palette.mode === 'dark' && { backgroundColor: '#fff', color: '#0b253a', '& a': { color: '#0a6f83' } }
