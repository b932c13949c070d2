/*
 * Checks what imagenRecorrido asks the drawing thread for, without drawing: dibujarEnHilo is
 * replaced and its last call is read back.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { dibujarEnHilo } from '#business/paper/enHilo'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { imagenRecorrido } from './imagenRecorrido'
import type { PedidoMapa } from './mapaEnHilo'

vi.mock('#business/paper/enHilo', () => ({ dibujarEnHilo: vi.fn(async () => Uint8Array.of(1)) }))

// imagenRecorrido creates a Worker before it calls the replaced function, so an empty class is
// enough here.
beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  vi.stubGlobal('Worker', class {})
})

/**
 * Degrees to the north: 0.003 is some 330 metres, 0.00004 about four.
 */
const lugar = (norte: number) => ({ latitud: 19 + norte, longitud: -99 })

test.each([
  // Some metres, as any device trembles.
  ['stood still all day, where that was', [0, 0.00003, 0.00001, 0.00004], { tramos: 1, supuesto: false }],
  ['drove, its way', [0, 0.003, 0.006], { tramos: 1, supuesto: false }],
  ['was seen here and there, that nobody knows the way', [0, 0.02, 0.04], { tramos: 1, supuesto: true }],
])('the paper of a vehicle shows of one that %s', async (_, nortes, { tramos, supuesto }) => {
  expect(await imagenRecorrido(nortes.map(lugar))).toBeTruthy()
  const pedido = vi.mocked(dibujarEnHilo).mock.lastCall![1] as PedidoMapa
  expect([pedido.tramos.length, pedido.supuesto]).toEqual([tramos, supuesto])
  for (const { x, y } of [pedido.inicio, pedido.fin]) {
    // The points share one longitude, so both ends must lie on the middle line, at 900 of 1800
    // dots, and within the height.
    expect(x).toBeCloseTo(pedido.ancho / 2)
    expect(y > 0 && y < pedido.alto).toBe(true)
  }
})

test('without a way there is no picture', async () => {
  expect(await imagenRecorrido([lugar(0)])).toBeUndefined()
})
