/*
 * Follows perishable batches and returnable containers through a test database, from the services
 * that change them to the lists and pages that show them. The first cases check the freshness
 * rules with plain dates and need no records. The batch test is one long story in which each step
 * starts from the stock that the previous one left, so its steps can't be reordered. The container
 * tests record loans, returns and losses, some made here and some received as rows from elsewhere,
 * and compare the balances, the deposits and the cash movements that result.
 */
import { beforeEach, expect, it, test, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { envasesPorCliente } from '#business/document/envases'
import { caducidadDe, calcularFrescura } from '#business/goods/frescura'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { parteMovida } from '#business/goods/moverMercancia'
import { quedanEnLotes } from '#business/goods/pruebas'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { aplicarEdicionRapida } from './aplicarEdicionRapida'
import { ControladorEnvases } from './containers/ControladorEnvases'
import {
  eliminarEnvase,
  obtenerEnvases,
  type ParteEnvase,
  recibirMovimientosEnvases,
  registrarMovimientoEnvase,
  saldosEnvasesDe,
  type TipoMovimientoEnvase,
} from './containers/envases'
import { ControladorPerecederos } from './lots/ControladorPerecederos'
import { cambiarCalidadLote, reclasificarLote, registrarMermaLote } from './lots/cambiosLotes'
import { pedirAjuste } from './permisoAjuste'
import { SIN_PAPELES } from './receipts/Ingreso'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'

/**
 * Kept outside the tests so that they can query tables directly; it is replaced before each one.
 */
let base: BaseAbierta
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  // The list must have finished loading before a test starts, since products are then looked up in
  // it without waiting.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('ListaProveedores', new ListaProveedores())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
})

/**
 * Months count from zero, so this is 25 October, half an hour before midnight.
 */
const hoy = new Date(2026, 9, 25, 23, 30)
/**
 * At one in the morning of a day so many days back; a negative number lies ahead. Against 23:30
 * today, hace(3) is almost four days in hours but must count as three, so freshness has to go by
 * calendar days.
 */
const hace = (dias: number) => new Date(2026, 9, 25 - dias, 1)

// The dates of each case are laid over a batch that came in today. A date on the boxes decides
// first: today is red, tomorrow yellow. With a shelf life of 5 days, 3 days old leaves 2 and is
// green, 4 leaves 1 and is yellow, 5 leaves none and is red. With neither, the age alone decides,
// and the fourth day is red.
it.each([
  ['last day today', { caducaEn: hace(0) }, undefined, 'rojo'],
  ['last day tomorrow', { caducaEn: hace(-1) }, undefined, 'amarillo'],
  ['in two days', { caducaEn: hace(-2) }, undefined, 'verde'],
  ['keeps 5 days, 3 old', { fechaEntrada: hace(3) }, 5, 'verde'],
  ['keeps 5 days, 4 old', { fechaEntrada: hace(4) }, 5, 'amarillo'],
  ['keeps 5 days, 5 old', { fechaEntrada: hace(5) }, 5, 'rojo'],
  ['keeps one day, new', {}, 1, 'amarillo'],
  ['a day old', { fechaEntrada: hace(1) }, undefined, 'verde'],
  ['3 days old', { fechaEntrada: hace(3) }, undefined, 'amarillo'],
  ['4 days old', { fechaEntrada: hace(4) }, undefined, 'rojo'],
])('%s', (_, lote, vida, color) =>
  expect(calcularFrescura({ fechaEntrada: hoy, ...lote }, vida, hoy)).toBe(color),
)

it('tells the last day of a batch whose boxes bear none', () => {
  // Came in on the 25th and keeps 7 days, so the last one is 1 November.
  expect(caducidadDe({ fechaEntrada: hace(0) }, 7)).toEqual(hace(-7))
  // The date on the boxes wins over the shelf life, even when it is the earlier one.
  expect(caducidadDe({ fechaEntrada: hace(0), caducaEn: hace(-2) }, 7)).toEqual(hace(-2))
  expect(caducidadDe({ fechaEntrada: hace(0) })).toBeUndefined()
})

test('a perishable receipt is a batch; what spoils or is sorted out leaves stock and batches in step', async () => {
  const fresa: Articulo = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'FRESA', perecedero: true, permiteDecimales: true, precioCompra: 30, calidad: 'Segunda' },
    { deltaStock: 0 },
  )
  // The receipt costs 28 while the product says 30, so the batch shows which of the two it took.
  const ingreso = {
    idProveedor: '',
    ...SIN_PAPELES,
    conIva: false,
    aCredito: false,
    lineas: [{ articulo: fresa, cantidad: 10, costo: 28, nota: '', caducaEn: hace(-3) }],
  }
  await obtenerIngresos().crearIngreso(ingreso, (await pedirIngreso([]))!)
  // Looked up afresh on each call, because fresa keeps the values it had when it was created.
  const stock = () => buscar('ListaArticulos').porUuid(fresa.idUuid)!.stock
  await obtenerLotes().carga
  const lotes = () => obtenerLotes().quedan(fresa)
  const [lote] = lotes()
  expect(lote).toMatchObject({
    articulo: fresa.idUuid,
    existencia: 10,
    costoUnitario: 28,
    caducaEn: hace(-3),
  })
  const permiso = (await pedirAjuste([]))!
  // One thousandth more than the 10 there are is already refused, so the tolerance for rounding
  // has to stay below that.
  await expect(registrarMermaLote(lote!, fresa, 10.001, permiso)).rejects.toThrow('No hay tanta existencia')
  // Others may have come at another cost since.
  await registrarMermaLote(lote!, { ...fresa, precioCompra: 40 }, 1.5, permiso)
  // The product was handed over with a cost of 40, yet the ledger has the 28 of the batch.
  expect(
    await base.consultar("SELECT costo FROM libro WHERE motivo = 'MERMA' AND cuenta = 'articulo'"),
  ).toEqual([{ costo: 28 }])
  await expect(cambiarCalidadLote(lote!, 'mala')).rejects.toThrow('Calidad no válida')
  // 10 less 1.5 leaves 8.5; taking 4 out leaves 4.5 ungraded and a new batch of 4.
  await reclasificarLote(lotes()[0]!, fresa, 'tercera', 4)
  expect(lotes().map(({ existencia, calidad }) => [existencia, calidad])).toEqual([
    [4.5, ''],
    [4, 'tercera'],
  ])
  // Nothing gets fresh again by being sorted out, nor does it cost what another receipt did.
  const { fechaEntrada, idIngreso } = lote!
  // Without this, the next check would also pass if both batches had an empty receipt.
  expect(idIngreso).not.toBe('')
  expect(lotes()[1]).toMatchObject({ fechaEntrada, idIngreso })
  const perecederos = new ControladorPerecederos().lista
  const seVen = () => perecederos.visibles.map(({ lote }) => lote.existencia)
  // Nobody has graded the rest: it is what its product is.
  perecederos.buscar('segunda')
  // The ungraded batch is found by the "Segunda" of its product, while the one graded "tercera"
  // drops out.
  await vi.waitFor(() => expect(seVen()).toEqual([4.5]))
  // The search is cleared so that the last check of this test sees whatever batches remain.
  perecederos.buscar('')
  // Only the 1.5 of spoilage left the stock; sorting moved 4 from one batch to another and changed
  // nothing here.
  expect(stock()).toBe(8.5)
  // What goes out elsewhere takes the oldest along.
  await registrarAjusteStock([{ articulo: fresa, delta: -5 }], 'ROBO_HORMIGA')
  // 5 is more than either batch holds, so one is emptied and no longer listed, and the other gives
  // the rest: 8.5 less 5 is 3.5.
  expect(await quedanEnLotes(fresa)).toEqual([3.5])
  expect(stock()).toBe(3.5)
  // Taken from the list again, so that the quick edit works on a product with its present stock.
  const articulo = buscar('ListaArticulos').porUuid(fresa.idUuid)!
  const edicion = { idUuid: nuevoUuid(), articulo, idProveedor: '', costo: 0 }
  await aplicarEdicionRapida({ ...edicion, recibidas: 0, correccion: -1 })
  expect(await quedanEnLotes(fresa)).toEqual([2.5])
  // Another till knows nothing of these batches.
  const { filas } = parteMovida([{ articulo: articulo.idUuid, cantidad: -1 }], {
    motivo: 'CORRECCION',
    nota: '',
  })
  // These rows name the product but no batch, and still the remaining batch has to go down from
  // 2.5 to 1.5.
  await registrarOperacion({ tipo: 'inventario.ajuste', descripcion: '', filas })
  await vi.waitFor(() => expect(seVen()).toEqual([1.5]))
})

test('a crate that another program wrote off without its deposit isn’t paid for with the others', async () => {
  const envases = obtenerEnvases()
  const { idUuid: id_envase } = await envases.guardar(envases.nuevo({ nombre: 'REJA', deposito: 25.5 }))
  const parte: ParteEnvase = { columna: 'id_cliente', id: nuevoUuid() }
  const fila = (tipo: TipoMovimientoEnvase, cantidad: number, deposito_monto: number, dia: number) => ({
    tabla: 'movimientos_envases',
    id: nuevoUuid(),
    campos: {
      id_envase,
      id_cliente: parte.id,
      tipo,
      cantidad,
      deposito_monto,
      fecha_movimiento: `2026-03-0${dia}T10:00:00.000Z`,
    },
  })
  // The loss of day 2 comes before the loan of day 1, so the balance can't depend on the order in
  // which rows arrive.
  const filas = [fila('cobro_perdida', 1, 0, 2), fila('prestamo', 3, 76.5, 1)]
  await guardarEnEquipo(tx => recibirMovimientosEnvases.recibir(tx, filas))
  // Three crates at 25.5 make 76.5. The lost one takes its share along although its row says 0,
  // which leaves 51 for two and not 76.5.
  expect(await saldosEnvasesDe(parte)).toMatchObject([{ cantidad: 2, deposito: 51 }])
})

test('what another till lends shows at once on the page that is open for that customer', async () => {
  const envases = obtenerEnvases()
  const { idUuid: id_envase } = await envases.guardar(envases.nuevo({ nombre: 'REJA', deposito: 25 }))
  const id_cliente = nuevoUuid()
  const cliente = { idUuid: id_cliente }
  registrar('ListaClientes', { carga: Promise.resolve(), porNumero: () => cliente } as never)
  const control = new ControladorEnvases({ idCliente: 1 })
  // The page must know its customer before the row arrives; otherwise the loan could show up
  // through the first load and prove nothing about refreshing.
  await vi.waitFor(() => expect(control.cliente).toBe(id_cliente))
  const campos = { id_envase, id_cliente, tipo: 'prestamo', cantidad: 2, deposito_monto: 50 }
  const fila = { tabla: 'movimientos_envases', id: nuevoUuid(), campos }
  await guardarEnEquipo(tx => recibirMovimientosEnvases.recibir(tx, [fila]))
  await vi.waitFor(() => expect(control.saldos).toMatchObject([{ nombre: 'REJA', cantidad: 2 }]))
  control.alCerrar()
})

test('nobody brings back more containers than he took, and the deposit goes through the drawer', async () => {
  const envases = obtenerEnvases()
  const reja = await envases.guardar(envases.nuevo({ nombre: 'REJA', deposito: 25.5 }))
  // Read again for each movement, so that the later ones see the deposit raised to 40.
  const envase = () => envases.porUuid(reja.idUuid)!
  const parte: ParteEnvase = { columna: 'id_cliente', id: nuevoUuid() }
  const mover = async (tipo: TipoMovimientoEnvase, cantidad: number, de = parte) =>
    registrarMovimientoEnvase({ envase: envase(), parte: de, tipo, cantidad, nota: '' })
  // Nothing has been lent yet, so even one is too many.
  await expect(mover('devolucion', 1)).rejects.toThrow('Solo tiene 0')
  await mover('prestamo', 3)
  await envases.guardar({ ...reja, deposito: 40 }, reja)
  expect(envase().deposito).toBe(40)
  // Returns 51, twice the 25.5 that was paid, and not twice the new deposit of 40.
  await mover('devolucion', 2)
  expect(await saldosEnvasesDe(parte)).toMatchObject([{ nombre: 'REJA', cantidad: 1 }])
  // As tickets and the list of customers tell it.
  registrar('ServicioModulos', { activo: () => true } as never)
  expect(await envasesPorCliente(parte.id)).toEqual(new Map([[parte.id, 'REJA: 1']]))
  // A container can't be removed while somebody still has one of them.
  await expect(eliminarEnvase(reja)).rejects.toThrow('Aún hay 1 de REJA')
  // The last one is written off: the balance reaches zero, but no cash moves, because the deposit
  // of 25.5 stays in the drawer.
  await mover('cobro_perdida', 1)
  // A supplier brings his with the goods, and we leave him the deposit.
  const proveedor: ParteEnvase = { columna: 'id_proveedor', id: nuevoUuid() }
  // For a supplier the money runs the other way: his loan takes 40 out of the drawer and the
  // return brings it back.
  await mover('prestamo', 1, proveedor)
  await mover('devolucion', 1, proveedor)
  expect(await saldosEnvasesDe(parte)).toEqual([])
  await eliminarEnvase(reja)
  expect(envases.todos).toEqual([])
  const caja = await base.consultar<{ tipo: string; monto: number }>(
    "SELECT tipo, payloadJson ->> 'monto' monto FROM caja_mov_local ORDER BY createdAt",
  )
  // Four rows for five movements: 3 × 25.5 in, 2 × 25.5 out, then the 40 of the supplier out and
  // in. The loss has none.
  expect(caja).toEqual([
    { tipo: 'entrada', monto: 76.5 },
    { tipo: 'salida', monto: 51 },
    { tipo: 'salida', monto: 40 },
    { tipo: 'entrada', monto: 40 },
  ])
})
