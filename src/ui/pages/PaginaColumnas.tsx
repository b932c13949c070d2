import { styled } from '@mui/material/styles'
import type { ReactNode, Ref } from 'react'
import { ANCHO_MAXIMO, ANCHO_PAGINA } from '../pantalla'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'

export interface PropsPagina extends PropsEncabezado {
  /** Of `useFormulario`, where the page is a form. */
  marco?: Ref<HTMLDivElement>
  /** First in the part that scrolls, over both columns. */
  introduccion?: ReactNode
  /** Sections. A narrow page shows the second column under the first; alone, the first one isn't too wide to read. */
  columna1: ReactNode
  columna2?: ReactNode
  /** Stays at the lower edge: a `BarraAccionesInferior`. */
  barra?: ReactNode
  peso1?: number
  peso2?: number
}

const columna = (gap: number) => ({ display: 'flex', flexDirection: 'column', gap, minWidth: 0 }) as const

const Area = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  '& > .centro': { ...columna(16), maxWidth: ANCHO_MAXIMO, margin: '0 auto', padding: 16 },
  '& .columnas, & .columna': columna(14),
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    '& > .centro': { padding: '16px 12px' },
    '& .columnas': { display: 'grid', gridTemplateColumns: 'var(--pesos)', alignItems: 'start', gap: 16 },
    '& .columna': columna(16),
  },
})

const ANCHO_UNA = 960

/** The page of a form or of settings: sections in two columns where there is room, in one elsewhere. */
export function PaginaColumnas({
  marco,
  introduccion,
  columna1,
  columna2,
  barra,
  peso1 = 1,
  peso2 = 1,
  ...encabezado
}: PropsPagina) {
  const pesos = `minmax(0, ${peso1}fr) minmax(0, ${peso2}fr)`
  return (
    <>
      <EncabezadoPagina {...encabezado} />
      <Area>
        <div className="centro" ref={marco} style={columna2 ? undefined : { maxWidth: ANCHO_UNA }}>
          {introduccion}
          <div className="columnas" style={{ ['--pesos' as string]: columna2 ? pesos : 'minmax(0, 1fr)' }}>
            <div className="columna">{columna1}</div>
            {columna2 && <div className="columna">{columna2}</div>}
          </div>
        </div>
      </Area>
      {barra}
    </>
  )
}
