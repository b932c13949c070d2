/*
 * Builds a session out of the login server's answer, the claims inside its access token and what
 * was known before.
 */
import type { CuentaGuardada } from '#data/access/CuentasGuardadas'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import { normalizarRol } from './jwt'

/** What the login server answers to every way in. */
export type SesionAbierta = Omit<CuentaGuardada, 'permisos' | 'pin' | 'pinPorSubir'>

/** Nothing is stored yet. `antes`: what was known of him. */
export function leerBloqueAcceso(
  datos: Record<string, unknown>,
  antes: Pick<SesionAbierta, 'idTenant' | 'nombre' | 'correo'>,
): SesionAbierta | undefined {
  const negocio = (datos.negocio ?? {}) as Record<string, unknown>
  const token = String(datos.acceso ?? '')
  const refresh = String(datos.refresh ?? '')
  // Both tokens are needed: an answer that lacks either one gives undefined, not half a session.
  if (!token || !refresh) return undefined
  const { sub, nombre } = leerClaimsJwt(token) ?? {}
  // An empty business id or name falls back to the known one. A missing role counts as 'cajero',
  // which becomes VENDEDOR.
  return {
    token,
    refresh,
    idTenant: String(negocio.id ?? '') || antes.idTenant,
    idCuenta: String(sub ?? ''),
    urlApi: String(negocio.url_api ?? ''),
    nombre: String(nombre ?? '') || antes.nombre,
    correo: antes.correo,
    rol: normalizarRol(String(negocio.rol ?? 'cajero')),
  }
}
