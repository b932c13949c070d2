/*
 * Seals bytes under a password and opens them again. An envelope is four bytes of magic, one of
 * version, four of header length, a JSON header and the AES-GCM output. Sealing and opening derive
 * their keys the same way, from the password and the salt and iterations in the header. Opening
 * goes from cheap checks to costly ones: form, app, password, then the contents.
 */
import { aBase64, deBase64 } from '#data/secure/base64'
/** The one form of every encrypted backup: a plain header that says how the key is made, then AES-GCM. */

export interface VarianteSobre {
  /**
   * Must be exactly four ASCII characters: the byte after them is the version, and esSobre
   * compares just those four.
   */
  magia: string
  /**
   * Written into each header, and used on opening when a header names no count.
   */
  iteraciones: number
  /** Sealed under the key, it tells a wrong password from a damaged file. */
  verificador: string
  /** In the header of this kind only. */
  tipo?: string
}

/** For the file that its owner opens with a password. */
export const SOBRE_LOCAL: VarianteSobre = {
  magia: 'TDRA',
  iteraciones: 210_000,
  verificador: 'tdra-verifica-v1',
}

/**
 * Opening an envelope throws only the first four of these.
 */
type FallaRespaldo =
  | 'formato'
  | 'contrasena'
  | 'alterado'
  | 'otraApp'
  | 'otroNegocio'
  | 'cuentaConDatos'
  | 'sinDescargar'
  | 'nuevo'

const AVISOS: Record<FallaRespaldo, string> = {
  formato: 'El archivo no es un respaldo de Tiendora.',
  contrasena: 'La contraseña no es la de este respaldo.',
  alterado: 'El respaldo se modificó o está dañado; no se puede usar.',
  nuevo: 'El respaldo es de una versión más nueva de Tiendora. Actualiza el programa.',
  otraApp: 'El respaldo es de otra app.',
  otroNegocio: 'El respaldo es de otro negocio. Entra con la cuenta de ese negocio y vuelve a intentarlo.',
  cuentaConDatos:
    'El respaldo es de una tienda sin cuenta, y esta cuenta ya tiene datos: se mezclarían. Ábrelo en un equipo sin cuenta.',
  sinDescargar: 'Los datos de esta cuenta aún no terminan de bajar de la nube. Inténtalo cuando estén aquí.',
}

export class ErrorRespaldoCifrado extends Error {
  override name = 'ErrorRespaldoCifrado'
  constructor(readonly falla: FallaRespaldo) {
    super(AVISOS[falla])
  }
}

interface ClavesRespaldo {
  cifrado: CryptoKey
  verificador: Uint8Array
}

type Bytes = Uint8Array<ArrayBuffer>

const VERSION = 1
/**
 * 4 of magic + 1 of version + 4 of header length.
 */
const BYTES_FIJOS = 9
/**
 * The GCM tag, which Web Crypto appends to the ciphertext; even empty contents take up this much.
 */
const BYTES_SELLO = 16
export const APP = 'tiendorapv'
/** More would keep the machine busy for minutes: nobody writes that but to do harm. */
const ITERACIONES_MAXIMAS = 5_000_000

const codificar = (texto: string) => new TextEncoder().encode(texto)

/** The browser does this beside the page. */
async function derivarClavesRespaldo(
  secreto: string,
  sal: Bytes,
  iteraciones: number,
  { verificador } = SOBRE_LOCAL,
): Promise<ClavesRespaldo> {
  const material = await crypto.subtle.importKey('raw', codificar(secreto), 'PBKDF2', false, ['deriveBits'])
  const parametros = { name: 'PBKDF2', hash: 'SHA-256', salt: sal, iterations: iteraciones }
  // 512 bits are 64 bytes: 0 to 31 become the AES key and 16 to 63 the HMAC key.
  const bits = new Uint8Array(await crypto.subtle.deriveBits(parametros, material, 512))
  const hmac = { name: 'HMAC', hash: 'SHA-256' }
  // The two overlap; stored files depend on it.
  const firma = await crypto.subtle.importKey('raw', bits.slice(16), hmac, false, ['sign'])
  return {
    cifrado: await crypto.subtle.importKey('raw', bits.slice(0, 32), 'AES-GCM', false, [
      'encrypt',
      'decrypt',
    ]),
    verificador: new Uint8Array(await crypto.subtle.sign('HMAC', firma, codificar(verificador))),
  }
}

/** Looks at every byte, whatever the first difference: its time tells nothing. */
export function compararBytesFijo(a: Uint8Array, b: Uint8Array): boolean {
  if (a.length !== b.length) return false
  let diferencia = 0
  // One differing bit leaves diferencia nonzero for good, since OR never clears it.
  for (let i = 0; i < a.length; i++) diferencia |= a[i]! ^ b[i]!
  return diferencia === 0
}

export async function cerrarSobre(
  claro: Bytes,
  secreto: string,
  variante: VarianteSobre = SOBRE_LOCAL,
): Promise<Bytes> {
  const { magia, iteraciones, tipo } = variante
  // Both are new for each envelope, since GCM must never use a nonce twice under one key.
  const [sal, nonce] = [16, 12].map(n => crypto.getRandomValues(new Uint8Array(n))) as [Bytes, Bytes]
  const { cifrado, verificador } = await derivarClavesRespaldo(secreto, sal, iteraciones, variante)
  // JSON.stringify drops an undefined tipo, so a variant without one leaves no trace of it here.
  const encabezado = codificar(
    JSON.stringify({
      formato: 1,
      app: APP,
      tipo,
      kdf: { algoritmo: 'pbkdf2-sha256', iteraciones, sal: aBase64(sal) },
      cifrado: 'aes-256-gcm',
      nonce: aBase64(nonce),
      verificador: aBase64(verificador),
    }),
  )
  // The header stays readable but is authenticated along with the contents, so changing it makes
  // decryption fail.
  const parametros = { name: 'AES-GCM', iv: nonce, additionalData: encabezado }
  const contenido = new Uint8Array(await crypto.subtle.encrypt(parametros, cifrado, claro))
  // A header of 300 bytes and contents of 1000 give 9 + 300 + 1016 = 1325.
  const sobre = new Uint8Array(BYTES_FIJOS + encabezado.length + contenido.length)
  sobre.set(codificar(magia))
  sobre[4] = VERSION
  new DataView(sobre.buffer).setUint32(5, encabezado.length)
  sobre.set(encabezado, BYTES_FIJOS)
  sobre.set(contenido, BYTES_FIJOS + encabezado.length)
  return sobre
}

/** The contents, or an `ErrorRespaldoCifrado` that says what is wrong. */
export async function abrirSobre(
  sobre: Bytes,
  secreto: string,
  variante: VarianteSobre = SOBRE_LOCAL,
): Promise<Bytes> {
  const fallar = (falla: FallaRespaldo) => new ErrorRespaldoCifrado(falla)
  if (!esSobre(sobre, variante) || sobre[4] !== VERSION) throw fallar('formato')
  // The bytes may be a view into a larger buffer, so the offset has to be passed. The length is
  // big-endian, as setUint32 wrote it.
  const inicio = BYTES_FIJOS + new DataView(sobre.buffer, sobre.byteOffset).getUint32(5)
  // The stated length can't be relied on: in a file of 400 bytes a header length of 400 gives 409,
  // beyond 384, and is refused.
  if (sobre.length - BYTES_SELLO < inicio) throw fallar('formato')
  // These exact bytes go to decryption; JSON written anew could differ and fail authentication.
  const encabezado = sobre.subarray(BYTES_FIJOS, inicio)
  const datos = leerEncabezado(encabezado, variante)
  if (!datos) throw fallar('formato')
  // Checked before the key is derived, so a file of another app costs no wait.
  if (datos.app !== APP) throw fallar('otraApp')
  const { cifrado, verificador } = await derivarClavesRespaldo(
    secreto,
    datos.sal,
    datos.iteraciones,
    variante,
  )
  if (!compararBytesFijo(verificador, datos.verificador)) throw fallar('contrasena')
  const parametros = { name: 'AES-GCM', iv: datos.nonce, additionalData: encabezado }
  try {
    return new Uint8Array(await crypto.subtle.decrypt(parametros, cifrado, sobre.subarray(inicio)))
  } catch {
    throw fallar('alterado')
  }
}

export const esSobre = (bytes: Uint8Array, { magia }: VarianteSobre = SOBRE_LOCAL) =>
  bytes.length > BYTES_FIJOS && String.fromCharCode(...bytes.subarray(0, 4)) === magia

function leerEncabezado(bytes: Uint8Array, variante: VarianteSobre) {
  try {
    const json = JSON.parse(new TextDecoder('utf-8', { fatal: true }).decode(bytes))
    const { iteraciones = variante.iteraciones, ...kdf } = json.kdf ?? {}
    const [sal, nonce, verificador] = [kdf.sal, json.nonce, json.verificador].map(deBase64)
    // Written as a negated range so that NaN, which fails every comparison, is refused too.
    if (!(iteraciones >= 1 && iteraciones <= ITERACIONES_MAXIMAS) || !sal || !nonce || !verificador)
      return undefined
    return { app: String(json.app), iteraciones: Math.trunc(iteraciones), sal, nonce, verificador }
  } catch {
    return undefined
  }
}
