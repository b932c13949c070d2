/*
 * Shows a period as two read-only date fields below a row of chips, and keeps none of it itself:
 * `periodo` comes in from the parent, and each choice goes back through `alCambiar` as a whole
 * period. A chip reports its period at once, while a field first waits for the date dialog.
 */
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { elegirFecha } from '../dialogs/dialogos'
import { conDesde, dentroDe, periodosRapidos } from '../dialogs/periodos'
import type { OpcionesFecha, Periodo } from '../dialogs/preguntas'
import { fechaCorta } from '../text/formato'
import { Icono } from '../text/Icono'
import { CampoTexto } from './CampoTexto'

interface PropsElector {
  periodo: Periodo
  alCambiar: (periodo: Periodo) => void
  limites?: Pick<OpcionesFecha, 'desde' | 'hasta'>
}

const Marco = styled('div')({
  display: 'grid',
  gridTemplateColumns: '1fr 1fr',
  gap: 12,
  '& .rapidos': { gridColumn: '1 / -1', display: 'flex', flexWrap: 'wrap', gap: 8 },
})

/** From and to, with the usual periods one tap away. */
export function ElectorPeriodo({ periodo, alCambiar, limites }: PropsElector) {
  const { desde, hasta } = periodo
  const elegirDesde = async () => {
    const dia = await elegirFecha({ titulo: 'Desde', ...limites, inicial: desde })
    // No day means no change. The start is picked without regard to `hasta`, so it may fall after
    // the current end; that is why `conDesde` gets the whole period and not just the day.
    if (dia) alCambiar(conDesde(periodo, dia))
  }
  const elegirHasta = async () => {
    // Order matters: `desde` after the spread replaces the one in `limites`. With a limit of 1
    // March and a start of 10 March, the dialog gets 10 March.
    const dia = await elegirFecha({ titulo: 'Hasta', ...limites, desde, inicial: hasta })
    if (dia) alCambiar({ desde, hasta: dia })
  }
  return (
    <Marco>
      <div className="rapidos">
        {Object.entries(periodosRapidos(new Date())).map(([nombre, entero]) => {
          const rapido = dentroDe(entero, limites)
          // The plus turns each date into milliseconds; `===` on two `Date` objects would compare
          // identity. Both ends must match exactly, time of day included.
          const puesto = +rapido.desde === +desde && +rapido.hasta === +hasta
          return (
            <Chip
              key={nombre}
              {...marca('boton', nombre)}
              label={nombre}
              color={puesto ? 'primary' : 'default'}
              aria-pressed={puesto}
              data-elegido={puesto || undefined}
              onClick={() => alCambiar(rapido)}
            />
          )
        })}
      </div>
      <CampoTexto
        etiqueta="Desde"
        final={<Icono nombre="calendar_today_outlined" tamano={18} />}
        valor={fechaCorta(desde)}
        soloLectura
        alTocar={elegirDesde}
      />
      <CampoTexto
        etiqueta="Hasta"
        final={<Icono nombre="calendar_today_outlined" tamano={18} />}
        valor={fechaCorta(hasta)}
        soloLectura
        alTocar={elegirHasta}
      />
    </Marco>
  )
}
