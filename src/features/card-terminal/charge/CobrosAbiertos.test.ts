/*
 * Checks that a ticket is charged once, whatever happens to the requests, and that open charges
 * are followed, taken back or forgotten at the right time. The tests drive the client through
 * `abiertos()` against a test server, with `nube.fallar` staging failures, `nube.terminarCobro`
 * ending a charge as the terminal would, and `reiniciarCobros` standing for a restart.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import type { ServidorNube } from '#cloud/ServidorNube'
import { buscar } from '#registry'
import { abiertos, abrirMostrador, reiniciarCobros, TERMINAL, tiendaConTerminal } from '../pruebas'

let nube: ServidorNube
// A new server for each test: the row counts and the charge id 1 used below depend on starting
// empty.
beforeEach(async () => {
  nube = await tiendaConTerminal()
})
afterEach(() => nube.cerrar())

const venta = (ticket: string, monto = 116) => ({
  ticket,
  origen: 'VENTA' as const,
  monto,
  terminalId: TERMINAL,
})
/**
 * Counts the rows on the server, so a double charge shows even where the client knows of just one.
 */
const cobrosHechos = () => nube.nube.almacen.todas('SELECT id FROM cobros').length

it('shows what is left of the keys, and offers the terminal while the cloud can be reached', () => {
  const servicio = buscar('ServicioMercadoPago')
  expect([servicio.config?.accessTokenEnmascarado, servicio.ofreceTerminal]).toEqual(['••••1234', true])
  buscar('MonitorConexion').enLinea = false
  expect([servicio.ofreceTerminal, servicio.ofreceLink]).toEqual([false, false])
})

const RUTA = 'POST /v1/mercadopago/cobros'
// With `trasHacer` the server does the work before the failure, so the charge already exists when
// the second attempt comes; where the request is lost it doesn't. Both must end with one row.
it.each<[string, Parameters<ServidorNube['fallar']>[0]]>([
  ['the answer is lost', { ruta: RUTA, veces: 1, trasHacer: true, respuesta: 'cortada' }],
  ['the request is lost', { ruta: RUTA, veces: 1, respuesta: 'cortada' }],
  ['a proxy gives up', { ruta: RUTA, veces: 1, trasHacer: true, estado: 504 }],
])('charges once where %s, also after a restart without a session', async (_caso, falla) => {
  nube.fallar(falla)
  await expect(abiertos().cobrar(venta('t1'))).rejects.toThrow()
  reiniciarCobros()
  // Whoever isn't allowed to ask knows nothing, and forgets nothing.
  nube.fallar({ veces: 1, estado: 403 })
  await expect(abiertos().anterioresDe('t1')).rejects.toThrow()
  // Same ticket and same amount as the failed attempt, which is what makes this a repeat and not a
  // second charge.
  const cobro = await abiertos().cobrar(venta('t1'))
  expect([cobro.estado, cobrosHechos()]).toEqual(['PENDIENTE', 1])
})

it('leaves another ticket of the same amount alone', async () => {
  await abrirMostrador()
  await abiertos().cobrar(venta('t1'))
  nube.terminarCobro()
  expect(await abiertos().anterioresDe('t2')).toEqual([])
  expect(await abiertos().anterioresDe('t1')).toMatchObject([
    { cobro: { estado: 'APROBADO', last4: '1234' } },
  ])
})

// The 116 is cancelled to make way for 150. That one gets paid, so 175 is refused before a third
// row is made.
it('takes a charge back before the same ticket is charged another amount, unless it was paid', async () => {
  const primero = await abiertos().cobrar(venta('t1'))
  await abiertos().cobrar(venta('t1', 150))
  expect(await abiertos().seguir(primero)).toMatchObject({ estado: 'CANCELADO' })
  nube.terminarCobro()
  await expect(abiertos().cobrar(venta('t1', 175))).rejects.toThrow('El cliente ya pagó $150.00')
  expect(cobrosHechos()).toBe(2)
})

it('a charge that the terminal holds on to is called no payment, and is taken back once its ticket is gone', async () => {
  await abrirMostrador()
  const cobro = await abiertos().cobrar(venta('t1'))
  // Answers one cancellation as if the charge were still pending, without touching the real one.
  // It has to be set up again for each attempt that should fail; a later one reaches the server.
  const retener = () =>
    nube.fallar({
      ruta: 'POST /v1/mercadopago/cobros/1/cancelar',
      veces: 1,
      estado: 200,
      cuerpo: { cobro: { ...cobro, estado: 'PENDIENTE' } },
    })
  retener()
  await expect(abiertos().cobrar(venta('t1', 150))).rejects.toThrow('$116.00 sigue en la terminal')
  retener()
  await abiertos().abandonar('t1')
  await abiertos().revisar()
  expect(await buscar('ServicioMercadoPago').obtenerCobro(1)).toMatchObject({ estado: 'CANCELADO' })
})

// Two refusals: the server rejects an unknown terminal outright, while a declined card is found
// out when the ticket is asked about.
it('what is refused leaves nothing open', async () => {
  await expect(abiertos().cobrar({ ...venta('t1'), terminalId: 'otra' })).rejects.toThrow()
  expect(abiertos().todos).toHaveLength(0)
  await abiertos().cobrar(venta('t2'))
  nube.terminarCobro({ estado: 'RECHAZADO' })
  expect(await abiertos().anterioresDe('t2')).toEqual([])
  expect(abiertos().todos).toHaveLength(0)
})

it('goes on showing a payment link that the cloud tells only when it is made', async () => {
  await abrirMostrador()
  const cobro = await abiertos().cobrar({ ticket: 't1', origen: 'VENTA', monto: 116 })
  const { initPoint } = cobro
  expect(initPoint).toContain('https://')
  // Removes the link from the server's copy, so from here on it can only come from what the client
  // kept, also after the restart.
  nube.nube.almacen.hacer("UPDATE cobros SET json = json_remove(json, '$.initPoint')")
  expect(await abiertos().seguir(cobro, true)).toMatchObject({ estado: 'PENDIENTE', initPoint })
  reiniciarCobros()
  expect(await abiertos().anterioresDe('t1')).toMatchObject([{ cobro: { initPoint } }])
})
