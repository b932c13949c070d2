/*
 * Shows a strip that says how an update stands: failed, ready to start, or still coming in. The
 * running service comes out of the observable box enMarcha, queDice turns its state into a text
 * with an optional button or progress, and the component draws that. As an observer it draws again
 * when a value it has read changes, so the service never has to call it.
 */
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { Icono } from '#ui/text/Icono'
import { enMarcha, type ServicioActualizaciones } from './ServicioActualizaciones'

const Franja = styled('div')({
  flexShrink: 0,
  background: '#0b7285',
  color: '#fff',
  fontSize: 13,
  '& > div': { display: 'flex', alignItems: 'center', justifyContent: 'center', gap: 8, minHeight: 28 },
  '&.falla': { background: '#b91c1c' },
  '& .MuiButton-root': { minHeight: 0, padding: '2px 10px' },
  '& .MuiLinearProgress-root': { height: 2 },
})

/** What there is to say; a look that nobody asked for, and that found nothing or nobody, is no news. */
function queDice({ nueva, listo, descargando, versionRemota }: ServicioActualizaciones) {
  // Asked before the rest, so that a failed fetch offers the retry and the red strip whatever its
  // progress was.
  if (nueva?.fallida) return { texto: 'No se pudo actualizar la app', boton: 'Reintentar', falla: true }
  if (listo)
    return {
      texto: versionRemota
        ? `Nueva versión disponible: ${versionRemota}`
        : 'Hay una nueva versión disponible',
      boton: 'Actualizar',
    }
  // A fraction from 0 to 1: 0.426 reads as " 43%". At 0 the text has no figure, and the bar below
  // gets undefined instead of 0.
  const avance = nueva?.avance ?? 0
  const porciento = avance > 0 ? ` ${Math.round(avance * 100)}%` : ''
  return descargando ? { texto: `Predescargando actualización…${porciento}`, avance } : undefined
}

/** Over every page, for as long as a new version comes in or waits. */
export const AvisoActualizacion = observer(() => {
  const servicio = enMarcha.get()
  const dice = servicio && queDice(servicio)
  // Covers both a service that hasn't started yet and one that has no news.
  if (!dice) return null
  const { texto, boton, falla, avance } = dice
  // The button gets actualizarAhora without its object; that works because the service binds its
  // methods to itself.
  return (
    <Franja role="status" className={falla ? 'falla' : undefined}>
      <div>
        {boton ? (
          <Icono nombre="system_update" tamano={16} />
        ) : (
          <CircularProgress size={14} color="inherit" />
        )}
        {texto}
        {boton && (
          <Boton variante="texto" color="#fff" etiqueta={boton} alPresionar={servicio.actualizarAhora} />
        )}
      </div>
      {avance !== undefined && (
        <BarraAvance etiqueta={texto} color="inherit" fraccion={avance || undefined} />
      )}
    </Franja>
  )
})
