/*
 * Draws a label and its value across a full row, as a button that copies or, with `soloLectura`,
 * as a plain `div`. Both forms share one content and one set of styles, where `button&` and `div&`
 * tell them apart. The props declared first are also the base of the other copyable texts.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { copiarCampo } from '../dialogs/avisos'
import { porTema } from '../porTema'
import { Icono } from './Icono'

export interface PropsCopiable {
  etiqueta: string
  /** What is copied. */
  valor: string
  /** What is shown, where it isn't the value itself. */
  texto?: ReactNode
  icono?: string
}

/**
 * Where a pointer can hover, the copy sign is hidden by opacity alone, so it keeps its place and
 * the value doesn't move when it appears. Elsewhere it stays in sight.
 */
const Fila = styled('button')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    width: '100%',
    minHeight: 34,
    padding: '2px 0',
    borderRadius: 8,
    fontSize: 14,
    textAlign: 'left',
    'button&': { cursor: 'copy' },
    // As far in as what stands before the sign.
    'div&': { paddingRight: 22 },
    '@media (pointer: coarse)': { minHeight: 44 },
    '@media (hover: hover)': {
      '& .copia': { opacity: 0 },
      '&:hover .copia, &:focus-visible .copia': { opacity: 1, color: palette.primary.main },
    },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}` },
    '& .icono:first-of-type:not(.copia)': { color: palette.primary.main },
    '& .etiqueta': { fontSize: 13, fontWeight: 500, color: palette.text.secondary },
    '& .valor': {
      flex: 1,
      minWidth: 0,
      fontWeight: 500,
      fontVariantNumeric: 'tabular-nums',
      textAlign: 'right',
      overflowWrap: 'anywhere',
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      overflow: 'hidden',
    },
    '& .copia': { color: palette.text.secondary },
  })),
)

interface PropsFila extends PropsCopiable {
  /**
   * How many lines of the value are shown before it is cut; 2 if left out.
   */
  lineas?: number
  /** Nobody pastes it anywhere, as a day or a dash: it is only read. */
  soloLectura?: boolean
}

/** A line of a detail page; a click copies its value. */
export function FilaCopiable({ etiqueta, valor, texto = valor, icono, lineas = 2, soloLectura }: PropsFila) {
  const contenido = (
    <>
      {icono && <Icono nombre={icono} tamano={16} />}
      <span className="etiqueta">{etiqueta}</span>
      <span className="valor" style={{ WebkitLineClamp: lineas }}>
        {texto}
      </span>
    </>
  )
  // No copy sign is drawn here. The 22px of padding make up for it, 14 of the sign and 8 of the
  // gap, so that values end at the same edge in both kinds of row.
  if (soloLectura)
    return (
      <Fila as="div" className="fila-seccion">
        {contenido}
      </Fila>
    )
  return (
    <Fila
      {...marca('tarjeta', `Copiar ${etiqueta}`, icono)}
      type="button"
      className="fila-seccion"
      onClick={() => void copiarCampo(etiqueta, valor)}
    >
      {contenido}
      <Icono nombre="content_copy" tamano={14} className="copia" />
    </Fila>
  )
}
