/*
 * Runs simulated devices of one shop and checks what each drawer holds once the office cancels a
 * sale whose money other tills took in. A device acts on its own copy of the data, so alDia has to
 * carry changes across before drawers and debts are compared.
 */
import { expect, test, vi } from 'vitest'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'
import { MODAL_COMPLETO } from '#nav/routes/rutas'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

const traer = async () => ({
  ...(await import('./cambiarFormaPago')),
  ...(await import('./cancelarConPermiso')),
  ...(await import('./cancelarVenta')),
  ...(await import('../registrarAbono')),
  ...(await import('#features/customers/ServicioClientes')),
  ...(await import('#data/database/ids')),
})

test('a note that is cancelled in the office: each till gives back what it was paid, or the office does', async () => {
  const tienda = nuevaTienda()
  const abrir = (nombre: string) => tienda.equipo({ nombre, traer })
  const [oficina, una, otra] = [await abrir('oficina'), await abrir('una'), await abrir('otra')]
  const equipos = [oficina, una, otra]
  const alDia = async () => {
    // The list is walked twice, so that what the last device sends can still reach the first.
    for (const equipo of [...equipos, ...equipos]) await equipo.sincronizar()
  }
  const cajones = () => equipos.map(({ buscar }) => buscar('ServicioCaja').resumen(new Date()).pendiente)
  await una.obtenerServicioClientes().crearClienteLocal({ nombreCliente: 'Ana' })
  const { idUuid } = await una.buscar('ServicioVentas').crearVenta({
    uuid: una.nuevoUuid(),
    lineas: [],
    totales: { subtotal: 500, tasaIva: 0, iva: 0, descuento: 0, total: 500 } as never,
    idCliente: una.cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
  await alDia()
  // Payments of 10, 20 and 40 add up differently in every combination, so a drawer's total shows
  // whose money was given back.
  for (const [i, equipo] of equipos.entries())
    await equipo.registrarAbono(equipo.ventas.porUuid(idUuid)!, {
      monto: 10 * 2 ** i,
      metodoPago: 'EFECTIVO',
    })
  await alDia()
  expect(cajones()).toEqual([10, 20, 40])

  const venta = await oficina.buscar('ServicioVentas').cargarVentaLocal(idUuid)
  // Not awaited yet: the promise stays open until the dialogs below are answered.
  const cancelada = oficina.cancelarConPermiso(venta!)
  // The office pays back its own money, and that of one of the tills.
  await oficina.responder([MODAL_COMPLETO, true], ['dialogo', false], ['dialogo', true])
  expect(await cancelada).toBe(true)
  for (let vez = 0; vez < 2; vez++) await alDia()
  // The office held 10 and pays out 10 + 20, which leaves -20; the second till keeps its 20, and
  // the third returns its own 40.
  expect(cajones()).toEqual([-20, 20, 0])
  // Of the 500 owed, 70 was paid; cancelling must clear the other 430 without leaving the 70 as a
  // balance on any device.
  expect(equipos.map(({ cliente }) => cliente('Ana').deudaCliente)).toEqual([0, 0, 0])
})

test('a till that hears at once how a sale was really paid, and that it is cancelled, gives back what it had', async () => {
  const tienda = nuevaTienda()
  const [oficina, caja] = [
    await tienda.equipo({ nombre: 'oficina', traer }),
    await tienda.equipo({ nombre: 'caja', traer }),
  ]
  const alDia = async () => {
    for (const equipo of [caja, oficina, caja]) await equipo.sincronizar()
  }
  const pago = { formaPagoSat: '01', terminacionTarjeta: '', folioPago: '', tipoCobro: 'EFECTIVO' }
  const { idUuid } = await caja.buscar('ServicioVentas').crearVenta(
    {
      uuid: caja.nuevoUuid(),
      lineas: [],
      nombreCliente: '',
      descripcion: '',
      notas: '',
      totales: { subtotal: 500, tasaIva: 0, iva: 0, descuento: 0, total: 500 } as never,
      aCredito: false,
    },
    pago,
  )
  await alDia()
  // Loaded afresh for each step: cancelarVenta refuses a view whose consequences differ from the
  // stored sale, as one from before the change to card would.
  const completa = async () => (await oficina.buscar('ServicioVentas').cargarVentaLocal(idUuid))!
  await oficina.cambiarFormaPago(await completa(), { ...pago, tipoCobro: 'TARJETA_DEBITO' }, {} as never)
  // No sync comes between the two changes, so the till gets both together.
  await oficina.cancelarVenta(await completa(), {} as never, new Set(['caja']))
  for (let vez = 0; vez < 2; vez++) await alDia()
  const cajones = [oficina, caja].map(({ buscar }) => buscar('ServicioCaja').cuentas(new Date()).total)
  // Neither the 500 first booked as cash nor its move to card may linger in either drawer.
  expect(cajones.map(({ pendiente, tarjeta }) => [pendiente, tarjeta])).toEqual([
    [0, 0],
    [0, 0],
  ])
})
