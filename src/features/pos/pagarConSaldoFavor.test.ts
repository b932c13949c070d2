/*
 * Plays one sale through on two simulated devices: the till takes a deposit of 34 and sells, the
 * office cancels. After each half both are synchronised, and their balances, debts, payments,
 * drawers and ledger checks are read side by side.
 */
import { expect, test, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'
import { MODAL_COMPLETO } from '#nav/routes/rutas'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

const traer = async () => ({
  ...(await import('#features/accounts/saldoFavor')),
  ...(await import('#features/customers/ServicioClientes')),
  ...(await import('#features/sales/changes/cancelarConPermiso')),
  ...(await import('#features/sales/LineasVendidas')),
  ...(await import('#business/document/cobros')),
  ...(await import('#data/ledger/revisarLibro')),
})

test('a sale that a balance has paid in part is the same on all devices, and cancelled it gives back what each part was', async () => {
  const tienda = nuevaTienda()
  const abrir = (nombre: string) => tienda.equipo({ nombre, traer })
  const [caja, oficina] = [await abrir('caja'), await abrir('oficina')]
  const equipos = [caja, oficina]
  const alDia = async () => {
    // Two rounds are needed: what the second device sends in the first round reaches the first
    // device only in the next.
    for (const equipo of [...equipos, ...equipos]) await equipo.sincronizar()
  }
  // One row for each device, the till first; the expected rows below rely on that order.
  const cuentas = async () => {
    const leidas = []
    for (const { cliente, buscar, ventas, cobradoEn, revisarLibro } of equipos) {
      const { saldoFavor, deudaCliente } = cliente('Ana')
      const cobrado = ventas.todos.map(venta => [cobradoEn(venta, 'EFECTIVO'), venta.saldoPendiente])
      const { pendiente } = buscar('ServicioCaja').resumen(new Date())
      leidas.push([saldoFavor, deudaCliente, cobrado, pendiente, await revisarLibro()])
    }
    return leidas
  }
  await caja.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana' })
  await caja.registrarSaldoFavor(caja.cliente('Ana'), {
    tipo: 'DEPOSITO',
    monto: 34,
    metodoPago: 'TRANSFERENCIA',
    nota: '',
  })
  await caja.caja.seleccionarCliente(caja.cliente('Ana'))
  caja.caja.agregarLineaLibre('Flete', 1, 100)
  // Not awaited yet: charging waits for the payment dialog, which is answered on the next line.
  const cobro = caja.caja.cobrarVenta()
  await caja.responder(['forma-de-pago', { ...EN_EFECTIVO, aFavor: 34 }])
  const { idUuid } = (await cobro)!
  await alDia()
  // The sale comes to 116: 34 from the balance and 82 in cash. Both devices know of the payment,
  // but only the till has the 82 in its drawer.
  expect(await cuentas()).toEqual([
    [0, 0, [[82, 0]], 82, []],
    [0, 0, [[82, 0]], 0, []],
  ])

  // The office loads the sale from its own database, so it must have been synchronised before.
  const venta = await oficina.buscar('ServicioVentas').cargarVentaLocal(idUuid)
  const cancelada = oficina.cancelarConPermiso(venta!)
  await oficina.responder([MODAL_COMPLETO, true], ['dialogo', true])
  expect(await cancelada).toBe(true)
  await alDia()
  // Each part goes back the way it came: 34 to the balance, 82 out of the till's drawer. The
  // payments are left out of this comparison.
  expect((await cuentas()).map(([favor, debe, , enCaja, libro]) => [favor, debe, enCaja, libro])).toEqual([
    [34, 0, 0, []],
    [34, 0, 0, []],
  ])
})
