/*
 * Checks that the reminder to note lent containers survives a later notice: a sale to a customer
 * brings it up, a scan covers it, and it returns once that is taken away.
 */
import { expect, it, vi } from 'vitest'
import { abrirCaja, alContado, responder, ultimoAviso } from '#features/pos/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { avisos } from '#ui/dialogs/avisos'
import { obtenerEnvases } from './envases'

it('asks for the crates of a customer until somebody has read it, also while the next one is served', async () => {
  const { caja, articulo, cliente } = await abrirCaja({
    modulos: { envases_retornables: true },
    articulos: [{ nombre: 'Refresco' }],
    clientes: [{ nombreCliente: 'Ana' }],
  })
  fijarLugares([{ ruta: '/envases', pagina: async () => ({ default: () => null }) }])
  // With an empty catalogue ofrecerEnvases would stay silent, as it would without the module or
  // the route.
  await obtenerEnvases().guardar(obtenerEnvases().nuevo({ nombre: 'Reja' }))
  await caja.seleccionarCliente(cliente('Ana'))
  await caja.agregarArticulo(articulo('Refresco'))
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  const pregunta = 'Envases: Registra el préstamo de envases si aplica'
  await vi.waitFor(() => expect(ultimoAviso()).toBe(pregunta))
  await caja.buscador.escanear('Refresco')
  expect(ultimoAviso()).toBe('Artículo: Refresco agregado a la venta')
  // Removes the notice of the scan, not the question beneath it.
  avisos.quitar(avisos.banner!.id)
  expect(ultimoAviso()).toBe(pregunta)
})
