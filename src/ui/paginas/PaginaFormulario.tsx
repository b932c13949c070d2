/*
 * Lays out a page as a header, an area that scrolls and an optional bar after it. Props that it
 * has no use for itself go on to `EncabezadoPagina`. The area holds an introduction, if there is a
 * subtitle or a description, and a card with the fields. The width of the window is left to CSS:
 * the same elements are rendered for narrow and wide ones.
 */
import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { ANCHO_PAGINA } from '#ui/pantalla'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'

interface PropsFormulario
  extends Pick<PropsEncabezado, 'titulo' | 'icono' | 'acciones' | 'enLinea' | 'inicio'> {
  /** Only where the page is wide. */
  subtitulo?: string
  descripcion?: string
  /** The fields, one under the other. */
  children?: ReactNode
  /** Stays at the lower edge: a `BarraAccionesInferior`. */
  barra?: ReactNode
}

/**
 * `minHeight: 0` lets the area be smaller than its content, so it scrolls by itself. The narrow
 * rule ends 0.05px below `ANCHO_PAGINA`, so the two media rules never hold at once.
 */
const Area = styled('main')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > div': {
    maxWidth: 960,
    margin: '0 auto',
    padding: 16,
    display: 'flex',
    flexDirection: 'column',
    gap: 14,
  },
  '& .introduccion': { display: 'flex', gap: 12, color: palette.text.secondary, fontSize: 13.5 },
  '& .introduccion::before': {
    content: '""',
    flexShrink: 0,
    width: 4,
    borderRadius: 2,
    background: palette.marca.acento,
  },
  '& h2': { margin: 0, fontSize: 15, color: palette.text.primary },
  '& p': { margin: 0 },
  '& .campos': { display: 'flex', flexDirection: 'column', gap: 14, overflow: 'visible' },
  [`@media (max-width: ${ANCHO_PAGINA - 0.05}px)`]: {
    '& .introduccion': { border: `1px solid ${palette.marca.contorno}`, borderRadius: 12, padding: 12 },
    '& .introduccion::before, & h2, & .sin-descripcion': { display: 'none' },
    '& .campos': { border: 0, background: 'none', borderRadius: 0 },
  },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: { '& .campos': { padding: 18 } },
}))

/** A whole page that is one form: header, explanation and fields. */
export function PaginaFormulario({
  subtitulo = '',
  descripcion = '',
  children,
  barra,
  ...encabezado
}: PropsFormulario) {
  // With a subtitle alone the introduction gets `sin-descripcion`: narrow windows hide the `h2`,
  // and an empty frame would be left.
  return (
    <>
      <EncabezadoPagina {...encabezado} />
      <Area>
        <div>
          {(subtitulo || descripcion) && (
            <div className={`introduccion${descripcion ? '' : ' sin-descripcion'}`}>
              <div>
                {subtitulo && <h2>{subtitulo}</h2>}
                {descripcion && <p>{descripcion}</p>}
              </div>
            </div>
          )}
          <Card className="campos">{children}</Card>
        </div>
      </Area>
      {barra}
    </>
  )
}
