/** What other features may ask of the notices. */
import { leerJson, leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import { plataforma } from '#platform/Plataforma'
import { avisoAdvertencia, avisoError } from '#ui/dialogs/avisos'
import { telefonoLocal } from '#ui/fields/leerTelefono'
import { soloDigitos } from '#ui/fields/textoCampo'

/** The ten digits, or nothing. */
export function normalizarTelefono10(texto: string): string | undefined {
  const digitos = telefonoLocal(texto)
  return digitos.length === 10 ? digitos : undefined
}

/** An address that a notice can be sent to, or nothing. */
export function normalizarCorreo(texto: string): string | undefined {
  const correo = texto.trim().toLowerCase()
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not get through
  if (correo.length > 120 || /[<>"'`;\\\s\x00-\x1f]/.test(correo)) return undefined
  return /^[^@]{1,64}@[^@]{1,190}\.[^@.]{2,}$/.test(correo) ? correo : undefined
}

const MAXIMO = 5

/** Each company has its own; without one the plain key is used. */
const claveDeEmpresa = (clave: string) => {
  const id = idEmpresaActiva()
  return id ? `e${id}.${clave}` : clave
}

function leerGuardado(clave: string): unknown {
  const { preferencias } = plataforma()
  const texto = leerTexto(preferencias.leer(claveDeEmpresa(clave)) ?? preferencias.leer(clave)).trim()
  return /^[[{]/.test(texto) ? leerJson(texto) : texto.split('\n')
}

const textos = (lista: unknown): string[] =>
  leerLista(lista)
    .map(uno => leerTexto(uno).trim())
    .filter(Boolean)

const CORREOS = 'email_destinatarios_local'
const WHATSAPP = 'whatsapp_config_local'

/** To whom the notices of the business go, as this device knows it: cash cuts, low stock, tickets. */
export const correosAviso = (): string[] => textos(leerGuardado(CORREOS))

export const guardarCorreosAviso = (correos: readonly string[]): Promise<void> =>
  plataforma().preferencias.guardar(claveDeEmpresa(CORREOS), JSON.stringify(correos))

export const numerosAviso = (): string[] => textos(leerObjeto(leerGuardado(WHATSAPP)).numerosTelefonicos)

/** Only whole numbers are kept, each once, and no more than five. */
export function guardarNumerosAviso(numeros: readonly string[]): Promise<void> {
  const validos = [...new Set(numeros.flatMap(numero => normalizarTelefono10(numero) ?? []))]
  return plataforma().preferencias.guardar(
    claveDeEmpresa(WHATSAPP),
    JSON.stringify({ numerosTelefonicos: validos.slice(0, MAXIMO) }),
  )
}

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
