/** What other features may ask of the notices. */
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { soloDigitos } from '#ui/fields/textoCampo'

export { anotarDueno, leerDueno } from './destinosAviso'
export { normalizarCorreo, normalizarTelefono10 } from './normalizar'

/** As the chat's own addresses take it: country and number, digits alone. Nothing when it is no telephone. */
function numeroInternacional(telefono: string): string | undefined {
  const digitos = soloDigitos(telefono)
  if (digitos.length === 10) return `52${digitos}`
  return digitos.length >= 11 && digitos.length <= 15 ? digitos : undefined
}

/** A chat with that number and the text ready to be sent; without a number the user picks whom it is for. */
export async function abrirWhatsApp(telefono: string, texto = ''): Promise<void> {
  const numero = telefono.trim() ? numeroInternacional(telefono) : ''
  if (numero === undefined)
    return avisoAdvertencia('El teléfono debe tener 10 dígitos válidos.', { titulo: 'WhatsApp' })
  const consulta = texto ? `?text=${encodeURIComponent(texto)}` : ''
  if (!(await plataforma().sistema.abrirEnlace(`https://wa.me/${numero}${consulta}`)))
    await avisoError('No se pudo abrir WhatsApp.', { titulo: 'WhatsApp' })
}

export async function llamar(telefono: string): Promise<void> {
  const numero = numeroInternacional(telefono)
  if (!numero) return avisoAdvertencia('El teléfono debe tener 10 dígitos válidos.', { titulo: 'Teléfono' })
  if (!(await plataforma().sistema.abrirEnlace(`tel:+${numero}`)))
    await avisoError('Este equipo no puede llamar.', { titulo: 'Teléfono' })
}
