/*
 * Plays out what happens on the till when the cloud refuses a record and the user gives it up.
 * Each test does real operations on a till from abrirCaja, then sets the states in the outbox by
 * SQL: 'hecho' for what the cloud took, 'conflicto' for what it refused. The refused record is
 * then given up, through ControladorEstadoSync or by descartarRegistro itself, and money, stock,
 * debt and queue are compared with what they were. Order matters: earlier work has to be 'hecho'
 * before the operation under test, or it would be refused along with it.
 */
import { expect, test } from 'vitest'
import { COLUMNAS_PAGO } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { estaCancelada } from '#business/document/DocumentoVenta'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { calcularTotales } from '#business/document/totales'
import { devolverSinVenta } from '#business/drawer/anticipos'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { descartarRegistro, filasNuevas, leerCola } from '#data/sync/cuidarCola'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { registrarOperacion } from '#data/sync/operaciones'
import { ServicioSincronizacion } from '#data/sync/ServicioSincronizacion'
import { cargarDeuda, pagarDeuda } from '#features/accounts/moverDeuda'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { agregarRenglon } from '#features/accounts/tape/renglones'
import { recibirCasco, registrarCascoPendiente } from '#features/autoparts/cores/recibirCasco'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { cambiarEstadoCotizacion } from '#features/sales/changes/puertas'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { NotasCliente } from '#features/sales/payments/NotasCliente'
import { registrarAbono } from '#features/sales/registrarAbono'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { obtenerDevoluciones } from '#features/warehouse/returns/ServicioDevoluciones'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { ControladorEstadoSync } from './ControladorEstadoSync'

test('a sale that the cloud refuses is given up whole: goods, money, and what waits of it', async () => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'Clavo', stock: 100 }] })
  const drawer = registrar('ServicioCaja', new ServicioCaja())
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad: 4 })
  const { idUuid } = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  await drawer.lectura
  await buscar('ListaVentas').carga
  // 4 pieces at 10 make 40, and 16% tax brings that to 46.40. The comparison is a close one
  // because the sum is a floating-point number.
  expect(drawer.enCaja(new Date())).toBeCloseTo(46.4)
  // Without a WHERE the whole queue is refused, so the cloud has nothing of this sale.
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto', error = 'No se pudo guardar (x)'")
  const [rechazada] = (await leerCola()).rechazadas
  expect(filasNuevas(rechazada!, 'ventas')).toEqual([idUuid])

  // The cancellation is made while the sale itself is still refused, so it hangs on a record the
  // cloud never got. Giving up the sale has to clear both, which is why the open list is checked
  // as well as the refused one.
  await cancelarVenta((await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, {} as never)
  await descartarRegistro(rechazada!)
  expect(await leerCola()).toMatchObject({ abiertas: [], rechazadas: [] })
  expect(estaCancelada(buscar('ListaVentas').porUuid(idUuid)!)).toBe(true)
  // The 4 pieces are back, once and not twice although the sale was both cancelled and given up:
  // 100, not 104. The drawer holds 0 again, and the check of the ledger finds nothing to report.
  expect([caja.articulo('Clavo').stock, drawer.enCaja(new Date()), await revisarLibro()]).toEqual([
    100,
    0,
    [],
  ])
})

test('a payment that the cloud refuses is given up whole: on the note, for its customer and in the drawer', async () => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'Clavo' }], clientes: [{ nombreCliente: 'Ana' }] })
  const drawer = registrar('ServicioCaja', new ServicioCaja())
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 100, cantidad: 1 })
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: false, tasaIva: 0 }),
    idCliente: caja.cliente('Ana').idCliente,
    nombreCliente: 'Ana',
    descripcion: '',
    notas: '',
    aCredito: true,
  })
  await drawer.lectura
  // The credit sale now counts as taken by the cloud, so the update after the payment refuses the
  // payment alone.
  await caja.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await registrarAbono(venta, { monto: 30, metodoPago: 'EFECTIVO' })
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  // Read anew at each call: what the note still owes, what Ana owes, what the drawer holds and how
  // many records are refused.
  const cuentas = async () => [
    caja.ventas.porUuid(venta.idUuid)?.saldoPendiente,
    caja.cliente('Ana').deudaCliente,
    drawer.enCaja(new Date()),
    (await leerCola()).rechazadas.length,
  ]
  const c = new ControladorEstadoSync()
  const descartar = async (si: boolean) => {
    // Not awaited yet, because the promise settles only after the dialog is answered. Awaiting it
    // here would leave the test hanging before responder gets its turn.
    const hecho = c.descartar((await leerCola()).rechazadas[0]!)
    await responder([MODAL_COMPLETO, si])
    await hecho
  }
  await descartar(false)
  // Answering no changes nothing: 100 less the 30 paid leaves 70 on the note and for Ana, the 30
  // stay in the drawer and the record stays refused.
  expect(await cuentas()).toEqual([70, 70, 30, 1])
  await descartar(true)
  // Answering yes undoes the payment in all three places: both debts are 100 again and the drawer
  // is at 0.
  expect(await cuentas()).toEqual([100, 100, 0, 0])
  expect([(await leerCola()).abiertas, await revisarLibro()]).toEqual([[], []])
  c.alCerrar()
})

test('so is one on a tape', async () => {
  const { base, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const drawer = registrar('ServicioCaja', new ServicioCaja())
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  await drawer.lectura
  await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo: 'Local' })
  // The line of 50 on the tape belongs to the cloud from here on; what gets refused below is just
  // its payment.
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await new NotasCliente(cliente('Ana')).liquidarTodo('EFECTIVO')
  await base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  const cuentas = () => [cliente('Ana').deudaCliente, drawer.enCaja(new Date())]
  expect(cuentas()).toEqual([0, 50])
  const c = new ControladorEstadoSync()
  const hecho = c.descartar((await leerCola()).rechazadas[0]!)
  await responder([MODAL_COMPLETO, true])
  await hecho
  // The payment had moved 50 from Ana's debt to the drawer, and giving it up moves the same 50
  // back. The line itself stays owed.
  expect(cuentas()).toEqual([50, 0])
  expect([await leerCola(), await revisarLibro()]).toEqual([
    { abiertas: [], rechazadas: [], conAviso: [] },
    [],
  ])
  c.alCerrar()
})

/**
 * The 30 a piece equal the deposit on the pending core below, and they are given back in cash so
 * that the drawer shows a difference.
 */
const TRAIDO = { cantidad: 1, porPieza: 30, forma: 'efectivo', condicion: 'chatarra', notas: '' } as const

test('so is all else that moved money or goods, also where the cloud has taken a part of it', async () => {
  const { base, articulo, cliente } = await abrirCaja({
    articulos: ['PAN', 'SAL'].map(nombre => ({ nombre, stock: 10, precioCompra: 5 })),
    clientes: [{ nombreCliente: 'Ana' }],
  })
  const drawer = registrar('ServicioCaja', new ServicioCaja())
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  registrar('ListaSucursales', new ListaSucursales())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await Promise.all([drawer.lectura, proveedores.carga])
  const permiso = {} as never
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'PANADERO' }))
  const panadero = () => proveedores.porUuid(idUuid)!
  // A debt to start from, so that the payment of 200 and the return set against the debt have
  // something to lower.
  await cargarDeuda({ ...panadero(), esProveedor: true }, { monto: 500 }, permiso)
  // Ten pieces of PAN at 8, either paid from the drawer or bought on credit. The first shows in
  // the cash figure, the second in the supplier's debt, and both in the stock.
  const recibir = (como: { aCredito: boolean; deCaja: boolean }) =>
    obtenerIngresos().crearIngreso(
      {
        ...SIN_PAPELES,
        ...como,
        idProveedor: idUuid,
        fecha: new Date(),
        conIva: true,
        lineas: [{ articulo: articulo('PAN'), cantidad: 10, costo: 8, nota: '' }],
      },
      permiso,
    )
  // Two pieces of each article go back, for cash or against the debt. Two lines in one return
  // check that giving it up restores the stock of every line, not just the first.
  const devolver = (como: { enEfectivo?: boolean; descontarDeuda: boolean }) =>
    obtenerDevoluciones().registrar({
      ...como,
      proveedor: panadero(),
      motivo: '',
      referencia: '',
      lineas: ['PAN', 'SAL'].map(nombre => ({ articulo: articulo(nombre), cantidad: 2, series: [] })),
    })
  const deposito = { tipo: 'DEPOSITO', monto: 70, metodoPago: 'EFECTIVO', nota: '' } as const
  const pago = { monto: 200, metodo: 'EFECTIVO', fuente: 'CAJA' } as const
  // All the figures the operations below can move, in one list, so that a single comparison also
  // catches a change in one that should have stayed put.
  const cuentas = () => [
    panadero().deuda,
    articulo('PAN').stock,
    articulo('SAL').stock,
    drawer.resumen(new Date()).pendiente,
    cliente('Ana').saldoFavor,
  ]
  // Registered ahead of the loop, so its own record is 'hecho' by the time the core is received,
  // and just the receiving is refused.
  const casco = await registrarCascoPendiente(
    {
      nombrePieza: 'Marcha',
      idCliente: cliente('Ana').idUuid,
      nombreCliente: 'Ana',
      cantidad: 1,
      importeDeposito: 30,
      folioVenta: '',
      notas: '',
    },
    permiso,
  )
  const c = new ControladorEstadoSync()
  // Of each the cloud refuses the rows of that table, and has the others.
  for (const [tabla, hacer] of [
    ['movimientos_deuda', () => pagarDeuda({ ...panadero(), esProveedor: true }, pago, permiso)],
    ['movimientos_deuda', () => registrarSaldoFavor(cliente('Ana'), deposito)],
    ['compras', () => recibir({ aCredito: false, deCaja: true })],
    ['compras', () => recibir({ aCredito: true, deCaja: false })],
    ['devoluciones_proveedor', () => devolver({ enEfectivo: true, descontarDeuda: false })],
    ['movimientos_deuda', () => devolver({ descontarDeuda: true })],
    ['movimientos_cascos', () => recibirCasco(casco, TRAIDO, { clave: 'acc.ventas.cancelar' } as never)],
  ] as const) {
    // Closes whatever the setup or the round before left in the queue, so that the rows still open
    // after hacer are its own.
    await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
    const antes = cuentas()
    await hacer()
    // Guards the test itself: an operation that moved nothing would pass the final comparison
    // without proving anything.
    expect(cuentas()).not.toEqual(antes)
    // Looks for the table's name in the JSON text of the payload, so a record counts as soon as
    // one of its rows is of that table.
    const suya = `payloadJson LIKE '%"tabla":"${tabla}"%'`
    // Splits the operation: its records that name the table are refused and its others count as
    // taken. The condition on the state keeps records of earlier rounds out, since they may name
    // the same table.
    await base.ejecutar(`UPDATE outbox SET estado = iif(${suya} AND estado <> 'hecho', 'conflicto', 'hecho')`)
    // Ledger entries whose id is in no unfinished payload stop being pending, as if the cloud had
    // them. This has to follow the update above, because it reads the states that one sets.
    await base.ejecutar(
      "UPDATE libro SET pendiente = 0 WHERE NOT EXISTS (SELECT 1 FROM outbox WHERE estado <> 'hecho' AND instr(payloadJson, libro.id))",
    )
    const descartada = c.descartar((await leerCola()).rechazadas[0]!)
    await responder([MODAL_COMPLETO, true])
    await descartada
    // Back to the figures from before the operation, even where part of it had been taken. As each
    // round ends where it began, the next one starts from sound stock and debt.
    expect([cuentas(), (await leerCola()).rechazadas, await revisarLibro()]).toEqual([antes, [], []])
  }
  c.alCerrar()
})

test('an expense that was kept from the cloud is taken back here alone: there it would be money that came in', async () => {
  const { base } = await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await caja.registrarGasto({ monto: 15, categoria: 'Hielo', concepto: '' })
  await base.ejecutar("UPDATE outbox SET estado = 'conflicto'")
  await descartarRegistro((await leerCola()).rechazadas[0]!)
  // Giving up the record leaves the expense in place: the 15 did leave the drawer, whatever the
  // cloud says.
  expect(caja.resumen(new Date()).pendiente).toBe(-15)
  // Taking the expense back brings the drawer to 0 and must queue nothing. The cloud never had the
  // 15 going out, so a reversal sent there would count as 15 coming in.
  await caja.anular(caja.movimientos[0]!)
  expect([caja.resumen(new Date()).pendiente, (await leerCola()).abiertas]).toEqual([0, []])
})

// Each case names what was done and does it, given the sale as stored here. Some go through the
// real feature, others queue just the rows that matter, with 'antes' holding the value before the
// change.
test.each<[string, (venta: DetalleVenta) => Promise<unknown>]>([
  ['took a sale back', venta => cancelarVenta(venta, {} as never)],
  [
    'gave back the VAT of its invoice',
    ({ idUuid: id }) =>
      registrarOperacion({
        tipo: 'venta.ajustar_saldo',
        descripcion: '',
        filas: [{ tabla: 'ventas', id, campos: { iva_cobrado: { monto: 0 } } }],
      }),
  ],
  ...COLUMNAS_PAGO.map(([forma, columna]): [string, (venta: DetalleVenta) => Promise<unknown>] => [
    `was paid in other parts, ${forma}`,
    ({ idUuid: id }) =>
      registrarOperacion({
        tipo: 'venta.crear',
        descripcion: '',
        registro: id,
        filas: [
          {
            tabla: 'ventas',
            id,
            campos: { forma_pago: 'mixto', [columna]: 20 },
            antes: { forma_pago: 'mixto', [columna]: 10 },
          },
        ],
      }),
  ]),
  [
    'is owed more on',
    ({ idUuid: id }) =>
      registrarOperacion({
        tipo: 'venta.ajustar_saldo',
        descripcion: '',
        filas: [{ tabla: 'ventas', id, campos: { pago_credito: 20 }, antes: { pago_credito: 10 } }],
      }),
  ],
  [
    'gave a deposit back for something',
    () => {
      // The deposit of 200 goes back without a sale behind it. The rows for that money travel in
      // the same operation as the cancelled layaway, so they are refused together; the list of
      // rows may be absent, hence the fallback to an empty one.
      const [id, dinero] = [nuevoUuid(), { concepto: 'Apartado', categoria: 'Anticipos' } as const]
      const { enEquipo, filas } = devolverSinVenta(id, { EFECTIVO: 200 }, dinero)
      const apartado = { tabla: 'apartados', id, campos: { estado: 'cancelado' } }
      return registrarOperacion({
        tipo: 'apartado.sync',
        descripcion: '',
        enEquipo,
        filas: [apartado, ...(filas ?? [])],
      })
    },
  ],
  [
    'sold what was put aside',
    () => {
      const id = nuevoUuid()
      const apartado = {
        tabla: 'apartados',
        id,
        campos: { estado: 'entregado' },
        antes: { estado: 'abierto' },
      }
      // A new row beside a changed one: the sale could be dropped by itself, but the layaway it
      // closes is one that the cloud has as open.
      const venta = { tabla: 'ventas', id: nuevoUuid(), nueva: true as const, campos: { estado: 'cerrada' } }
      return registrarOperacion({ tipo: 'venta.crear', descripcion: '', filas: [apartado, venta] })
    },
  ],
])('what %s that the cloud has waits until it gets there: that money is gone', async (_, devolver) => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'Clavo', stock: 100 }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad: 4 })
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  await caja.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await devolver((await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!)
  // The sale was marked 'hecho' before devolver ran, so only what was done to it afterwards is
  // refused.
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  const c = new ControladorEstadoSync()
  const { rechazadas } = await leerCola()
  const hecho = c.descartar(rechazadas[0]!)
  // Just a notice is answered here, not the question with yes or no of the tests above: the user
  // gets no choice to give this up.
  await responder(['aviso'])
  await hecho
  // The same records as before, unchanged, so they can still reach the cloud later.
  expect((await leerCola()).rechazadas).toEqual(rechazadas)
  c.alCerrar()
})

test('notes that were joined are owed on where the cloud refuses that: none of it can be given up', async () => {
  const caja = await abrirCaja({
    articulos: [{ nombre: 'Clavo', stock: 100 }],
    clientes: [{ aliasCliente: 'ANA' }],
  })
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  const { idArticulo } = caja.articulo('Clavo')
  const { idUuid, idCliente } = buscar('ListaClientes').todos[0]!
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad: 4 })
  // Two credit notes of 4 × 10 = 40 each, without tax, for the same customer.
  const notas = await Promise.all(
    [1, 2].map(() =>
      buscar('ServicioVentas').crearVenta({
        uuid: nuevoUuid(),
        lineas: [linea],
        totales: calcularTotales([linea], { aplicaIva: false, tasaIva: 0 }),
        idCliente,
        nombreCliente: 'ANA',
        descripcion: '',
        notas: '',
        aCredito: true,
      }),
    ),
  )
  await caja.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await unirNotas(notas)
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  const c = new ControladorEstadoSync()
  const { rechazadas } = await leerCola()
  expect(rechazadas).toHaveLength(3)
  // Each record is tried in turn, since giving up any one of them would leave the join half
  // undone.
  for (const rechazada of rechazadas) {
    const hecho = c.descartar(rechazada)
    await responder(['aviso'])
    await hecho
  }
  expect((await leerCola()).rechazadas).toEqual(rechazadas)
  // Still 40 + 40 = 80: the debt is neither lost with the old notes nor counted twice with the
  // joined one.
  expect(buscar('ListaClientes').porUuid(idUuid)?.deudaCliente).toBe(80)
  c.alCerrar()
})

test.each([
  ['changed and cancelled', 1],
  ['joined with another', 2],
])('quotes are open again once it was kept from the cloud that they were %s', async (_, cuantas) => {
  const caja = await abrirCaja({ articulos: [{ nombre: 'Clavo' }] })
  registrar('MonitorConexion', new MonitorConexion())
  registrar('ServicioSincronizacion', new ServicioSincronizacion())
  const { idArticulo } = caja.articulo('Clavo')
  const linea = leerLineaDocumento({ idArticulo, nombreArticulo: 'Clavo', precioUnitario: 10, cantidad: 4 })
  // A function rather than a constant, because every call needs a uuid of its own.
  const documento = () => ({
    uuid: nuevoUuid(),
    lineas: [linea],
    totales: calcularTotales([linea], { aplicaIva: true, tasaIva: 16 }),
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  const ventas = buscar('ServicioVentas')
  const cotizaciones = await Promise.all(
    Array.from({ length: cuantas }, () => ventas.guardarCotizacion(documento())),
  )
  await caja.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  // The number of quotes picks the case: two are joined, while a single one is saved again with
  // changes and then cancelled.
  if (cuantas > 1) await unirNotas(cotizaciones)
  else {
    await ventas.guardarCotizacion(documento(), cotizaciones[0])
    await cambiarEstadoCotizacion(cotizaciones[0]!.idUuid, 'CANCELADA')
  }
  await caja.base.ejecutar("UPDATE outbox SET estado = 'conflicto' WHERE estado <> 'hecho'")
  const c = new ControladorEstadoSync()
  for (const { idUuid } of cotizaciones) {
    // Found by the quote's own id and read from the queue anew each time, as the list changes with
    // every record given up.
    const hecho = c.descartar((await leerCola()).rechazadas.find(({ localId }) => localId === idUuid)!)
    await responder([MODAL_COMPLETO, true])
    await hecho
    expect(buscar('ListaVentas').porUuid(idUuid)).toMatchObject({ estadoDocumento: 'ABIERTA' })
    // An open quote that kept the mark of the join would still pass for part of another document,
    // so that has to be gone too.
    expect(buscar('ListaVentas').porUuid(idUuid)?.folioUnion).toBeFalsy()
  }
  c.alCerrar()
})
