/*
 * Shows a text either as plain lines or as sanitised HTML, depending on what `pareceHtml` says of
 * it. After HTML is rendered, an effect goes through its pictures and loads those that have a
 * local path. One click handler on the frame serves both forms: it opens links through
 * `abrirEnlaceExterno` and passes other clicks to `alTocar`.
 */
import { styled } from '@mui/material/styles'
import { type MouseEvent, useEffect, useMemo, useRef } from 'react'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '../dialogs/avisos'
import { ponerImagenLocal } from '../images/ponerImagenLocal'
import { porTema } from '../porTema'
import { abrirEnlaceExterno } from './abrirEnlaceExterno'
import { pareceHtml } from './pareceHtml'
import { sanearHtml } from './sanearHtml'
import { sobrePapel } from './sobrePapel'

interface PropsTextoHtml {
  texto: string | undefined
  alTocar?: () => unknown
  className?: string
}

/** As the editor of such texts shows them. */
const FORMATOS = {
  ...Object.fromEntries(
    ['center', 'right', 'justify'].map(lado => [`& .ql-align-${lado}`, { textAlign: lado as 'center' }]),
  ),
  ...Object.fromEntries(
    [1, 2, 3, 4, 5, 6, 7, 8].map(n => [`& :not(li).ql-indent-${n}`, { paddingLeft: `${n * 3}em` }]),
  ),
  '& .ql-direction-rtl': { direction: 'rtl' },
  '& .ql-size-small': { fontSize: '0.75em' },
  '& .ql-size-large': { fontSize: '1.5em' },
  '& .ql-size-huge': { fontSize: '2.5em' },
  '& .ql-font-serif': { fontFamily: 'serif' },
  '& .ql-font-monospace': { fontFamily: 'monospace' },
  '& li[data-checked]': { listStyleType: '"☐ "' },
  '& li[data-checked=true]': { listStyleType: '"☑ "' },
  '& blockquote': { margin: 0, paddingLeft: 12, borderLeft: '3px solid currentColor' },
} as const

const Marco = styled('div')(
  porTema(({ palette }) => ({
    fontSize: 14,
    lineHeight: 1.45,
    overflowWrap: 'anywhere',
    userSelect: 'text',
    '&.plano': { whiteSpace: 'pre-wrap' },
    '&.con-colores': palette.mode === 'dark' && { padding: 10, borderRadius: 8, ...sobrePapel({ palette }) },
    '& img': { maxWidth: '100%', height: 'auto', objectFit: 'contain' },
    '& a': { color: palette.primary.main },
    ...FORMATOS,
    '& > :first-of-type': { marginTop: 0 },
    '& > :last-child': { marginBottom: 0 },
    '& table': { borderCollapse: 'collapse', maxWidth: '100%' },
    '& td, & th': { border: `1px solid ${palette.divider}`, padding: '4px 8px' },
  })),
)

/** A text that may be HTML from anywhere: nothing in it can run, and its links open outside of the program. */
export function TextoHtml({ texto, alTocar, className = '' }: PropsTextoHtml) {
  const marco = useRef<HTMLDivElement>(null)
  const limpio = texto?.trim() ?? ''
  // Undefined stands for plain text. The test further down is against undefined, so HTML of which
  // sanitising leaves an empty string still takes the HTML branch.
  const html = useMemo(() => (pareceHtml(limpio) ? sanearHtml(limpio) : undefined), [limpio])

  // Pictures that lie on this device are read from there.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the pictures are those of `html`
  useEffect(() => {
    // The frame is missing when the text is empty, hence the empty list.
    for (const imagen of marco.current?.querySelectorAll('img') ?? []) {
      // A path written on the picture itself as `data-ruta` goes first; only without one is the
      // source asked for a copy. With neither, the picture keeps its `src`.
      const ruta = imagen.dataset.ruta ?? buscarOpcional('FuenteImagenes')?.copiaLocal(imagen.src)
      if (ruta) void ponerImagenLocal(imagen, ruta)
    }
  }, [html])

  // Has to stay below the hooks, which React needs in the same order on each render.
  if (!limpio) return null

  const pulsar = async (evento: MouseEvent) => {
    const enlace = (evento.target as Element).closest('a[href]')
    if (enlace) {
      // Must come before the `await`: by then the browser would already have followed the link.
      evento.preventDefault()
      const abierto = await abrirEnlaceExterno(enlace.getAttribute('href') ?? '')
      if (!abierto) mostrarAviso('Enlace', 'No se pudo abrir el enlace.')
    } else if (String(getSelection()) === '') await alTocar?.()
  }

  const comunes = { ref: marco, onClick: pulsar }
  if (html === undefined)
    return (
      <Marco {...comunes} className={`plano ${className}`}>
        {limpio}
      </Marco>
    )
  // Finds inline colours, `background-color:` included, as these may be unreadable on a dark
  // theme; the class has styles only there. The space at the end parts it from `className`.
  const colores = /style="[^"]*color:/.test(html) ? 'con-colores ' : ''
  // biome-ignore lint/security/noDangerouslySetInnerHtml: the one place where it is done, with sanitised HTML
  return <Marco {...comunes} className={colores + className} dangerouslySetInnerHTML={{ __html: html }} />
}
