/*
 * Asks for a PIN in a dialog, once for one that exists and twice for a new one. The digits live in
 * local state until the main button checks them; the dialog then either closes with the PIN or
 * marks the field at fault. Leaving it answers with undefined.
 */
import { useState } from 'react'
import { esPin } from '#data/secure/pin'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { CampoTexto } from '#ui/fields/CampoTexto'

interface SolicitudPin {
  titulo: string
  mensaje: string
  /** There is no "later". */
  obligatorio?: boolean
  /** One that exists is typed once; a new one twice. */
  existente?: boolean
  /** The word on the way out. */
  cancelar?: string
}

/**
 * Called without a PIN, cerrar means that the user left without giving one.
 */
interface PropsPin extends SolicitudPin {
  cerrar: (pin?: string) => void
}

function DialogoPin({ titulo, mensaje, obligatorio, existente, cancelar = 'Más tarde', cerrar }: PropsPin) {
  const [pin, setPin] = useState('')
  const [otra, setOtra] = useState('')
  // One message at most: each failed try replaces the whole object, so the other field's old error
  // goes away.
  const [falla, setFalla] = useState<{ pin?: string; otra?: string }>({})
  const guardar = () => {
    const bien = esPin(pin)
    // The length is checked before the repetition: "123" twice is refused although both match.
    if (bien && (existente || otra === pin)) return cerrar(pin)
    setFalla(
      bien
        ? { otra: 'La confirmación no coincide con el PIN' }
        : { pin: 'El PIN debe tener de 4 a 6 dígitos' },
    )
    // Nobody sees what is to be mended in it.
    if (!bien) setPin('')
    // The repetition is emptied after any failure. With "1234" and "1243" the first field keeps
    // its digits and only the second is typed again; with "123" both are emptied.
    setOtra('')
  }
  return (
    <MarcoDialogo
      titulo={titulo}
      icono="pin_outlined"
      cerrar={() => cerrar()}
      cancelar={cancelar}
      sinSalida={obligatorio}
      principal={{ etiqueta: existente ? 'Usar este PIN' : 'Guardar PIN', alPresionar: guardar }}
    >
      <div style={{ display: 'grid', gap: 12 }}>
        <div>{mensaje}</div>
        <CampoPin etiqueta="PIN (4 a 6 dígitos)" valor={pin} alCambiar={setPin} error={falla.pin} autoFocus />
        {!existente && (
          <CampoPin etiqueta="Confirmar PIN" valor={otra} alCambiar={setOtra} error={falla.otra} />
        )}
      </div>
    </MarcoDialogo>
  )
}

interface PropsCampoPin {
  etiqueta: string
  valor: string
  alCambiar: (valor: string) => void
  ayuda?: string
  error?: string
  autoFocus?: boolean
}

/** Up to six hidden digits. */
export const CampoPin = ({ error, ...campo }: PropsCampoPin) => (
  <CampoTexto
    {...campo}
    requerido
    tipo="pin"
    filtro={texto => texto.replace(/\D/g, '').slice(0, 6)}
    maximo={6}
    error={error || undefined}
    autocompletar="off"
  />
)

/** A PIN of four to six digits, or nothing. */
export const pedirPinEquipo = (solicitud: SolicitudPin): Promise<string | undefined> =>
  abrirDialogo<string>(cerrar => <DialogoPin {...solicitud} cerrar={cerrar} />)
