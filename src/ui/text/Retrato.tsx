import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Loseta } from './InsigniaIcono'

/** At the head of a row: initials, of somebody without a picture. */
export const Retrato = styled(Loseta)(
  porTema(({ palette }) => ({
    borderRadius: '50%',
    color: palette.marca.enSuave,
    fontSize: 13,
    fontWeight: 700,
  })),
)
