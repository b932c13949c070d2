import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'
import { esPin } from '#data/secure/pin'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { probarPin, textoPinRechazado } from '#data/session/probarPin'
import { ADMINISTRADOR, guardarPinUsuarioLocal } from '#data/session/UsuariosLocales'
import { buscar } from '#registry'
import { mostrarBannerAviso } from '#ui/dialogs/avisos'
import { Formulario } from '#ui/forms/Formulario'
import { guardarPinAdministrador, sesionDeVendedor } from '../users/vendedores'

const claveDatos = () => `perfil.datos.${claveUsuarioEmpresa()}`

/** Telephone and address of whoever is signed in; they stay on this device. */
export async function formularioDatos() {
  const guardados = await leerCifrado(claveDatos()).catch(siSellado(undefined))
  const { telefono, direccion } = leerObjeto(leerJson(guardados))
  const inicial = { telefono: leerTexto(telefono), direccion: leerTexto(direccion) }
  const formulario = new Formulario(inicial, {
    revisar: datos => {
      if (![0, 10].includes(datos.telefono.replace(/\D/g, '').length))
        return { campo: 'telefono', mensaje: 'El teléfono debe estar vacío o tener 10 dígitos' }
      if (datos.direccion.trim().length > 255)
        return { campo: 'direccion', mensaje: 'La dirección no puede superar 255 caracteres' }
    },
    guardar: async datos => {
      const limpios = {
        telefono: datos.telefono.replace(/\D/g, ''),
        direccion: datos.direccion.trim(),
      }
      await guardarCifrado(claveDatos(), JSON.stringify(limpios))
      formulario.reiniciar(limpios)
      return limpios
    },
  })
  return formulario
}

/** A seller changes his own PIN, everybody else that of the device. */
export const pidePinActual = () => sesionDeVendedor() || buscar('EstadoAcceso').tieneClaveLocal

export function formularioPin() {
  const vacio = { actual: '', nuevo: '', confirmar: '' }
  const formulario: Formulario<typeof vacio, true> = new Formulario(vacio, {
    revisar: ({ actual, nuevo, confirmar }) => {
      if (pidePinActual() && !actual) return { campo: 'actual', mensaje: 'Escribe el PIN actual' }
      if (!esPin(nuevo)) return { campo: 'nuevo', mensaje: 'El PIN debe tener de 4 a 6 dígitos' }
      if (confirmar !== nuevo)
        return { campo: 'confirmar', mensaje: 'La confirmación no coincide con el nuevo PIN' }
    },
    guardar: async ({ actual, nuevo }) => {
      const { usuario, idUsuario } = buscar('EstadoSesion').usuarioActual
      const esVendedor = sesionDeVendedor()
      if (pidePinActual()) {
        const prueba = await probarPin(esVendedor ? usuario : ADMINISTRADOR, actual)
        if (!prueba.bien) {
          const mensaje = textoPinRechazado(prueba.espera, 'El PIN actual no coincide')
          return void formulario.marcar({ campo: 'actual', mensaje })
        }
      }
      if (esVendedor) await guardarPinUsuarioLocal(idUsuario, nuevo)
      else if (!(await guardarPinAdministrador(nuevo))) return undefined
      formulario.reiniciar(vacio)
      mostrarBannerAviso({ titulo: 'OK', mensaje: 'PIN guardado en este equipo' })
      return true
    },
  })
  return formulario
}
