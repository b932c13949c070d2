/*
 * Tests the update service against a fake port whose calls are counted and whose finds the test
 * itself announces. One test covers how often it looks and what it says after a failure, the other
 * which states of a fetch lead to an installation.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { EdicionNueva } from '#platform/Actualizaciones'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import type { Oyente } from '#platform/Sistema'
import { ServicioActualizaciones } from './ServicioActualizaciones'

/**
 * Set when the service subscribes, so a test can call it only after iniciarControlador.
 */
let hallar: Oyente<EdicionNueva>
const puerto = {
  buscar: vi.fn(async () => {}),
  alHallar: (oyente: Oyente<EdicionNueva>) => {
    hallar = oyente
    return () => {}
  },
  instalar: vi.fn(async () => {}),
}

let servicio: ServicioActualizaciones
beforeEach(async () => {
  // Comes before the service, which asks for the platform when it starts.
  instalarPlataforma(await plataformaDePrueba())
  vi.clearAllMocks()
  servicio = new ServicioActualizaciones(puerto)
})

it('looks once in a minute unless somebody asks, and says why it couldn’t', async () => {
  puerto.buscar.mockRejectedValueOnce(new Error('sin red'))
  await servicio.buscarActualizacion()
  expect(servicio.falla).toBe('No se pudo consultar actualización')
  // This second look falls within the minute that the failed one began, so the port isn't called
  // again.
  await servicio.buscarActualizacion()
  expect(puerto.buscar).toHaveBeenCalledTimes(1)
  // Nothing is ready, so this forces a look, which succeeds and clears the message.
  await servicio.actualizarAhora()
  expect([puerto.buscar.mock.calls.length, servicio.falla]).toEqual([2, ''])
})

it('starts only what is here whole', async () => {
  servicio.iniciarControlador()
  hallar({ avance: 0.4, version: { version: '2.0.0', compilacion: 7 } })
  expect([servicio.descargando, servicio.listo, servicio.versionRemota]).toEqual([true, false, '2.0.0-b7'])
  // At 0.4 this only looks again; it first waits for the look that iniciarControlador left
  // running.
  await servicio.actualizarAhora()
  expect(puerto.instalar).not.toHaveBeenCalled()
  hallar({ avance: 0.4, fallida: true })
  expect([servicio.descargando, servicio.listo]).toEqual([false, false])
  hallar({ avance: 1 })
  await servicio.actualizarAhora()
  expect(puerto.instalar).toHaveBeenCalledTimes(1)
  // Stops the two intervals, which would otherwise go on after the test.
  servicio.alCerrar()
})
