/*
 * Shows a short code on the till's own screen and asks for it to be typed back. `pedirPermiso`
 * draws the code and opens the dialog; `useCodigo` holds what is typed and why it was refused. A
 * match closes the dialog with true, leaving the window closes it with false, and a wrong entry
 * keeps it open with an emptied field.
 */
import { CampoTexto } from '#ui/fields/CampoTexto'
import { MarcoAutorizacion } from './MarcoAutorizacion'
import type { SolicitudPermiso } from './pedirPermiso'
import { useCodigo } from './useCodigo'

interface PropsCodigo extends Required<SolicitudPermiso> {
  codigo: number
  /** It would have gone to the owner, and couldn't. */
  sinCamino: boolean
  /**
   * False or nothing makes `pedirPermiso` give no permission.
   */
  cerrar: (autorizado?: boolean) => void
}

/** The owner or manager stands here, reads the code and tells it to whoever types it. */
export function DialogoCodigoLocal({ titulo, lineas, mensaje, sinCamino, codigo, cerrar }: PropsCodigo) {
  const { codigo: escrito, rechazar, campo } = useCodigo()
  // Compared as numbers: an empty field counts as 0, which matches none of the two-digit codes.
  const validar = () => (Number(escrito) === codigo ? cerrar(true) : rechazar('Código incorrecto'))
  return (
    <MarcoAutorizacion
      titulo={titulo}
      lineas={lineas}
      cerrar={() => cerrar(false)}
      principal={{ etiqueta: 'Autorizar', alPresionar: validar }}
    >
      <div>
        {mensaje} El dueño o encargado lee el código y te lo confirma.
        {sinCamino && ' (Código local: sin destino o sin red.)'}
      </div>
      <div style={{ textAlign: 'center' }}>
        Código local
        <div style={{ fontSize: 44, fontWeight: 800, letterSpacing: 10, lineHeight: 1.2 }}>{codigo}</div>
      </div>
      <CampoTexto {...campo} tipo="cifras" etiqueta="Escribe el código" maximo={2} autoFocus />
    </MarcoAutorizacion>
  )
}
