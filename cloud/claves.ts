/*
 * Seals passwords with scrypt and signs JWTs with HS256, each with its counterpart that checks
 * them. A sealed password is salt and digest in base64 joined by a dot, which base64 never
 * contains, so it can be split again.
 */
import { createHmac, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto'

/**
 * These settings are not stored beside the digest: after changing them, passwords sealed earlier
 * no longer pass esClave.
 */
const cifrar = (clave: string, sal: Buffer) => scryptSync(clave, sal, 32, { N: 2048 })

/** Passwords and PINs are kept as salted digests here too. */
export function sellarClave(clave: string): string {
  const sal = randomBytes(16)
  return `${sal.toString('base64')}.${cifrar(clave, sal).toString('base64')}`
}

export function esClave(clave: string, sellada: string | null | undefined): boolean {
  const [sal, digesto] = (sellada ?? '').split('.').map(parte => Buffer.from(parte, 'base64'))
  return Boolean(sal && digesto?.length) && timingSafeEqual(cifrar(clave, sal!), digesto!)
}

const enBase64 = (valor: unknown) => Buffer.from(JSON.stringify(valor)).toString('base64url')
const firma = (texto: string, secreto: string) =>
  createHmac('sha256', secreto).update(texto).digest('base64url')

export function firmarJwt(datos: Record<string, unknown>, secreto: string): string {
  const texto = `${enBase64({ alg: 'HS256', typ: 'JWT' })}.${enBase64(datos)}`
  return `${texto}.${firma(texto, secreto)}`
}

/** What the token says, only if this cloud signed it; whether it is still good is another question. */
export function leerJwt(token: string, secreto: string): Record<string, unknown> | undefined {
  const [cabeza, datos, sello = ''] = token.split('.')
  const propia = firma(`${cabeza}.${datos}`, secreto)
  // The lengths are compared first because timingSafeEqual throws on buffers of unequal size.
  if (sello.length !== propia.length || !timingSafeEqual(Buffer.from(sello), Buffer.from(propia)))
    return undefined
  return JSON.parse(Buffer.from(datos!, 'base64url').toString())
}
