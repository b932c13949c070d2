import { leerTexto } from '#data/database/valores'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'

export function expiracionJwt(token: string): Date | undefined {
  const exp = leerClaimsJwt(token)?.exp
  return typeof exp === 'number' ? new Date(Math.trunc(exp) * 1000) : undefined
}

/** Due for renewal: expired, about to, or without a date. */
export function jwtPorVencer(token: string, margenSegundos = 120, ahora = Date.now()): boolean {
  const vence = expiracionJwt(token)
  return !vence || ahora >= vence.getTime() - margenSegundos * 1000
}

/** As somebody whom Google vouches for is called there; empty where it doesn't tell. */
export function nombreDeGoogle(idToken: string): string {
  const { name, given_name } = leerClaimsJwt(idToken) ?? {}
  return leerTexto(name).trim() || leerTexto(given_name).trim()
}

/** The roles that the login server knows, as this program's own. */
export const normalizarRol = (rol: string) =>
  ['dueno', 'encargado'].includes(rol.toLowerCase()) ? 'ADMINISTRADOR' : 'VENDEDOR'
