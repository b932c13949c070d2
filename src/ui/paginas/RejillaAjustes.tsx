import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { ANCHO_MAXIMO, ANCHO_PAGINA } from '#ui/pantalla'

interface PropsRejilla {
  /** Over the part that scrolls. */
  encabezado?: ReactNode
  /** First in the part that scrolls, over both columns. */
  introduccion?: ReactNode
  /** Sections. A narrow page shows the second column under the first. */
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

/** Sections in two columns where there is room, in one elsewhere. */
export function RejillaAjustes({
  encabezado,
  introduccion,
  columna1,
  columna2,
  barra,
  peso1 = 1,
  peso2 = 1,
}: PropsRejilla) {
  const pesos = `minmax(0, ${peso1}fr) minmax(0, ${peso2}fr)`
  return (
    <>
      {encabezado}
      <Area>
        <div className="centro">
          {introduccion}
          <div className="columnas" style={{ ['--pesos' as string]: pesos }}>
            <div className="columna">{columna1}</div>
            {columna2 && <div className="columna">{columna2}</div>}
          </div>
        </div>
      </Area>
      {barra}
    </>
  )
}
