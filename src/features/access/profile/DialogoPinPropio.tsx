/*
 * Creates or changes the PIN of whoever works here. `abrirPinPropio` first settles whether his
 * account already has one that this device lacks, and then either has him type that one or opens
 * the form. Checks and saving belong to `formularioPin`; the dialog lays out its fields.
 */
import { useState } from 'react'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { DialogoFormulario } from '#ui/dialogs/DialogoFormulario'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { Campo } from '#ui/forms/Campo'
import { cuentaTienePin, escribirPinExistente } from '../pin/asegurarPinCuenta'
import { formularioPin } from './formulariosPerfil'

interface PropsPinPropio {
  /**
   * With a PIN already here the form also asks for the current one.
   */
  tiene: boolean
  /** His account may have one, and nobody can tell now. */
  soloAqui: boolean
  cerrar: (guardado?: true) => void
}

function DialogoPinPropio({ tiene, soloAqui, cerrar }: PropsPinPropio) {
  // Made once through the initializer: a new form on each render would lose what has been typed.
  const [formulario] = useState(() => formularioPin(tiene, soloAqui))
  const secreto = {
    de: formulario,
    tipo: 'pin',
    requerido: true,
    autocompletar: 'off',
    // Digits stay and the rest goes, up to six: "12a-345678" becomes "123456".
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

/** Another one would take the place of the one that his account has. Nothing where he went back. */
const usarElDeLaCuenta = () =>
  elegirOpcion(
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

/** True when whoever works here has another PIN now. */
export async function abrirPinPropio(tiene: boolean): Promise<boolean> {
  // True, false, or undefined when it can't be told. With a PIN on this device the account isn't
  // asked.
  const enLaCuenta = tiene ? false : await cuentaTienePin()
  const elDeLaCuenta = enLaCuenta ? await usarElDeLaCuenta() : false
  // Undefined is going back; false is choosing another PIN, and goes on to the form.
  if (elDeLaCuenta === undefined) return false
  if (elDeLaCuenta) {
    await escribirPinExistente()
    // Whether the existing PIN was really written is read from the session. There was none before,
    // so having one now means that it changed.
    return buscar('ServicioSesion').tienePin
  }
  const soloAqui = enLaCuenta === undefined
  const guardado = await abrirDialogo<true>(cerrar => (
    <DialogoPinPropio tiene={tiene} soloAqui={soloAqui} cerrar={cerrar} />
  ))
  if (guardado) mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN guardado en este equipo' })
  return guardado === true
}
