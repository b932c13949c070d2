/** What other features may ask of the notices. */
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError, copiarTexto } from '#ui/dialogs/avisos'
import { leerTelefono } from '#ui/fields/leerTelefono'
import { soloDigitos } from '#ui/fields/textoCampo'

export { anotarDueno, leerDueno, volverAPreguntarDestinos } from './destinosAviso'
export { normalizarCorreo, normalizarTelefono10 } from './normalizar'

/** As the chat's own addresses take it: country and number, digits alone. Nothing when it is no telephone. */
function numeroInternacional(telefono: string): string | undefined {
  // Those from a file or another program may bring along what one dialled before: "044 55 1234 5678".
  const { local, pais } = leerTelefono(telefono)
  if (local.length === 10) return `${pais === 'usa' ? '1' : '52'}${local}`
  return local.length >= 11 && local.length <= 15 ? local : undefined
}

const sinWhatsApp = () => avisoError('No se pudo abrir WhatsApp. ¿Está instalado?', { titulo: 'WhatsApp' })

/** The text goes there as part of an address: with a longer one that opens an error. */
const CABE_EN_CHAT = 4000

/** A chat with that number and the text ready to be sent; without a number the user picks whom it is for. */
export async function abrirWhatsApp(
  telefono: string,
  texto = '',
  alFallar: () => Promise<void> = sinWhatsApp,
): Promise<void> {
  const numero = telefono.trim() ? numeroInternacional(telefono) : ''
  if (numero === undefined)
    return avisoAdvertencia('El teléfono debe tener 10 dígitos válidos.', { titulo: 'WhatsApp' })
  const cabe = texto.length <= CABE_EN_CHAT
  if (!cabe) {
    const donde = numero ? 'el chat que se abre' : 'su chat'
    const copiado = await copiarTexto(texto, `Es largo: pégalo en ${donde}`, 'Mensaje copiado')
    if (!copiado || !numero) return
  }
  const consulta = texto && cabe ? `?text=${encodeURIComponent(texto)}` : ''
  // With neither of them the short address leads to a page about the program, and to no chat.
  const chat = numero || consulta ? `https://wa.me/${numero}${consulta}` : 'https://web.whatsapp.com/'
  if (!(await plataforma().sistema.abrirEnlace(chat))) await alFallar()
}

export async function llamar(telefono: string): Promise<void> {
  const digitos = soloDigitos(telefono)
  if (!digitos) return avisoAdvertencia('No hay teléfono', { titulo: 'Llamada' })
  const numero = numeroInternacional(telefono)
  // A local number of old, or an extension, is dialled as it stands.
  if (!(await plataforma().sistema.abrirEnlace(`tel:${numero ? `+${numero}` : digitos}`)))
    await avisoError('Este equipo no puede llamar.', { titulo: 'Llamada' })
}
