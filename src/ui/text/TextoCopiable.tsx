/*
 * Wraps a text in a button without padding that hands `valor` to `copiarCampo` on a click, while
 * `texto` may show something else.
 */
import { styled } from '@mui/material/styles'
import type { CSSProperties } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { copiarCampo } from '../dialogs/avisos'
import { porTema } from '../porTema'
import type { PropsCopiable } from './FilaCopiable'

const Texto = styled('button')(
  porTema(({ palette }) => ({
    padding: 0,
    borderRadius: 4,
    textAlign: 'inherit',
    cursor: 'copy',
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
  })),
)

/**
 * No icon is drawn here, nor is `etiqueta`: it only names the value for `marca` and `copiarCampo`.
 */
interface PropsTexto extends Omit<PropsCopiable, 'icono'> {
  estilo?: CSSProperties
}

/** A text that copies a value when it is tapped. */
export function TextoCopiable({ etiqueta, valor, texto = valor, estilo }: PropsTexto) {
  return (
    <Texto
      {...marca('tarjeta', `Copiar ${etiqueta}`)}
      type="button"
      style={estilo}
      onClick={() => void copiarCampo(etiqueta, valor)}
    >
      {texto}
    </Texto>
  )
}
