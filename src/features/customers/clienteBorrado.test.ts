/*
 * Plays a customer's deletion through on several devices of one shop that only learn of each other
 * by synchronizing. The helpers open an office and a till, sell on credit and read who owes; the
 * test runs them in a fixed order, because the sale has to happen before the till hears of the
 * deletion and the office before it hears of the sale.
 */
import { expect, test, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

const permiso = {} as Permiso<'acc.clientes.eliminar'>

/**
 * Imported inside a function, so the modules are loaded when a device calls it and not along with
 * this test.
 */
const traer = async () => ({
  ...(await import('./ServicioClientes')),
  ...(await import('#features/accounts/collections/Cartera')),
  ...(await import('#features/sales/registrarAbono')),
  ...(await import('#data/database/ids')),
})

async function abrirTienda() {
  const tienda = nuevaTienda()
  const [oficina, caja] = [await tienda.equipo({ traer }), await tienda.equipo({ traer })]
  const alDia = async () => {
    // One after the other and in turns, so that what one sends reaches the other and what that one
    // answers comes back. The office goes last to receive the till's final word.
    for (const equipo of [oficina, caja, oficina, caja, oficina]) await equipo.sincronizar()
  }
  return { tienda, oficina, caja, alDia }
}
type Equipo = Awaited<ReturnType<typeof abrirTienda>>['caja']

/**
 * A sale without lines: only the total matters, as the debt that it leaves.
 */
const fiar = ({ buscar, cliente, nuevoUuid }: Equipo, nombreCliente: string, total: number) =>
  buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [],
    totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
    idCliente: cliente(nombreCliente).idCliente,
    nombreCliente,
    descripcion: '',
    notas: '',
    aCredito: true,
  })
/**
 * A new `Cartera` for each call, so the answer comes from the device's present data.
 */
const deben = ({ Cartera }: Equipo) =>
  new Cartera().deudores.map(({ nombreCliente, deudaCliente }) => [nombreCliente, deudaCliente])

test('who was deleted in the office while a till without a line sold to him on credit is asked for his money everywhere', async () => {
  const { tienda, oficina, caja, alDia } = await abrirTienda()
  const servicio = oficina.obtenerServicioClientes()
  for (const nombreCliente of ['Beto', 'Caro']) await servicio.crearClienteLocal({ nombreCliente })
  await alDia()
  // Not synchronized yet: when the office deletes Beto in the next step, it knows nothing of the
  // 232 that he owes. Caro, who owes nothing, is deleted with him for comparison.
  const venta = await fiar(caja, 'Beto', 232)
  await servicio.eliminarClientes([oficina.cliente('Beto'), oficina.cliente('Caro')], permiso)
  expect(oficina.buscar('ListaClientes').todos).toEqual([])
  await alDia()
  // A device that joins after the deletion must come to the same result from what it receives
  // alone.
  const nuevo = await tienda.equipo({ traer })
  await nuevo.sincronizar()
  for (const equipo of [oficina, caja, nuevo]) {
    expect(deben(equipo)).toEqual([['Beto', 232]])
    // No document offers him any more, whoever collects finds him.
    const { paraElegir, conCuenta } = equipo.obtenerServicioClientes()
    // Beto can't be chosen but still has an account; Caro is in neither list.
    expect([paraElegir, conCuenta.map(uno => uno.nombreCliente)]).toEqual([[], ['Beto']])
  }

  await oficina.registrarAbono(oficina.ventas.porUuid(venta.idUuid)!, { monto: 232, metodoPago: 'EFECTIVO' })
  await alDia()
  expect([oficina, caja].map(deben)).toEqual([[], []])
  // Read again, so that an empty list isn't just what was left in memory: having paid doesn't
  // bring him back.
  await oficina.buscar('ListaClientes').recargar()
  expect(oficina.buscar('ListaClientes').todos).toEqual([])

  // Shown again, he is a customer like any other.
  await fiar(caja, 'Beto', 58)
  await caja.obtenerServicioClientes().mostrarClientes([caja.cliente('Beto')])
  await alDia()
  // Only the new 58 is owed, since the 232 were paid.
  expect(oficina.obtenerServicioClientes().paraElegir).toMatchObject([
    { nombreCliente: 'Beto', deudaCliente: 58 },
  ])
})
