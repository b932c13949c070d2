/*
 * Runs supplier orders through their life, from reading a title to ticking off, receiving,
 * cancelling a receipt and deleting, on a test database that is opened before each test. The lists
 * and services are the real ones, registered by hand where others look them up. Most writes carry
 * the permission obtained in the setup, and results are checked on the service's records, and in
 * places on the outbox rows waiting for the cloud or on a second service that reads the same
 * database.
 */
import { beforeEach, expect, test } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import type { ParteOperacion } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscar, registrar } from '#registry'
import { ListaProveedores } from '../ListaProveedores'
import { contarPalomitas } from './AvisoSinSenal'
import { ControladorPedidoProveedor } from './ControladorPedidoProveedor'
import { datosDePedido } from './editarDatosPedido'
import { porLlegar } from './PedidoProveedor'
import { leerTitulo } from './pedirTitulo'
import { type PermisoPedido, pedirPedido } from './permisoPedido'
import { ServicioPedidosProveedor } from './ServicioPedidosProveedor'

/**
 * Both are set anew before each test, so no test sees the database or permission of another.
 */
let permiso: PermisoPedido
let tienda: Awaited<ReturnType<typeof abrirBaseDePrueba>>
// The order matters: the database must be open before a list loads from it, and the role must be
// set before the permission is asked for. As administrator it is granted without a dialog to
// answer, which the `!` relies on.
beforeEach(async () => {
  tienda = await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  permiso = (await pedirPedido(''))!
})

test('an order is made, ticked off and changed, each line waits by itself for the cloud, and no stock moves', async () => {
  // Registered before the order is made, because the line takes its supplier from the product's
  // preferred one.
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const articulos = new ServicioArticulos()
  // The product names its supplier by `idProveedor`, while the order line is expected to hold that
  // supplier's UUID.
  const clavo = await articulos.crearArticuloLocal(
    { nombre: 'Clavo', sku: 'C', precioCompra: 2.5, idProveedorPreferido: norte.idProveedor },
    { deltaStock: 7 },
  )
  const pija = await articulos.crearArticuloLocal({ nombre: 'Pija', sku: 'P' }, { deltaStock: 4 })

  const servicio = new ServicioPedidosProveedor()
  // The spaces around the title are there to be trimmed; it is read back below as `Surtido`.
  const pedido = await servicio.crear(' Surtido ', [{ articulo: clavo, cantidad: 3 }], permiso)
  const mas = [
    { articulo: clavo, cantidad: 2 },
    { articulo: pija, cantidad: 1 },
  ]
  // The nail is on the order already, so its line grows from 3 to 5 instead of a second one being
  // added; the screw gets a new line.
  await servicio.agregar(pedido, mas, permiso)
  const stock = () => [clavo, pija].map(({ idUuid }) => buscar('ListaArticulos').porUuid(idUuid)?.stock)
  expect(stock()).toEqual([7, 4])
  const [primera, segunda] = servicio.lineasDe(pedido)
  expect(primera).toMatchObject({ cantidad: 5, idProveedor: norte.idUuid, costoUnitario: 2.5 })
  expect(segunda).toMatchObject({ nombre: 'Pija', idProveedor: '', costoUnitario: undefined })
  const marcadas = servicio.lineasDe(pedido).map(linea => ({ ...linea, marcado: true }))
  // The third argument is the lines as they were before the change, against which the new ones are
  // compared.
  await servicio.guardarLineas(pedido, marcadas, servicio.lineasDe(pedido), permiso)
  // The screw's line is among the earlier lines but not among the new ones, which removes it.
  await servicio.guardarLineas(pedido, [marcadas[0]!], servicio.lineasDe(pedido), permiso)
  await servicio.cambiar(pedido, { estado: 'COMPLETADO' }, permiso)

  const cola = await tienda.base.consultar<{ payloadJson: string }>(
    "SELECT payloadJson FROM outbox WHERE op = 'pedido.guardar'",
  )
  // There were five writes, yet three entries wait: one for the order and one for each of its two
  // lines. Later changes to a record that is still waiting join its entry.
  expect(cola).toHaveLength(3)
  const filas: { tabla: string; campos: object }[] = cola.flatMap(
    ({ payloadJson }) => JSON.parse(payloadJson).filas,
  )
  expect(filas.find(({ tabla }) => tabla === 'compras')?.campos).toMatchObject({
    estado: 'pedido_completado',
  })
  // The nail's line carries its final quantity and tick, the screw's line its deletion.
  expect(filas.filter(({ tabla }) => tabla === 'compra_detalle').map(({ campos }) => campos)).toMatchObject([
    { cantidad: 5, marcado: true },
    { borrado_en: expect.any(String) },
  ])

  // A second service loads from the database, which shows that what the first holds in memory was
  // really stored.
  const otro = new ServicioPedidosProveedor()
  await otro.carga
  expect(otro.pedidos.todos).toMatchObject([
    { titulo: 'Surtido', estado: 'COMPLETADO', idPedido: pedido.idPedido },
  ])
  expect(otro.lineasDe(pedido)).toEqual(servicio.lineasDe(pedido))
  expect(await revisarLibro()).toEqual([])
  expect(stock()).toEqual([7, 4])

  await servicio.borrar(pedido, permiso)
  expect([servicio.pedidos, servicio.lineas].map(({ todos }) => todos)).toEqual([[], []])
})

test('what was ordered is on the order also when its product has been joined to another one, and isn’t ordered again', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const articulos = new ServicioArticulos()
  const queda = await articulos.crearArticuloLocal({ nombre: 'Clavo', stockMinimo: 5 })
  const sobra = await articulos.crearArticuloLocal({ nombre: 'Clabo', stockMinimo: 5 })
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  // Orders 8 of the product that is about to disappear into the other one.
  const pedido = await servicio.crear('', [{ articulo: sobra, cantidad: 8 }], permiso)
  await articulos.unirArticulos([{ queda, sobra, datos: queda }])
  const de = new ControladorPedidoProveedor(pedido.idUuid)
  // The remaining product has a minimum of 5 and no stock, but the 8 on their way cover it, so
  // nothing is missing.
  expect([de.faltantes, de.renglones.falta]).toEqual([[], undefined])
  await de.marcar(de.lineas, true)
  await de.renglones.cambiar(de.renglones.todos[0]!, { cantidad: 9 })
  // Polled, so that the test doesn't depend on the row being saved by the time `cambiar` resolves.
  await expect.poll(() => servicio.lineas.todos).toMatchObject([{ cantidad: 9, marcado: true }])
  // The quantity is filed under the product that remains, although the line was made for the
  // other.
  expect(servicio.porVenir).toEqual(new Map([[queda.idUuid, 9]]))
})

test('a tick waits for the cloud, and so does one that was taken back; a line that never had one does not', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const clavo = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Clavo' })
  const servicio = new ServicioPedidosProveedor()
  const pedido = await servicio.crear('', [{ articulo: clavo, cantidad: 5 }], permiso)
  const esperan = () => contarPalomitas(servicio.lineasDe(pedido))
  const marcar = async (marcado: boolean) => {
    // The lines as they are now serve both as the base of the new ones and as the earlier state
    // they are compared with.
    const vistas = servicio.lineasDe(pedido)
    await servicio.guardarLineas(
      pedido,
      vistas.map(linea => ({ ...linea, marcado })),
      vistas,
      permiso,
    )
    return esperan()
  }
  // Array elements are evaluated from left to right, so these steps run in turn: never ticked 0,
  // ticked 1, and unticked before anything was sent 0 again.
  expect([await esperan(), await marcar(true), await marcar(false)]).toEqual([0, 1, 0])
  await marcar(true)
  // Marks all that waits as sent, as if the cloud had taken it.
  await tienda.base.consultar("UPDATE outbox SET estado = 'ok'")
  // Nothing waits after sending; taking the tick back now counts as 1, because this time the tick
  // itself had already gone out.
  expect([await esperan(), await marcar(false)]).toEqual([0, 1])
  // With a signal it only waits its turn.
  registrar('MonitorConexion', { enLinea: true } as never)
  expect(await esperan()).toBe(0)
})

test('an order of 800 g is done when 100 and 700 have come', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const queso = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Queso', permiteDecimales: true })
  const servicio = new ServicioPedidosProveedor()
  const { idUuid } = await servicio.crear('', [{ articulo: queso, cantidad: 0.8 }], permiso)
  // Read afresh on each call, since the state has to be seen after each receipt.
  const pedido = () => servicio.pedidos.porUuid(idUuid)!
  // After 0.1 there are 0.7 to come and the order stays open. In floating point 0.1 + 0.7 is
  // 0.7999999999999999, so without rounding the remainder would be a trace above 0 and the order
  // would never be completed.
  for (const llega of [0.1, 0.7]) {
    expect(pedido().estado).toBe('ABIERTO')
    await registrarOperacion({
      tipo: 'ingreso.crear',
      descripcion: '',
      ...servicio.recepcion(pedido(), nuevoUuid(), [{ idArticulo: queso.idUuid, cantidad: llega }]),
    })
  }
  expect(pedido().estado).toBe('COMPLETADO')
})

test('what came of an order before its receipts told it still counts, and can still be cancelled', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const clavo = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Clavo' })
  const servicio = new ServicioPedidosProveedor()
  const { idUuid } = await servicio.crear('', [{ articulo: clavo, cantidad: 5 }], permiso)
  const anotar = (parte: ParteOperacion) =>
    registrarOperacion({ tipo: 'ingreso.crear', descripcion: '', ...parte })
  const pedido = () => servicio.pedidos.porUuid(idUuid)!
  const piezas = (cantidad: number) => [{ idArticulo: clavo.idUuid, cantidad }]
  const faltan = () => servicio.lineasDe({ idUuid }).map(porLlegar)

  const linea = servicio.lineas.todos[0]!.idUuid
  // Writes the received quantity straight into the row, which the line's own column never does as
  // it has no `escribir`. That is how an arrival counted without a receipt record is set up.
  const contadas = { tabla: 'compra_detalle' as const, id: linea, campos: { cantidad_recibida: 2 } }
  await anotar({ enEquipo: () => {}, filas: [contadas] })
  expect(faltan()).toEqual([3])
  // `antiguo` stands for the receipt behind the 2 pieces in the row; no arrival is ever recorded
  // under its UUID.
  const [antiguo, nuevo, deMas] = [nuevoUuid(), nuevoUuid(), nuevoUuid()]
  await anotar(servicio.recepcion(pedido(), nuevo, piezas(3)))
  // One piece more than was ordered: what is still to come stops at 0 instead of turning negative.
  await anotar(servicio.recepcion(pedido(), deMas, piezas(1)))
  expect([pedido().estado, faltan()]).toEqual(['COMPLETADO', [0]])
  // Taking back the surplus piece leaves the 2 and the 3 that make up the 5, so the order stays
  // completed.
  await anotar(servicio.recepcionCancelada(pedido(), deMas, piezas(1)))
  expect([pedido().estado, faltan()]).toEqual(['COMPLETADO', [0]])
  // Cancelled twice on purpose: the 2 pieces may be taken off once only, so 2 are missing and not
  // 4, and the order opens again.
  for (let vez = 0; vez < 2; vez++) await anotar(servicio.recepcionCancelada(pedido(), antiguo, piezas(2)))
  expect([pedido().estado, faltan()]).toEqual(['ABIERTO', [2]])
  // With the 3 of the recorded receipt gone as well, all 5 are to come again.
  await anotar(servicio.recepcionCancelada(pedido(), nuevo, piezas(3)))
  expect(faltan()).toEqual([5])
})

test('a barcode is no title of an order, whether somebody knows it or not', async () => {
  const crear = new ServicioArticulos()
  const pija = await crear.crearArticuloLocal({ nombre: 'Pija', codigoBarras: '7501000111222' })
  const leidos = await Promise.all(
    ['7501000111222', '7509999999999', '31122026', ' Surtido '].map(escrito => leerTitulo(escrito)),
  )
  // A known barcode becomes an entry of one piece and an unknown one is dropped, both leaving the
  // title empty. The eight digits stay a title, and ordinary text is trimmed.
  expect(leidos).toEqual([
    { titulo: '', entradas: [{ articulo: buscar('ListaArticulos').porUuid(pija.idUuid), cantidad: 1 }] },
    { titulo: '', entradas: [] },
    { titulo: '31122026', entradas: [] },
    { titulo: 'Surtido', entradas: [] },
  ])
})

test('a size whose code begins an order, or is asked for again, stands in a line of its own', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  // Sizes are a module that has to be switched on before their codes are used.
  await registrar('ServicioModulos', new ServicioModulos()).guardar({ variantes: true })
  const playera = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Playera' })
  const variantes = obtenerListaVariantes()
  await variantes.carga
  const [m, g] = await Promise.all(
    ['7503000000017', '7503000000024'].map((codigoBarras, i) =>
      variantes.guardar(variantes.nuevo({ idProducto: playera.idUuid, talla: i ? 'G' : 'M', codigoBarras })),
    ),
  )
  const servicio = new ServicioPedidosProveedor()
  // The code belongs to size M, so the order begins with one piece of that size.
  const { titulo, entradas } = await leerTitulo('7503000000017')
  const pedido = await servicio.crear(titulo, entradas, permiso)
  const otras = [m, g, undefined].map(talla => ({
    articulo: playera,
    cantidad: 2,
    idVariante: talla?.idUuid,
  }))
  await servicio.agregar(pedido, otras, permiso)
  // Lines are told apart by product and size together: M grows from 1 to 3, G gets its own 2, and
  // the 2 without a size stand apart with an empty UUID.
  expect(servicio.lineasDe(pedido).map(({ idVariante, cantidad }) => [idVariante, cantidad])).toEqual([
    [m!.idUuid, 3],
    [g!.idUuid, 2],
    ['', 2],
  ])
})

test('notes that nobody has agreed to yet stay in their window', async () => {
  registrar('ListaProveedores', new ListaProveedores())
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { idUuid } = await servicio.crear('Surtido', [], permiso)
  // Changed only after the order exists: a salesperson's saving has to be authorised in a dialog,
  // which the loop below answers.
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const f = datosDePedido(new ControladorPedidoProveedor(idUuid))
  // A blank title doesn't replace the old one; `Surtido` is expected even after the yes.
  f.cambiar('titulo', ' ')
  f.cambiar('notas', 'Sin prisa')
  // Both rounds use the same form, so the notes refused in the first are still in it to be saved
  // in the second.
  for (const [dado, notas] of [
    [false, ''],
    [true, 'Sin prisa'],
  ] as const) {
    // Started together because `guardar` waits for the dialog that `responder` answers; awaiting
    // one before starting the other would leave it without its answer.
    const [guardado] = await Promise.all([f.guardar(), responder(['autorizacion', dado])])
    // A refusal gives undefined and not false, hence `dado || undefined`.
    expect(guardado).toBe(dado || undefined)
    expect(servicio.pedidos.porUuid(idUuid)).toMatchObject({ titulo: 'Surtido', notas })
  }
})
