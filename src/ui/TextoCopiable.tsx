/*
 * Draws a text as a bare button that copies a value on a click. What is shown and what is copied
 * may differ: children go before texto, which falls back to valor, and copiarCampo always gets
 * valor.
 */
import { styled } from '@mui/material/styles'
import type { CSSProperties, ReactNode } from 'react'
import { copiarCampo } from './avisos'
import type { PropsCopiable } from './FilaCopiable'
import { marca } from './marcas'
import { porTema } from './porTema'

/**
 * A real button, so the keyboard reaches it; the styles take away its looks but leave an outline
 * for keyboard focus.
 */
const Texto = styled('button')(
  porTema(({ palette }) => ({
    padding: 0,
    border: 0,
    borderRadius: 4,
    background: 'none',
    color: 'inherit',
    font: 'inherit',
    textAlign: 'inherit',
    cursor: 'copy',
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
  })),
)

interface PropsTexto extends Omit<PropsCopiable, 'icono'> {
  estilo?: CSSProperties
  /** Shown instead of the text. */
  children?: ReactNode
}

/** A text, or anything else, that copies a value when it is tapped. */
export function TextoCopiable({ etiqueta, valor, texto = valor, estilo, children }: PropsTexto) {
  // type "button" keeps a click from submitting a form around it.
  return (
    <Texto
      {...marca('tarjeta', `Copiar ${etiqueta}`)}
      type="button"
      style={estilo}
      onClick={() => void copiarCampo(etiqueta, valor)}
    >
      {children ?? texto}
    </Texto>
  )
}
