import { keyframes, styled } from '@mui/material/styles'

const latir = keyframes`from { opacity: 0.5 } to { opacity: 1 }`

const Renglon = styled('div')(({ theme: { palette } }) => ({
  display: 'grid',
  gridTemplateColumns: '56px 1fr',
  columnGap: 12,
  alignItems: 'center',
  padding: 10,
  marginBottom: 8,
  borderRadius: 12,
  overflow: 'hidden',
  background: palette.marca.campo,
  animation: `${latir} 800ms ease-in-out infinite alternate`,
  '& i': { borderRadius: 4, background: palette.background.paper },
  '& .foto': { height: 56, maxHeight: '100%', borderRadius: 8 },
  '& .lineas': { display: 'grid', gap: 8 },
  '& .lineas i': { height: 14 },
  '& .lineas i + i': { height: 12, width: 120 },
}))

/** Stands where a list will be, while it is fetched. */
export const ListaEsqueleto = ({ alto = 76 }: { alto?: number }) => (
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
