import { styled } from '@mui/material/styles'

const Fila = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  gap: 4,
  '& i': {
    width: 7,
    height: 7,
    borderRadius: 4,
    background: palette.marca.contorno,
    transition: 'width 150ms',
  },
  '& .actual': { width: 16, background: palette.marca.acento },
}))

/** How far one has come: a dot for each step. */
export const Puntos = ({ total, actual }: { total: number; actual: number }) => (
  <Fila className="puntos" aria-hidden>
    {Array.from({ length: total }, (_, lugar) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a dot is its place
      <i key={lugar} className={lugar === actual ? 'actual' : undefined} />
    ))}
  </Fila>
)
