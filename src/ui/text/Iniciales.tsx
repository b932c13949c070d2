import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { porTema } from '../porTema'

const Disco = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 40,
    height: 40,
    borderRadius: '50%',
    background: palette.marca.suave,
    color: palette.marca.enSuave,
    fontSize: 13,
    fontWeight: 700,
  })),
)

/** In place of a picture, beside the name that they are of. */
export const Iniciales = ({ children }: { children: ReactNode }) => <Disco aria-hidden>{children}</Disco>
