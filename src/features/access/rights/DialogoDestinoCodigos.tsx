import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { leerTexto } from '#data/database/valores'
import { buscar } from '#registry'
import { Campo } from '#ui/campos/Campo'
import { Formulario } from '#ui/campos/Formulario'
import { useFormulario } from '#ui/campos/useFormulario'
import { mostrarBannerAviso } from '#ui/dialogos/avisos'
import { abrirDialogo } from '#ui/dialogos/dialogos'
import { MarcoDialogo } from '#ui/dialogos/MarcoDialogo'

const CLAVE = 'autorizaciones'

function nuevoFormulario() {
  const configuracion = buscar('ConfiguracionNegocio')
  const { telefono, correo } = configuracion.valorDe(CLAVE) ?? {}
  return new Formulario(
    { telefono: leerTexto(telefono), correo: leerTexto(correo) },
    {
      revisar: datos => {
        if (datos.telefono.replace(/\D/g, '').length !== 10)
          return { campo: 'telefono', mensaje: 'Escribe los 10 dígitos del teléfono' }
        if (datos.correo.trim() && !/^[^\s@]+@[^\s@]+\.[^\s@]{2,}$/.test(datos.correo.trim()))
          return { campo: 'correo', mensaje: 'Escribe un correo electrónico válido' }
      },
      guardar: async datos => {
        const limpios = { telefono: datos.telefono.replace(/\D/g, ''), correo: datos.correo.trim() }
        await configuracion.fijar(CLAVE, { ...limpios, canal_preferido: 'whatsapp' })
        await buscar('PreferenciasApp').cambiar({
          autorizacionesTelefono: limpios.telefono,
          autorizacionesCorreo: limpios.correo,
        })
        return true
      },
    },
  )
}

/** Who gets the codes by which a seller may do what he may not do alone. */
const DialogoDestinoCodigos = observer(({ cerrar }: { cerrar: () => void }) => {
  const [formulario] = useState(nuevoFormulario)
  const { marco, guardar, salir } = useFormulario(formulario, {
    cerrar,
    alGuardar: () => {
      mostrarBannerAviso({ titulo: 'Guardado', mensaje: 'Los códigos llegarán a ese teléfono o correo.' })
      cerrar()
    },
  })
  return (
    <MarcoDialogo
      titulo="Códigos de autorización"
      icono="verified_user_outlined"
      cerrar={salir}
      principal={{ etiqueta: 'Guardar', alPresionar: guardar }}
    >
      <div ref={marco} style={{ display: 'grid', gap: 12 }}>
        <div>
          Cuando un vendedor necesita tu permiso y lo pide por mensaje, el código llega aquí y tú se lo das.
        </div>
        <Campo
          de={formulario}
          campo="telefono"
          etiqueta="Teléfono (WhatsApp)"
          pista="10 dígitos"
          tipo="telefono"
          requerido
          autoFocus
        />
        <Campo de={formulario} campo="correo" etiqueta="Correo (opcional)" tipo="correo" />
      </div>
    </MarcoDialogo>
  )
})

export const abrirDestinoCodigos = () =>
  abrirDialogo(cerrar => <DialogoDestinoCodigos cerrar={() => cerrar()} />)
