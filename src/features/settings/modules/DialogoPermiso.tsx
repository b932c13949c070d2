import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'

export interface PreguntaPermiso {
  titulo: string
  /** One paragraph a line. */
  texto: string
  /** The word of the button that says yes. */
  si: string
  no?: string
}

/** Explains what the device is going to ask, before it does. */
export const DialogoPermiso = ({
  titulo,
  texto,
  si,
  no = 'Ahora no',
  cerrar,
}: PreguntaPermiso & { cerrar: (si?: boolean) => void }) => (
  <MarcoDialogo
    titulo={titulo}
    icono="verified_user_outlined"
    cancelar={no}
    cerrar={() => cerrar(false)}
    principal={{ etiqueta: si, alPresionar: () => cerrar(true) }}
  >
    <div style={{ whiteSpace: 'pre-line' }}>{texto}</div>
  </MarcoDialogo>
)
