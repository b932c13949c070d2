/*
 * Tells where authorization codes go and offers to change it. Both the sentence and the label of
 * the button depend on whether there is a destination now.
 */
import { observer } from 'mobx-react-lite'
import {
  destinoCodigos,
  eligeDestinoCodigos,
  SIN_MENSAJE,
  textoDestino,
} from '#business/consent/destinoCodigos'
import { buscar } from '#registry'
import { Boton } from '#ui/fields/Boton'
import { Seccion } from '#ui/pages/Seccion'

/** Where the codes go by which the owner agrees to what his sellers may not do alone. */
export const SeccionAutorizaciones = observer(() => {
  // Without a destination the text falls back on SIN_MENSAJE, and the button says to choose one
  // instead of updating it.
  const destino = textoDestino(destinoCodigos())
  // Without an account nothing could be sent.
  const conCuenta = buscar('EstadoSesion').token !== undefined
  // The button needs both an account and eligeDestinoCodigos; its dialog is loaded only when
  // pressed.
  return (
    <Seccion
      titulo="Autorizaciones (precio, crédito, costos)"
      icono="verified_user_outlined"
      subtitulo="Destino al que llegan los códigos de autorización de vendedores."
    >
      <div>
        {destino ? `Los códigos llegan a ${destino}.` : `Lo que un vendedor no puede solo, ${SIN_MENSAJE}`}
        {!conCuenta && ' Con una cuenta en la nube te llega un código por WhatsApp o correo.'}
      </div>
      {conCuenta && eligeDestinoCodigos() && (
        <Boton
          icono="edit_outlined"
          variante="tonal"
          etiqueta={destino ? 'Actualizar destino' : 'Elegir destino'}
          alPresionar={async () =>
            (await import('#features/access/rights/DialogoDestinoCodigos')).abrirDestinoCodigos()
          }
        />
      )}
    </Seccion>
  )
})
