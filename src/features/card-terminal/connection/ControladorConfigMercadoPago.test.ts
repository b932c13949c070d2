/*
 * Follows the owner through connecting his account: he leaves for the browser, comes back, and the
 * controller reads the configuration and fetches his terminals by itself. The shop is disconnected
 * before the test.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ServidorNube } from '#cloud/ServidorNube'
import { responder } from '#features/pos/pruebas'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import { tiendaConTerminal } from '../pruebas'
import { ControladorConfigMercadoPago } from './ControladorConfigMercadoPago'

let nube: ServidorNube
beforeEach(async () => {
  nube = await tiendaConTerminal()
  await buscar('ServicioMercadoPago').desconectar()
})
afterEach(() => nube.cerrar())

it('is connected when the owner comes back from allowing it, and has found his terminals', async () => {
  const { vida } = plataforma() as PlataformaDePrueba
  const de = new ControladorConfigMercadoPago()
  await vi.waitUntil(() => !de.cargando)
  expect([de.config?.configurado, de.terminales]).toEqual([false, []])
  // Both run together, because conectar waits for the dialog that responder answers; awaiting one
  // after the other would hang.
  await Promise.all([de.conectar(), responder(['app-modal-pantalla-completa', true])])
  vida.cambiar('inactive')
  vida.cambiar('resumed')
  // Two terminals are found, so none is switched on automatically.
  await vi.waitUntil(() => de.terminales.length === 2)
  expect(de.config).toMatchObject({ configurado: true, activo: true })
  de.alCerrar()
})
