/*
 * Offers to call or write to whoever drives a vehicle. ContactoChofer finds the driver by the
 * vehicle's assignment and draws the buttons that accionesChofer describes; those are plain data,
 * so other places can show them in their own way. Both go through one check for a telephone
 * number.
 */
import { observer } from 'mobx-react-lite'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { abrirWhatsApp, llamar } from '#features/notifications/puertas'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { Boton } from '#ui/fields/Boton'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import type { Unidad } from '../ListaUnidades'

function telefonoDe(chofer: string): string {
  const usuarios = obtenerListaUsuarios()
  // An unknown user and one without a number both come out as '', which conTelefono takes as no
  // telephone.
  return usuarios.porUuid(usuarios.actual(chofer))?.telefono ?? ''
}

/** To reach who drives; without a telephone one reads how he can share it. */
export function accionesChofer(chofer: string, mensaje: string) {
  const conTelefono = (usar: (telefono: string) => unknown) => () => {
    // The number is looked up when the button is pressed, so one that was added after the buttons
    // were drawn is used.
    const telefono = telefonoDe(chofer)
    return telefono
      ? usar(telefono)
      : mostrarAviso('Flota', 'El operador no tiene teléfono registrado. Puede ponerlo en su perfil.')
  }
  return [
    { icono: 'call_outlined', etiqueta: 'Llamar', alPresionar: conTelefono(llamar) },
    {
      icono: 'chat_outlined',
      etiqueta: 'WhatsApp',
      alPresionar: conTelefono(telefono => abrirWhatsApp(telefono, mensaje)),
    },
  ]
}

export const ContactoChofer = observer(({ unidad }: { unidad: Unidad }) => {
  const chofer = obtenerListaAsignaciones().choferDe(unidad.idUuid)
  // Nothing is shown where nobody is assigned, or where the driver is the user himself.
  if (!chofer || obtenerListaUsuarios().esMio(chofer)) return null
  return (
    <div style={{ display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 8 }}>
      {accionesChofer(chofer, `Hola, te contacto por la unidad ${unidad.nombre}.`).map(accion => (
        <Boton key={accion.etiqueta} {...accion} />
      ))}
      {/* Not every till can call: somebody dials it. */}
      <span>{telefonoDe(chofer)}</span>
    </div>
  )
})
