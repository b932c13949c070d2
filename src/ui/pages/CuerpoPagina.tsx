import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { ANCHO_MAXIMO, ANCHO_PAGINA, usePantallaAncha } from '../pantalla'

interface PropsCuerpo {
  /** Title and explanation stand in a line over the content where the page is wide. */
  titulo?: string
  subtitulo?: string
  children?: ReactNode
  anchoMaximo?: number
  /** False: the content fills a wide page, without title and limit. */
  marcoAncho?: boolean
}

const columna = { display: 'flex', flexDirection: 'column' } as const

/** Scrolls as a whole, unless its content is a list that scrolls by itself and so never gets taller than the page. */
const Area = styled('main')({
  ...columna,
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > .centro': { ...columna, flex: '1 0 auto', width: '100%', margin: '0 auto' },
  '& .contenido': { ...columna, flex: '1 0 auto' },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    '& > .marco': { padding: '12px 16px', gap: 12 },
    '& .de-que': { margin: 0, fontSize: 14 },
    '& .de-que > strong': { marginInlineEnd: 10 },
  },
})

/** The body of a list or overview page. */
export function CuerpoPagina({
  titulo = '',
  subtitulo = '',
  children,
  anchoMaximo = ANCHO_MAXIMO,
  marcoAncho = true,
}: PropsCuerpo) {
  const ancha = usePantallaAncha()
  const enmarcada = ancha && marcoAncho
  return (
    <Area>
      <div
        className={`centro${enmarcada ? ' marco' : ''}`}
        style={enmarcada ? { maxWidth: anchoMaximo } : undefined}
      >
        {enmarcada && `${titulo}${subtitulo}`.trim() && (
          <p className="de-que">
            {titulo && <strong>{titulo}</strong>}
            {subtitulo}
          </p>
        )}
        <div className="contenido">{children}</div>
      </div>
    </Area>
  )
}
