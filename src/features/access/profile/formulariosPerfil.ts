/*
 * Builds the two forms of the profile. Personal data is stored encrypted under a key of the
 * current user and business, combined with what colleagues see in the list of users, and written
 * back to both. The PIN form proves the current PIN where there is one, and then saves the new one
 * by the seller's way or the administrator's. In both, `revisar` names the first field at fault.
 */
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'
import { esPin } from '#data/secure/pin'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { esCuentaDelDueno } from '#data/session/esCuentaDelDueno'
import { probarPin, textoPinRechazado } from '#data/session/probarPin'
import { buscar } from '#registry'
import { telefonoLocal } from '#ui/fields/leerTelefono'
import { Formulario } from '#ui/forms/Formulario'
import { guardarPinAdministrador, sesionDeVendedor } from '../users/vendedores'

const BASE = 'perfil.datos.'
/**
 * A function, because the key depends on who is signed in when it is read or written.
 */
const claveDatos = () => BASE + claveUsuarioEmpresa()
/** The owner's, before he had an account. */
const SIN_CUENTA = `${BASE}0.0`

/** Of whoever is signed in. His colleagues learn telephone and licences; the address stays on this device. */
export async function formularioDatos() {
  const leer = (clave: string) => leerCifrado(clave).catch(siSellado(undefined))
  // Only the owner falls back to the data from before the account; others start blank. Saving
  // writes under the account's own key, which is found first from then on.
  const texto = (await leer(claveDatos())) ?? (esCuentaDelDueno() ? await leer(SIN_CUENTA) : undefined)
  const guardados = leerObjeto(leerJson(texto))
  const personas = obtenerListaUsuarios()
  // The record of `yo` might not be there before the list has loaded.
  await personas.carga
  // What his colleagues know he may have told them on another device.
  const { telefono = '', cedula = '' } = personas.porUuid(personas.yo) ?? {}
  let sabido = { telefono, cedula }
  // If either is shared, both come from there, so a licence removed on another device doesn't
  // return from the local copy while a telephone remains. The address stays the local one.
  const propios = telefono || cedula ? { ...guardados, ...sabido } : guardados
  const inicial = {
    telefono: leerTexto(propios.telefono),
    direccion: leerTexto(propios.direccion),
    cedula: leerTexto(propios.cedula),
  }
  const formulario = new Formulario(inicial, {
    revisar: datos => {
      // Counted after cleaning: no digits or exactly ten.
      if (![0, 10].includes(telefonoLocal(datos.telefono).length))
        return { campo: 'telefono', mensaje: 'El teléfono debe estar vacío o tener 10 dígitos' }
      if (datos.direccion.trim().length > 255)
        return { campo: 'direccion', mensaje: 'La dirección no puede superar 255 caracteres' }
    },
    guardar: async datos => {
      const limpios = {
        telefono: telefonoLocal(datos.telefono),
        direccion: datos.direccion.trim(),
        cedula: datos.cedula.trim(),
      }
      // The local copy goes first, so nothing is shared if it can't be written. The form restarts
      // after both, and a failure keeps what was typed.
      await guardarCifrado(claveDatos(), JSON.stringify(limpios))
      // Spreading false adds nothing, so what didn't change is left out. `sabido` then moves on,
      // and the next save compares with this one.
      await personas.compartir({
        ...(limpios.telefono !== sabido.telefono && { telefono: limpios.telefono }),
        ...(limpios.cedula !== sabido.cedula && { cedula: limpios.cedula }),
      })
      sabido = limpios
      formulario.reiniciar(limpios)
      return limpios
    },
  })
  return formulario
}

/** Of whoever works here. `tiene`: he proves with his PIN that it is he who chooses another. `soloAqui`: see `cambiarPin`. */
export function formularioPin(tiene: boolean, soloAqui = false) {
  const vacio = { actual: '', nuevo: '', confirmar: '' }
  const formulario: Formulario<typeof vacio, true> = new Formulario(vacio, {
    revisar: ({ actual, nuevo, confirmar }) => {
      // From missing to malformed to mismatched: "123" twice fails on its length, "1234" and
      // "1235" on the confirmation.
      if (tiene && !actual) return { campo: 'actual', mensaje: 'Escribe el PIN actual' }
      if (!nuevo || !confirmar)
        return { campo: nuevo ? 'confirmar' : 'nuevo', mensaje: 'Escribe el nuevo PIN y confírmalo' }
      if (!esPin(nuevo)) return { campo: 'nuevo', mensaje: 'El PIN debe tener de 4 a 6 dígitos' }
      if (confirmar !== nuevo)
        return { campo: 'confirmar', mensaje: 'La confirmación no coincide con el nuevo PIN' }
    },
    guardar: async ({ actual, nuevo }) => {
      const { usuario, email } = buscar('EstadoSesion').usuarioActual
      const prueba = tiene ? await probarPin(email ?? usuario, actual) : undefined
      // Without a PIN there was no proof and `prueba` is undefined, which passes. A wrong one
      // marks the field and returns undefined, so it doesn't count as saved.
      if (prueba?.bien === false) {
        const mensaje = textoPinRechazado(prueba.espera, 'El PIN actual no coincide')
        return void formulario.marcar({ campo: 'actual', mensaje })
      }
      // `cambiarPin` answers with something when it fails, hence the negation; the administrator's
      // way answers with what was saved. False becomes undefined, as the form's result is true or
      // nothing.
      const guardado = sesionDeVendedor()
        ? !(await buscar('ServicioSesion').cambiarPin(nuevo, actual))
        : await guardarPinAdministrador(nuevo, tiene ? actual : undefined, soloAqui)
      return guardado || undefined
    },
  })
  return formulario
}
