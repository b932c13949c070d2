/*
 * Lists the given conditions and answers 'usar', 'cambiar' or, when closed, nothing. A leading
 * asterisk is cut for display, since the list has its own bullets: '* Anticipo' reads 'Anticipo'.
 * The full text is also the key of its entry, so no two conditions may be equal.
 */
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

interface PropsCondiciones {
  condiciones: readonly string[]
  cerrar: (eleccion?: 'usar' | 'cambiar') => void
}

/** What customers will read under each quote, before the first one gets it. */
export const DialogoCondiciones = ({ condiciones, cerrar }: PropsCondiciones) => (
  <MarcoDialogo
    titulo="Condiciones de tus cotizaciones"
    subtitulo="Todas tus cotizaciones dirán esto al cliente:"
    icono="request_quote_outlined"
    ancho={520}
    cerrar={() => cerrar()}
    principal={{ etiqueta: 'Usar estas', alPresionar: () => cerrar('usar') }}
    otras={[{ etiqueta: 'Cambiarlas', icono: 'edit_outlined', alPresionar: () => cerrar('cambiar') }]}
  >
    <ul style={{ margin: 0, paddingLeft: 20 }}>
      {condiciones.map(condicion => (
        <li key={condicion}>{condicion.replace(/^\* */, '')}</li>
      ))}
    </ul>
  </MarcoDialogo>
)
