/*
 * Draws six placeholder rows, each a square and two bars that pulse, inside one element that
 * screen readers announce as progress without a value. `alto` has to be the height of the rows to
 * come, or the page moves when they arrive.
 */
import { keyframes, styled } from '@mui/material/styles'

/**
 * Run with `alternate`, it goes back from 1 to 0.5 as well: one whole pulse takes 1600 ms and has
 * no jump.
 */
const latir = keyframes`from { opacity: 0.5 } to { opacity: 1 }`

/** As a `FilaLista`, so that nothing jumps when that takes its place. */
const Renglon = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: '32px 1fr',
  columnGap: 10,
  alignItems: 'center',
  padding: '0 12px 0 8px',
  borderBottom: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  '& i': {
    borderRadius: 4,
    background: palette.marca.campo,
    animation: `${latir} 800ms ease-in-out infinite alternate`,
  },
  '& .foto': { height: 32, borderRadius: 8 },
  '& .lineas': { display: 'grid', gap: 6 },
  '& .lineas i': { height: 11, width: 'min(260px, 70%)' },
  '& .lineas i + i': { height: 9, width: 'min(160px, 40%)' },
}))

/** Stands where a list will be, while it is fetched. */
export const ListaEsqueleto = ({ alto = 42 }: { alto?: number }) => (
  <div role="progressbar" aria-label="Cargando">
    {[1, 2, 3, 4, 5, 6].map(n => (
      <Renglon key={n} style={{ height: alto }}>
        <i className="foto" />
        <span className="lineas">
          <i />
          <i />
        </span>
      </Renglon>
    ))}
  </div>
)
