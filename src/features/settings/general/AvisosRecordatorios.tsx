/*
 * Lets the user choose, try and, on a touch device, add vibration to the sound of reminders. The
 * choices are written to PreferenciasApp, and the component observes it, so a change made here or
 * by the file picker shows up without local state. A separate row above asks for the notification
 * permission for as long as it isn't granted.
 */
import { observer } from 'mobx-react-lite'
import { useEffect, useState } from 'react'
import {
  elegirTonoPropio,
  probarRecordatorio,
  TONOS,
  type TonoRecordatorio,
} from '#features/notifications/tonos'
import type { EstadoPermiso } from '#platform/PermisosDispositivo'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { intentar } from '#ui/dialogs/intentar'
import { Desplegable, type OpcionDesplegable } from '#ui/fields/Desplegable'
import { Interruptor } from '#ui/fields/Interruptor'
import { conDedo } from '#ui/pantalla'
import { FilaOpcion } from '../FilaOpcion'
import { asegurarPermiso } from '../modules/permisosDispositivo'

const ELEGIR = 'elegir'
/**
 * Takes the place of the usual help text when the platform reports sinPrograma.
 */
const CERRADA =
  'Si instalas Tiendora en este teléfono, te recuerda también cerrada, cuando el sistema la deja.'
type Opcion = OpcionDesplegable<TonoRecordatorio | typeof ELEGIR>

/** Whether the device may show them: without that they appear in the program alone. */
function PermisoNotificaciones() {
  // Starts as granted so that the row doesn't flash up before the platform has answered.
  const [estado, setEstado] = useState<EstadoPermiso>('concedido')
  // Runs on mount and again after each request, because the state kept here doesn't follow the
  // device by itself.
  const mirar = async () => setEstado(await plataforma().permisos.estado('notificaciones'))
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, and after each change
  useEffect(() => void mirar(), [])
  if (estado === 'concedido') return null
  return (
    <FilaOpcion
      icono="notifications_off_outlined"
      titulo="Permitir notificaciones"
      detalle="Este equipo aún no las muestra: los recordatorios solo se ven dentro de Tiendora."
      alPresionar={async () => {
        // The request has to finish before the state is read again. If it was granted, the row
        // then disappears.
        await asegurarPermiso('notificaciones')
        await mirar()
      }}
    />
  )
}

/** How reminders sound on this device. */
export const AvisosRecordatorios = observer(({ titulo, detalle }: { titulo: string; detalle: string }) => {
  const preferencias = buscar('PreferenciasApp')
  const { agendaTono, agendaTonoRuta, agendaTonoNombre, agendaVibrar } = preferencias
  // The user's own file is offered only once a path is saved. A file without a saved name appears
  // as "Tono elegido".
  const propio: Opcion[] = agendaTonoRuta
    ? [{ valor: 'personalizado', etiqueta: agendaTonoNombre || 'Tono elegido', detalle: 'Tu archivo' }]
    : []
  // The first entry is an action and not a tone. After it come the user's own file, if there is
  // one, and the built-in tones in the order of TONOS.
  const opciones: Opcion[] = [
    { valor: ELEGIR, etiqueta: 'Elegir tono…', detalle: 'Un archivo de este equipo', icono: 'library_music' },
    ...propio,
    ...Object.entries(TONOS).map(([valor, { etiqueta, detalle }]) => ({
      valor: valor as TonoRecordatorio,
      etiqueta,
      // A phone still shakes for it.
      detalle: valor === 'silencio' && conDedo() ? 'Solo vibración si está activa' : detalle,
    })),
  ]
  // ELEGIR must not be saved as agendaTono, so it opens the file choice instead. Any other value
  // is a tone and is stored directly.
  const elegir = async (tono: Opcion['valor']) =>
    tono === ELEGIR ? elegirTonoPropio() : preferencias.cambiar({ agendaTono: tono })
  return (
    <div style={{ display: 'grid', gap: 8 }}>
      <PermisoNotificaciones />
      <Desplegable
        etiqueta={titulo}
        ayuda={plataforma().notificaciones.sinPrograma ? CERRADA : detalle}
        valor={agendaTono}
        opciones={opciones}
        alCambiar={tono => void intentar(elegir, tono)}
      />
      <FilaOpcion
        icono="play_circle_outlined"
        titulo="Probar tono"
        detalle="Muestra un recordatorio como los de verdad"
        alPresionar={probarRecordatorio}
      />
      {conDedo() && (
        <Interruptor
          etiqueta="Vibrar en avisos"
          detalle="Además del tono, vibra con cada recordatorio"
          valor={agendaVibrar}
          alCambiar={valor => preferencias.cambiar({ agendaVibrar: valor })}
        />
      )}
    </div>
  )
})
