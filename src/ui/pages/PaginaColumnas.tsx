import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type ReactNode, type RefObject, useEffect } from 'react'
import { useRuta } from '#nav/routes/pagina'
import { enfocarAlEmpezar } from '../fields/enfocarSiguiente'
import { senalarAjuste } from '../forms/senalarAjuste'
import { ANCHO_MAXIMO, ANCHO_MAXIMO_TRES, ANCHO_PAGINA, ANCHO_TRES, conDedo } from '../pantalla'
import { EncabezadoPagina, type PropsEncabezado } from './EncabezadoPagina'

export interface PropsPagina extends PropsEncabezado {
  /** Of `useFormulario`, where the page is a form. */
  marco?: RefObject<HTMLDivElement | null>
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

const ANCHO_UNA = 720

const Area = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  overflowY: 'auto',
  // Of a field that Tab or a saved form leads to, the label and what stands below it show, too.
  scrollPadding: '44px 0 28px',
  '& > .centro': { ...columna(12), maxWidth: ANCHO_MAXIMO, margin: '0 auto', padding: '12px 10px' },
  '& .columnas, & .columna': columna(12),
  // Right below the title, where all other pages begin.
  '&.una > .centro:not(:has([data-vacio]))': { maxWidth: ANCHO_UNA, margin: 0 },
  [`@media (min-width: ${ANCHO_PAGINA}px)`]: {
    '& > .centro': { padding: '12px 16px' },
    '& .columnas': { display: 'grid', gridTemplateColumns: 'var(--pesos)', alignItems: 'start', gap: 12 },
  },
  [`@media (min-width: ${ANCHO_TRES}px)`]: {
    // With one section in each column there is nothing for a third one.
    '&.dos:has(.columna > :nth-child(2))': {
      '& > .centro, & + footer > div': { maxWidth: ANCHO_MAXIMO_TRES },
      '& .columnas': { display: 'block', columns: 3, columnGap: 12 },
      '& .columna': { display: 'contents' },
      '& .columna > *': { breakInside: 'avoid', marginBottom: 12 },
    },
  },
})

type PropsColumnas = Omit<PropsPagina, keyof PropsEncabezado>

/** Sections in two columns where there is room, in one elsewhere; by itself the content of a tab. */
export const CuerpoColumnas = observer(function Cuerpo({
  marco,
  introduccion,
  columna1,
  columna2,
  barra,
  peso1 = 1,
  peso2 = 1,
}: PropsColumnas) {
  const pesos = `minmax(0, ${peso1}fr) minmax(0, ${peso2}fr)`
  // The setting that a search named.
  const { ajuste } = useRuta().consulta
  useEffect(() => {
    if (ajuste) senalarAjuste(ajuste)
  }, [ajuste])
  return (
    <>
      <Area className={columna2 ? 'dos' : 'una'}>
        <div className="centro" ref={marco}>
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
})

/** The page of a form or of settings. */
export function PaginaColumnas({
  marco,
  introduccion,
  columna1,
  columna2,
  barra,
  peso1,
  peso2,
  ...encabezado
}: PropsPagina) {
  // On a phone the keys would cover half of what there is to fill in.
  useEffect(() => {
    if (marco && !conDedo()) enfocarAlEmpezar(marco.current)
  }, [marco])
  return (
    <>
      <EncabezadoPagina {...encabezado} />
      <CuerpoColumnas
        marco={marco}
        introduccion={introduccion}
        columna1={columna1}
        columna2={columna2}
        barra={barra}
        peso1={peso1}
        peso2={peso2}
      />
    </>
  )
}
