import { useState } from 'react'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { Boton } from '#ui/fields/Boton'
import { CampoTexto } from '#ui/fields/CampoTexto'
import type { CodigoEnviado } from './CodigoEnviado'
import { MarcoAutorizacion } from './MarcoAutorizacion'
import type { SolicitudPermiso } from './pedirPermiso'
import { useCodigo } from './useCodigo'

const CIFRAS = 4

interface PropsCodigo extends Required<SolicitudPermiso> {
  codigo: CodigoEnviado
  /** Somebody who may do it has a PIN on this till. */
  conPin: boolean
  cerrar: (autorizado?: boolean | 'sinCamino') => void
}

/**
 * The owner gets a code as a message and passes it on to whoever asks. Who stands here herself needs none, and where
 * the shop has no messages left it is the only way.
 */
export function DialogoCodigoEnviado({ titulo, lineas, mensaje, codigo, conPin, cerrar }: PropsCodigo) {
  const { codigo: escrito, rechazar, campo } = useCodigo()
  const [envio, setEnvio] = useState<{ bien: boolean; texto: string }>()
  // Whoever has it from the first message can say it, whatever became of the second one.
  const [salio, setSalio] = useState(false)
  const enviar = async () => {
    const hecho = await codigo.enviar([titulo, lineas.join(' · ')])
    if (!(hecho || salio)) return cerrar('sinCamino')
    setEnvio(hecho ?? { bien: false, texto: 'No se pudo enviar el código.' })
    if (hecho?.bien) setSalio(true)
  }
  const validar = async () => {
    // Half a code uses up none of the few tries that it has.
    const prueba = escrito.length === CIFRAS ? await codigo.probar(escrito) : 'mal'
    if (prueba === 'mal') return rechazar('Código incorrecto')
    if (prueba === 'agotado')
      mostrarAviso(
        'Código incorrecto',
        'Se acabaron los intentos con ese código. Pide la autorización otra vez.',
      )
    cerrar(prueba === 'bien')
  }
  return (
    <MarcoAutorizacion
      titulo={titulo}
      lineas={lineas}
      cerrar={() => cerrar(false)}
      principal={{ etiqueta: 'Validar', alPresionar: validar, deshabilitada: !salio }}
      otras={[
        conPin && {
          icono: 'pin_outlined',
          etiqueta: 'Autorizar con PIN',
          alPresionar: () => cerrar('sinCamino'),
        },
      ]}
    >
      <div>
        {mensaje} El dueño recibe un código en {codigo.destino} y te lo da.
      </div>
      <Boton
        icono="send"
        variante="tonal"
        etiqueta={envio?.bien ? 'Reenviar código' : 'Enviar código'}
        alPresionar={enviar}
        autoFocus
      />
      {envio && (
        <div role="status">
          <CajaAviso tono={envio.bien ? 'exito' : 'error'}>{envio.texto}</CajaAviso>
        </div>
      )}
      <CampoTexto
        {...campo}
        // Once it is sent, what comes next is typing it.
        key={`${salio}`}
        autoFocus={salio}
        tipo="cifras"
        etiqueta={`Código de ${CIFRAS} dígitos`}
        maximo={CIFRAS}
        autocompletar="one-time-code"
      />
    </MarcoAutorizacion>
  )
}
