import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { Retrato } from './Retrato'

const Disco = styled(Retrato)({ width: 40, height: 40 })

/** In place of a picture, beside the name that they are of. */
export const Iniciales = ({ children }: { children: ReactNode }) => <Disco aria-hidden>{children}</Disco>
