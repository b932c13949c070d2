/** What this till reaches of the others' work. */

import type { MonitorConexion } from '#data/sync/MonitorConexion'
import { conCuenta } from '#data/sync/operaciones'
import { buscarOpcional } from '#registry'

/** It works with a server in the shop, and doesn't find it. */
export const sinServidorLocal = (): boolean => buscarOpcional('EnlaceLan')?.conectado === false

/** Who knows why there is no way to the cloud; nothing where there is one, or nobody needs it. */
export function nubePerdida(): MonitorConexion | undefined {
  const monitor = buscarOpcional('MonitorConexion')
  return conCuenta() && monitor && !monitor.enLinea ? monitor : undefined
}
