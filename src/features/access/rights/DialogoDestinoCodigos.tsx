/*
 * Lets the owner set the phone, the mail and the preferred channel for authorization codes. The
 * form starts from a copy of the stored destination, follows it while the dialog is open, checks
 * that the chosen channel can be reached, and stores the phone in the shape numeroDeChat gives it.
 * A successful save hands true to the dialog's closing function, which then shows the notice.
 */
import { useEffect, useState } from 'react'
import {
  CANALES,
  destinoCodigos,
  fijarDestinoCodigos,
  numeroDeChat,
  SIN_MENSAJE,
} from '#business/consent/destinoCodigos'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Desplegable } from '#ui/fields/Desplegable'
import { opcionesDe } from '#ui/fields/opcionesDe'
import { soloDigitos } from '#ui/fields/textoCampo'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'
import { MarcoDeCampo } from '#ui/forms/MarcoDeCampo'

const nuevoFormulario = () =>
  new Formulario(
    { ...destinoCodigos() },
    {
      campos: {
        telefono: {
          etiqueta: 'Teléfono WhatsApp',
          pista: '10 dígitos; de otro país, con su lada',
          tipo: 'telefono',
          filtro: soloDigitos,
          maximo: 13,
          autoFocus: true,
        },
        correo: { etiqueta: 'Correo', tipo: 'correo', invalido: 'Escribe un correo electrónico válido' },
      },
      // What isn't there can't be the way. Without either, codes stand on the till's own screen.
      revisar: ({ telefono, correo, canal }) => {
        // Both empty is valid whatever the channel says, so this has to come before the checks on
        // the channel.
        if (!telefono && !correo) return undefined
        if (telefono && !numeroDeChat(telefono))
          return { campo: 'telefono', mensaje: 'Escribe los 10 dígitos del teléfono' }
        // A channel other than correo needs a phone, and one other than whatsapp needs a mail.
        // With a phone alone and correo chosen, the mail field gets the message; a channel that is
        // neither of the two needs both.
        if (!telefono && canal !== 'correo')
          return { campo: 'telefono', mensaje: 'Escribe el teléfono, o elige Correo' }
        if (!correo && canal !== 'whatsapp')
          return { campo: 'correo', mensaje: 'Escribe el correo, o elige WhatsApp' }
      },
      guardar: async destino => {
        await fijarDestinoCodigos({ ...destino, telefono: numeroDeChat(destino.telefono) ?? '' })
        // Tells a save from a mere closing, which reaches terminar without a value and shows no
        // notice.
        return true as const
      },
    },
  )

/** Who gets the codes by which a seller may do what he may not do alone. */
function DialogoDestinoCodigos({ cerrar }: { cerrar: () => void }) {
  const [formulario] = useState(nuevoFormulario)
  // On a new device it may arrive while this is open already.
  useEffect(() => formulario.seguir(destinoCodigos), [formulario])
  const terminar = (guardado?: true) => {
    if (guardado) mostrarBannerAviso({ titulo: 'Autorizaciones', mensaje: 'Destino de códigos guardado' })
    cerrar()
  }
  return (
    <DialogoFormulario
      de={formulario}
      titulo="Códigos de autorización"
      icono="verified_user_outlined"
      cerrar={terminar}
    >
      <div>
        Cuando alguien necesita tu permiso, el código llega aquí y tú se lo das. Sin teléfono ni correo, o sin
        internet, {SIN_MENSAJE}
      </div>
      <Campos de={formulario} nombres={['telefono', 'correo']} />
      <MarcoDeCampo de={formulario} campo="canal">
        {campo => <Desplegable {...campo} etiqueta="Canal preferido" opciones={opcionesDe(CANALES)} />}
      </MarcoDeCampo>
    </DialogoFormulario>
  )
}

export const abrirDestinoCodigos = () =>
  abrirDialogo(cerrar => <DialogoDestinoCodigos cerrar={() => cerrar()} />)
