/** What the entrance asks on the way in. */

import type { IdentidadBloqueo } from '#data/session/EstadoBloqueo'
import type { NegocioDeCuenta } from '#data/session/negociosDeCuenta'
import { ROLES } from '#data/session/SesionPresente'
import { abrirDialogo, elegirOpcion } from '#ui/dialogs/dialogos'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { inicialesNegocio } from '#ui/text/inicialesNegocio'
import type { DocumentoLegal } from '../legal/DocumentoLegal'
import { type CuentaNueva, DialogoCrearCuenta, type PropsCrearCuenta } from './DialogoCrearCuenta'
import { DialogoCrearNegocio } from './DialogoCrearNegocio'

/**
 * The answer is the id and not the name, so two businesses with the same name stay apart. A role
 * that ROLES doesn't list is shown as it came, instead of leaving the detail blank.
 */
export const elegirNegocio = (negocios: readonly NegocioDeCuenta[]) =>
  elegirOpcion(
    'Elige el negocio',
    negocios.map(({ id, nombre, rol }) => ({
      valor: id,
      etiqueta: nombre,
      detalle: ROLES[rol] ?? rol,
      iniciales: inicialesNegocio(nombre),
    })),
  )

/**
 * Each option carries the whole identity as its value, so the caller needn't look the person up
 * again by a name that two people may share.
 */
export const elegirPersona = (personas: readonly IdentidadBloqueo[]) =>
  elegirOpcion(
    '¿Quién eres?',
    personas.map(persona => ({
      valor: persona,
      etiqueta: persona.nombre,
      detalle: persona.detalle,
      icono: 'person_outline',
    })),
  )

/** Whether the account shall prove who he is; nothing when he went back. */
export const elegirComoRecuperar = (conGoogle: boolean) =>
  elegirOpcion('¿Olvidaste tu PIN?', [
    {
      valor: true,
      etiqueta: 'Con la cuenta del negocio',
      detalle: `Entra con tu contraseña ${conGoogle ? 'o con Google ' : ''}y elige otro PIN`,
      icono: 'cloud_outlined',
    },
    {
      valor: false,
      etiqueta: 'Con un código de soporte',
      detalle: 'Funciona sin internet en este equipo',
      icono: 'support_agent',
    },
  ])

/**
 * Two kinds of answer come through the same `cerrar`: the data of the new account, or the bare
 * word 'google' for going on with Google. A caller has to tell them apart before it reads a field.
 */
export const pedirCuentaNueva = (
  propuesta: PropsCrearCuenta['propuesta'],
  conGoogle: boolean,
  documentos: readonly DocumentoLegal[],
) =>
  abrirDialogo<CuentaNueva | 'google'>(cerrar => (
    <DialogoCrearCuenta propuesta={propuesta} documentos={documentos} conGoogle={conGoogle} cerrar={cerrar} />
  ))

/**
 * The dialog gets `cerrar` itself, so the string it closes with reaches the caller unchanged.
 */
export const pedirNegocioNuevo = (correo: string, propuesto: string, documentos: readonly DocumentoLegal[]) =>
  abrirDialogo<string>(cerrar => (
    <DialogoCrearNegocio correo={correo} propuesto={propuesto} documentos={documentos} cerrar={cerrar} />
  ))

/**
 * Comparing with true folds a dialog that closed without a value into a plain no, the same as
 * "Ahora no". An empty name reads as "este negocio", so that the sentence stays whole.
 */
export const ofrecerRecuperar = async (negocio: string): Promise<boolean> =>
  (await abrirDialogo<boolean>(cerrar => (
    <MarcoDialogo
      titulo="Recuperar negocio"
      icono="cloud_sync_outlined"
      cerrar={() => cerrar(false)}
      cancelar="Ahora no"
      principal={{ etiqueta: 'Recuperar', alPresionar: () => cerrar(true) }}
    >
      La nube de {negocio || 'este negocio'} se borró por inactividad. ¿Quieres recuperarlo con el mismo id?
      Los datos de este equipo se conservan y se vuelven a subir.
    </MarcoDialogo>
  ))) === true

/**
 * It closes without a value: the caller learns that the notice is over, not that the address was
 * confirmed. "Reenviar" runs the function handed in and doesn't call `cerrar` itself. The address
 * may break at any letter, since a long one has no blanks to wrap at.
 */
export const confirmarCorreo = (correo: string, reenviar: () => Promise<void>) =>
  abrirDialogo(cerrar => (
    <MarcoDialogo
      titulo="Confirma tu correo"
      icono="mark_email_unread_outlined"
      cerrar={() => cerrar()}
      sinSalida
      principal={{ etiqueta: 'Entendido', alPresionar: () => cerrar() }}
      otras={[{ etiqueta: 'Reenviar', alPresionar: reenviar }]}
    >
      <p style={{ marginTop: 0, overflowWrap: 'anywhere' }}>
        Te enviamos una liga a {correo}. Mientras no la confirmes, tu cuenta no tiene nube.
      </p>
      <p>Revisa tu bandeja (y spam), abre la liga e inicia sesión con ese correo.</p>
      <p style={{ marginBottom: 0 }}>
        Si este equipo tenía otro negocio (PIN), eso sigue siendo otro usuario: no son los datos de la cuenta
        nueva.
      </p>
    </MarcoDialogo>
  ))
