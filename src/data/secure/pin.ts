import { aBase64, deBase64 } from './base64'

const RONDAS = 120_000
const codificador = new TextEncoder()

export const esPin = (texto: string) => /^\d{4,6}$/.test(texto)

/** "salt.key", both as Base64: a slow digest, since a PIN has few digits. */
export async function hashPin(pin: string): Promise<string> {
  const sal = crypto.getRandomValues(new Uint8Array(16))
  return `${aBase64(sal)}.${aBase64(await derivar(pin, sal))}`
}

/** What can't be right takes as long as what might be. */
export async function verificarHashPin(pin: string, guardado: string | undefined): Promise<boolean> {
  const [sal, clave] = (guardado ?? '').split('.').map(deBase64)
  const derivada = await derivar(pin, sal?.length === 16 ? sal : new Uint8Array(16))
  if (sal?.length !== 16 || clave?.length !== derivada.length) return false
  let distintos = 0
  derivada.forEach((byte, i) => {
    distintos |= byte ^ clave[i]!
  })
  return distintos === 0
}

async function derivar(pin: string, salt: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const llave = await crypto.subtle.importKey('raw', codificador.encode(pin), 'PBKDF2', false, ['deriveBits'])
  const datos = { name: 'PBKDF2', hash: 'SHA-256', salt, iterations: RONDAS }
  return new Uint8Array(await crypto.subtle.deriveBits(datos, llave, 256))
}
