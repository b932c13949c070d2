/*
 * Draws the chips that choose the days of a report, and beside them the days that the choice comes
 * to. It keeps no state: a tap goes to `elegir` of the shared period, and as an observer the bar
 * is drawn again once its key or days change. The first of those days also goes to the reader of
 * sold lines, and what it has to say, if anything, takes a row of its own.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { hoy } from '#ui/hoy'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { fechaConAnio, fechaConDia } from '#ui/text/formato'
import { obtenerPeriodoReportes, PERIODOS_REPORTE } from './PeriodoReportes'

const Barra = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  flexWrap: 'wrap',
  alignItems: 'center',
  gap: 8,
  '& .dias': { marginLeft: 'auto', fontSize: 13, color: palette.text.secondary },
  '& .lectura': { flexBasis: '100%', fontSize: 14 },
}))

/** The days of a report, one tap away. */
export const BarraPeriodo = observer(() => {
  const periodo = obtenerPeriodoReportes()
  const { desde, hasta } = periodo.dias
  const lectura = obtenerLineasVendidas().avisoLectura(desde)
  // Whoever asks for last year must not take it for this one.
  const deOtroAnio = desde.getFullYear() !== hoy().getFullYear()
  // Both ends go through the same formatter, so a single day, as with `ayer`, gives two equal
  // texts and is written once.
  const [primero, ultimo] = [desde, hasta].map(deOtroAnio ? fechaConAnio : fechaConDia)
  return (
    <Barra role="toolbar" aria-label="Periodo">
      {Object.entries(PERIODOS_REPORTE).map(([clave, etiqueta]) => (
        <FichaFiltro
          key={clave}
          etiqueta={etiqueta}
          activo={periodo.clave === clave}
          alCambiar={() => void periodo.elegir(clave as keyof typeof PERIODOS_REPORTE)}
        />
      ))}
      <span className="dias">{primero === ultimo ? primero : `${primero} a ${ultimo}`}</span>
      {lectura && (
        <span className="lectura" role="status">
          {lectura}
        </span>
      )}
    </Barra>
  )
})
