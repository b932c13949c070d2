import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { navegador } from '#nav/routes/navegador'
import { Boton } from '../fields/Boton'
import { ACOSTADO, ANCHO_MAXIMO } from '../pantalla'

const Banda = styled('footer')(({ theme: { palette } }) => ({
  flexShrink: 0,
  borderTop: `1px solid ${palette.divider}`,
  background: palette.background.paper,
  // In a page its frame has left the edge free already.
  paddingBottom: 'var(--borde-bajo, env(safe-area-inset-bottom))',
  '& > div': {
    display: 'flex',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    maxWidth: ANCHO_MAXIMO,
    margin: '0 auto',
    padding: '6px 16px',
    [ACOSTADO]: { paddingBlock: 1 },
  },
}))

interface PropsBarra {
  /** The main action, mostly a `Boton` with `variante="relleno"`. */
  children: ReactNode
  /** In place of a step back. */
  alCancelar?: () => unknown
  /** What its button says. */
  cancelar?: string
}

/** "Cancelar" and the main action at the lower edge of a form. */
export const BarraAccionesInferior = ({
  children,
  alCancelar = () => void navegador.retroceder(),
  cancelar = 'Cancelar',
}: PropsBarra) => (
  <Banda>
    <div>
      <Boton variante="texto" etiqueta={cancelar} alPresionar={alCancelar} />
      {children}
    </div>
  </Banda>
)
