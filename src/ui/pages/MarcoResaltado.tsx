import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'

const AMBAR = '255, 183, 77'

const Marco = styled('div')({
  borderRadius: 12,
  // A field that is brought into view stands a little under the upper edge.
  scrollMarginTop: '12vh',
  transition: 'padding 280ms, box-shadow 280ms, background-color 280ms',
  '&.resaltado': {
    background: `rgba(${AMBAR}, 0.07)`,
    boxShadow: `0 0 0 2.2px rgb(${AMBAR}), 0 3px 12px rgba(${AMBAR}, 0.28)`,
  },
})

interface PropsMarco {
  /** Its name for `mostrarCampoInvalido`. */
  clave: string
  resaltado: boolean
  relleno?: number
  children: ReactNode
}

/** The amber frame that leads the eye to the field that is wrong. */
export const MarcoResaltado = ({ clave, resaltado, relleno = 0, children }: PropsMarco) => (
  <Marco
    data-campo={clave}
    className={resaltado ? 'resaltado' : undefined}
    style={{ padding: resaltado ? relleno || 8 : relleno }}
  >
    {children}
  </Marco>
)
