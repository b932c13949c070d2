/** The PIN by which somebody with an account, or the owner without one, opens this device: without internet, too. */

import { baseLocalAbierta } from '#data/database/BaseLocal'
import { leerEstado } from '#data/database/estadoSync'
import type { CuentaDelEquipo } from '#platform/Acceso'
import { buscar } from '#registry'
import { anotarSiHayPin, leerCuentas } from './CuentasDelEquipo'

const CANDADO = 'acceso.con_pin'

export const hayClaveCuentaLocal = async () => (await leerCuentas()).some(({ tienePin }) => tienePin)

/** Whoever works here, unless he is a seller. */
export async function cuentaActual(): Promise<CuentaDelEquipo | undefined> {
  const { tieneSesion, usuarioActual } = buscar('EstadoSesion')
  const { email = '', idUsuario } = usuarioActual
  return !tieneSesion || idUsuario < 0
    ? undefined
    : (await leerCuentas()).find(({ correo }) => correo === email)
}

/** Somebody has a PIN since a moment ago: the data themselves learn that they are behind one. */
export async function ponerCandado(): Promise<void> {
  await anotarSiHayPin()
  await baseLocalAbierta()?.ejecutar("INSERT OR REPLACE INTO sync_estado VALUES (?, '1')", [CANDADO])
}

/** Taking away what else tells of a PIN opens nothing. */
export async function tieneCandado(): Promise<boolean> {
  const base = baseLocalAbierta()
  return base !== undefined && (await leerEstado(base, CANDADO)) !== undefined
}
