/*
 * Shows how the app's update stands and offers the one button that searches or installs. On
 * opening, the card asks the service to look for a version; the service's state then decides text,
 * sign, tone and button label through the small functions here, and the observer redraws as it
 * changes.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { buscarOpcional } from '#registry'
import type { ServicioActualizaciones } from '#system/updates/ServicioActualizaciones'
import { BarraAvance } from '#ui/dialogs/BarraAvance'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'
import { LineaEstado } from './LineaEstado'

/**
 * The order matters, as several flags can hold at once: a finished download wins over a failed
 * update, and that over a running download. With a new version known but none of these flags set,
 * the later cases still apply.
 */
function estadoDe({ nueva, listo, descargando, buscando, falla }: ServicioActualizaciones): string {
  if (listo) return 'Predescarga lista — se actualizará la app'
  if (nueva?.fallida) return 'Nueva versión: no se pudo actualizar'
  if (descargando) return 'Nueva versión: predescargando'
  if (buscando) return 'Comprobando…'
  return falla ? 'No se pudo comprobar la actualización' : 'App al día'
}

/**
 * A known version keeps its own sign even while a search runs or after one failed.
 */
function signoDe({ nueva, buscando, falla }: ServicioActualizaciones): string {
  if (nueva) return 'system_update'
  if (buscando) return 'sync'
  return falla ? 'error_outline' : 'check_circle'
}

function botonDe({ nueva, listo, descargando }: ServicioActualizaciones): string {
  if (listo) return 'Instalar ahora'
  if (descargando) return avanceDe(nueva)
  return nueva?.fallida ? 'Actualizar ahora' : 'Buscar e instalar si hay nueva'
}

/**
 * Progress is a fraction: 0.424 gives "42%". At zero, or with no version given, the percentage is
 * left out.
 */
const avanceDe = ({ avance = 0 } = {}) =>
  avance ? `Predescargando… ${Math.round(avance * 100)}%` : 'Predescargando…'

/** Nothing where somebody else sees to new versions. */
export const TarjetaActualizacion = observer(() => {
  // Looked up before the effect, and the effect stands before the early return, so that the hooks
  // run in the same order with or without the service.
  const c = buscarOpcional('ServicioActualizaciones')
  // Whoever opens this wants to know how it is now, not how it was at the last look.
  useEffect(() => void c?.buscarActualizacion(), [c])
  // The card is left out where no update service is registered.
  if (!c) return null
  return (
    <Seccion
      titulo="Actualización de la app"
      subtitulo="Verifica si hay una versión más reciente."
      icono="system_update_outlined"
    >
      <LineaEstado
        tono={c.falla || c.nueva?.fallida ? 'mal' : c.nueva ? 'falta' : 'bien'}
        icono={signoDe(c)}
        titulo={estadoDe(c)}
        detalle={`Instalada: ${c.versionInstalada} · Disponible: ${c.versionRemota ?? (c.buscando ? 'Consultando…' : '—')}`}
      />
      {c.descargando && <BarraAvance etiqueta={avanceDe(c.nueva)} fraccion={c.nueva?.avance || undefined} />}
      <Boton
        etiqueta={botonDe(c)}
        icono="system_update_outlined"
        deshabilitado={c.buscando || c.descargando}
        alPresionar={c.actualizarAhora}
      />
    </Seccion>
  )
})
