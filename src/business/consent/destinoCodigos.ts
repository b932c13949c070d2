import { CLAVE_DESTINO_CODIGOS } from '#data/access/quienDecide'
import { leerTexto } from '#data/database/valores'
import { tienePermiso } from '#nav/access/permisos'
import { buscar, buscarOpcional } from '#registry'
import { leerTelefono } from '#ui/fields/leerTelefono'

/** Where the owner wants to get the codes by which he agrees to something. */
interface DestinoCodigos {
  readonly telefono: string
  readonly correo: string
  readonly canal: Canal
}

export type Canal = 'whatsapp' | 'correo' | 'ambos'

export const CANALES: Readonly<Record<Canal, string>> = {
  whatsapp: 'WhatsApp',
  correo: 'Correo',
  ambos: 'WhatsApp y correo',
}

/** How the owner agrees where no message goes out to him. */
export const SIN_MENSAJE = 'lo autorizas en la caja con tu PIN; donde no tienes, con un código en pantalla.'

const esCanal = (texto: string): texto is Canal => Object.hasOwn(CANALES, texto)

export function destinoCodigos(): DestinoCodigos {
  const { telefono, correo, canal_preferido } =
    buscarOpcional('ConfiguracionNegocio')?.valorDe(CLAVE_DESTINO_CODIGOS) ?? {}
  const canal = leerTexto(canal_preferido).trim().toLowerCase()
  return {
    telefono: leerTexto(telefono).trim(),
    correo: leerTexto(correo).trim(),
    canal: esCanal(canal) ? canal : 'whatsapp',
  }
}

/** The number of a chat: ten digits here, those of its country before them elsewhere. Nothing when it is none. */
export function numeroDeChat(texto: string): string | undefined {
  const { local, pais } = leerTelefono(texto)
  const numero = pais === 'usa' ? `1${local}` : local
  return /^\d{10,13}$/.test(numero) ? numero : undefined
}

/** Whoever could send the codes to himself would need nobody's consent any more. */
export const eligeDestinoCodigos = () => tienePermiso('acc.usuarios.admin')

export async function fijarDestinoCodigos({ telefono, correo, canal }: DestinoCodigos): Promise<void> {
  if (!eligeDestinoCodigos())
    throw new Error('El destino de los códigos lo elige quien administra el negocio')
  await buscar('ConfiguracionNegocio').fijar(CLAVE_DESTINO_CODIGOS, {
    telefono,
    correo,
    canal_preferido: canal,
  })
}

/** In words, for whoever asks for a code and for the record; a telephone by its last digits. Empty: there is none. */
export function textoDestino({ telefono, correo, canal }: DestinoCodigos): string {
  const porTelefono = telefono && `•••${telefono.slice(-4)}`
  if (canal === 'ambos') return [porTelefono, correo].filter(Boolean).join(' y ')
  return canal === 'correo' ? correo || porTelefono : porTelefono || correo
}
