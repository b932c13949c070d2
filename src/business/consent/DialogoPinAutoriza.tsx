/*
 * Lets somebody with a PIN on this till agree to what another person is about to do. The chosen
 * person and the typed PIN go to `probarPin`; success closes the dialog with that person's name,
 * which `pedirPermiso` puts into the permission. A refusal empties the field and leaves the dialog
 * open for another try.
 */
import { useState } from 'react'
import { esPin } from '#data/secure/pin'
import { probarPin, textoPinRechazado } from '#data/session/probarPin'
import { CampoPin } from '#ui/dialogs/questions/DialogoPin'
import { Desplegable } from '#ui/fields/Desplegable'
import { MarcoAutorizacion } from './MarcoAutorizacion'
import type { SolicitudPermiso } from './pedirPermiso'
import type { QuienAutoriza } from './quienesAutorizan'
import { useCodigo } from './useCodigo'

interface PropsPin extends Required<SolicitudPermiso> {
  /**
   * Must not be empty, as the first one is chosen at the start; `pedirPermiso` opens this dialog
   * only when there is somebody.
   */
  personas: readonly QuienAutoriza[]
  /**
   * Called without a name when the window is left, which means no consent.
   */
  cerrar: (autorizo?: string) => void
}

/** The owner or manager stands here and types his own PIN: nobody else can. */
export function DialogoPinAutoriza({ titulo, lineas, mensaje, personas, cerrar }: PropsPin) {
  const [usuario, setUsuario] = useState(personas[0]!.usuario)
  const { codigo: pin, rechazar, campo } = useCodigo()
  // Always found while `personas` stays the same: `usuario` is either the first one or an option
  // made from this list.
  const { nombre } = personas.find(uno => uno.usuario === usuario)!
  const validar = async () => {
    // Enter, pressed before anybody has typed, is no wrong PIN: too many of those lock its owner out.
    if (!esPin(pin)) return rechazar('El PIN debe tener de 4 a 6 dígitos')
    const prueba = await probarPin(usuario, pin)
    if (prueba.bien) return cerrar(nombre)
    rechazar(textoPinRechazado(prueba.espera, 'PIN incorrecto'))
  }
  return (
    <MarcoAutorizacion
      titulo={titulo}
      lineas={lineas}
      cerrar={() => cerrar()}
      principal={{ etiqueta: 'Autorizar', alPresionar: validar }}
    >
      <div>
        {mensaje} {personas.length > 1 ? 'Quien puede hacerlo' : nombre} escribe aquí su PIN.
      </div>
      {personas.length > 1 && (
        <Desplegable
          etiqueta="Quién autoriza"
          valor={usuario}
          opciones={personas.map(uno => ({ valor: uno.usuario, etiqueta: uno.nombre }))}
          alCambiar={setUsuario}
        />
      )}
      <CampoPin {...campo} etiqueta="PIN" autoFocus />
    </MarcoAutorizacion>
  )
}
