import { useState } from 'react'
import { tienePinLaCuenta } from '#data/session/pinDeLaCuenta'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { Campo } from '#ui/forms/Campo'
import { escribirPinExistente } from '../pin/asegurarPinCuenta'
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

/** Without one on this device he may still have one, which another would take the place of. Nothing where he went back. */
async function usarElDeLaCuenta(): Promise<boolean | undefined> {
  const { token } = buscar('EstadoSesion')
  if (!token || !(await tienePinLaCuenta(token))) return false
  return elegirOpcion(
    'Tu cuenta ya tiene un PIN',
    [
      { valor: true, etiqueta: 'Usar ese PIN en este equipo', icono: 'pin_outlined' },
      {
        valor: false,
        etiqueta: 'Elegir otro PIN',
        detalle: 'Reemplaza al de tu cuenta: tus otros equipos también abrirán con el nuevo.',
        icono: 'password',
      },
    ],
    undefined,
    { inesperada: true },
  )
}

/** True when whoever works here has another PIN now. */
export async function abrirPinPropio(tiene: boolean): Promise<boolean> {
  const elDeLaCuenta = tiene ? false : await usarElDeLaCuenta()
  if (elDeLaCuenta === undefined) return false
  if (elDeLaCuenta) {
    await escribirPinExistente()
    return buscar('ServicioSesion').tienePin
  }
  const guardado = await abrirDialogo<true>(cerrar => <DialogoPinPropio tiene={tiene} cerrar={cerrar} />)
  if (guardado) mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN guardado en este equipo' })
  return guardado === true
}
