import { styled } from '@mui/material/styles'

/** Lines as a machine writes them, light on black by day, too; they stand in a `.renglones`, each a `pre`. */
export const Terminal = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  background: '#0C0C0C',
  color: '#CCCCCC',
  font: '13px/1.35 ui-monospace, Consolas, monospace',
  '& .renglones': { flex: '1 1 0', minHeight: 0, overflowY: 'auto', padding: 10 },
  '& pre': { margin: '0 0 2px', font: 'inherit', whiteSpace: 'pre-wrap', overflowWrap: 'anywhere' },
})
