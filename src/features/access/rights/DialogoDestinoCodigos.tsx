import { useState } from 'react'
import { leerTexto } from '#data/database/valores'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Campos } from '#ui/forms/Campos'
import { Formulario } from '#ui/forms/Formulario'

const CLAVE = 'autorizaciones'

function nuevoFormulario() {
  const configuracion = buscar('ConfiguracionNegocio')
  const { telefono, correo } = configuracion.valorDe(CLAVE) ?? {}
  return new Formulario(
    { telefono: leerTexto(telefono), correo: leerTexto(correo) },
    {
      campos: {
        telefono: {
          etiqueta: 'Teléfono (WhatsApp)',
          pista: '10 dígitos',
          tipo: 'telefono',
          obligatorio: 'Escribe los 10 dígitos del teléfono',
          invalido: 'Escribe los 10 dígitos del teléfono',
          autoFocus: true,
        },
        correo: {
          etiqueta: 'Correo (opcional)',
          tipo: 'correo',
          invalido: 'Escribe un correo electrónico válido',
        },
      },
      guardar: async ({ telefono, correo }) => {
        await configuracion.fijar(CLAVE, { telefono, correo, canal_preferido: 'whatsapp' })
        await buscar('PreferenciasApp').cambiar({
          autorizacionesTelefono: telefono,
          autorizacionesCorreo: correo,
        })
        return true as const
      },
    },
  )
}

/** Who gets the codes by which a seller may do what he may not do alone. */
function DialogoDestinoCodigos({ cerrar }: { cerrar: () => void }) {
  const [formulario] = useState(nuevoFormulario)
  const terminar = (guardado?: true) => {
    if (guardado)
      mostrarBannerAviso({ titulo: 'Guardado', mensaje: 'Los códigos llegarán a ese teléfono o correo.' })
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
        Cuando un vendedor necesita tu permiso y lo pide por mensaje, el código llega aquí y tú se lo das.
      </div>
      <Campos de={formulario} nombres={['telefono', 'correo']} />
    </DialogoFormulario>
  )
}

export const abrirDestinoCodigos = () =>
  abrirDialogo(cerrar => <DialogoDestinoCodigos cerrar={() => cerrar()} />)
