import { vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import type { Puesto } from './Puesto'

/** The last ones may lie there for somebody who has paid a part of them: who charges is asked that first. */
export async function pagarEnVentana({ equipo: { responder } }: Puesto, como: unknown): Promise<void> {
  await vi.waitUntil(() => navegador.tope, { interval: 1, timeout: 20_000 })
  if (navegador.tope?.nombre === 'dialogo') await responder(['dialogo', true])
  await responder(['forma-de-pago', como])
}
