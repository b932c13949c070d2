import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { FichaFiltro } from '#ui/lists/FichaFiltro'
import { fechaConDia } from '#ui/text/formato'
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
  const [primero, ultimo] = [fechaConDia(desde), fechaConDia(hasta)]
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
