import { useState } from 'react'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { Campo } from '#ui/forms/Campo'
import { formularioPin } from './formulariosPerfil'

interface PropsPinPropio {
  tiene: boolean
  cerrar: (guardado?: true) => void
}

function DialogoPinPropio({ tiene, cerrar }: PropsPinPropio) {
  const [formulario] = useState(() => formularioPin(tiene))
  const secreto = {
    de: formulario,
    tipo: 'pin',
    requerido: true,
    autocompletar: 'off',
    filtro: (texto: string) => texto.replace(/\D/g, '').slice(0, 6),
  } as const
  return (
    <DialogoFormulario
      de={formulario}
      titulo={tiene ? 'Cambiar PIN' : 'Crear PIN'}
      icono="pin_outlined"
      etiqueta="Guardar PIN"
      secreto
      cerrar={cerrar}
    >
      {tiene && <Campo {...secreto} campo="actual" etiqueta="PIN actual" autoFocus />}
      <Campo {...secreto} campo="nuevo" etiqueta="Nuevo PIN" ayuda="De 4 a 6 dígitos" autoFocus={!tiene} />
      <Campo {...secreto} campo="confirmar" etiqueta="Confirmar nuevo PIN" />
    </DialogoFormulario>
  )
}

/** True when whoever works here has another PIN now. */
export async function abrirPinPropio(tiene: boolean): Promise<boolean> {
  const guardado = await abrirDialogo<true>(cerrar => <DialogoPinPropio tiene={tiene} cerrar={cerrar} />)
  if (guardado) mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN guardado en este equipo' })
  return guardado === true
}
