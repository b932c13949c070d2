/*
 * Runs quick receiving of one product from the typed form fields through to stock, receipts,
 * batches, serial numbers and the ledger check, against a test database opened afresh for each
 * test. The setup registers settings, an administrator role, the product list and one supplier,
 * then creates beans with a stock of -2, from which many of the expected figures follow. Tests
 * fill in `f` with `cambiar`, call `guardar` and read the product back through `ahora`. Where
 * saving stops to ask something, the answer has to be given while the save is still pending, so
 * the two run side by side.
 */
import { beforeEach, expect, it, onTestFinished, test, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { quedanEnLotes } from '#business/goods/pruebas'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { proveedorUsual } from '#features/suppliers/proveedorUsual'
import { repartirExistencia } from '#features/warehouse/puertas'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerListaVariantes } from '../ListaVariantes'
import { ServicioArticulos } from '../ServicioArticulos'
import { IngresoRapido } from './IngresoRapido'

// In each row received plus corrected equals target minus stock. What is missing below zero is
// corrected first and only the rest counts as received: from -2 to 4 makes 2 corrected and 4
// received, while from -3 to -1 never gets above zero, so nothing is received.
it.each([
  [5, 8, 3, 0],
  [5, 2, 0, -3],
  [-2, 4, 4, 2],
  [-3, -1, 0, 2],
  [2.5, 2.5, 0, 0],
])('from %s to %s: %s received, %s corrected', (stock, objetivo, recibidas, correccion) =>
  expect(repartirExistencia(stock, objetivo)).toEqual({ recibidas, correccion }),
)

let frijol: Articulo
// The order matters: the database is open before the lists load, and the supplier is saved before
// any form is built, because a form without active suppliers would begin in `ajustar` instead of
// `ingresar`.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  frijol = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'FRIJOL', sku: 'FRI', permiteDecimales: true, precioCompra: 20, precioVenta: 30 },
    { deltaStock: -2 },
  )
})

/**
 * Looks the product up anew at each call, since `frijol` is assigned only in the setup and a save
 * hands its result to the list.
 */
const ahora = () => buscar('ListaArticulos').porUuid(frijol.idUuid)!

test('goods that came, what they cost and where they lie are written down in one go', async () => {
  const { f } = new IngresoRapido(frijol)
  // Not awaited on purpose: a failed check must stand in `falla` as soon as the call returns,
  // before any promise settles.
  void f.guardar()
  expect(f.falla?.mensaje).toContain('Indica cantidad a ingresar')
  f.cambiar('cantidad', '3.5')
  f.cambiar('costo', '25')
  f.cambiar('ubicacion', 'a-3-2')
  f.cambiar('deCaja', true)
  await f.guardar()
  // -2 and 3.5 make 1.5. The purchase price is the 25 as typed, the selling price is untouched,
  // and the location is stored in capitals.
  expect(ahora()).toMatchObject({ stock: 1.5, precioCompra: 25, precioVenta: 30, ubicacion: 'A-3-2' })
  // 3.5 pieces at 25 are 87.5; the receipt's total of 101.5 is 1.16 times that, so it is more than
  // the typed cost alone.
  expect(obtenerIngresos().ingresos.todos).toMatchObject([
    { totalPiezas: 3.5, totalCosto: 101.5, deCaja: true },
  ])
  expect(await revisarLibro()).toEqual([])

  // Built from the product as it is now, with no quantity: `repartir` gives zero for both parts,
  // so only the minimum stock changes and the number of receipts stays at one.
  const otra = new IngresoRapido(ahora())
  otra.f.cambiar('stockMinimo', '2')
  await otra.f.guardar()
  expect(ahora()).toMatchObject({ stock: 1.5, stockMinimo: 2, ubicacion: 'A-3-2' })
  expect(obtenerIngresos().ingresos.todos).toHaveLength(1)
})

test('a cost that was only looked at with its VAT stays as exact as it was', async () => {
  const tornillo = await new ServicioArticulos().crearArticuloLocal({
    nombre: 'TORNILLO',
    precioCompra: 3.958333,
    precioVenta: 9,
  })
  const { editor, f } = new IngresoRapido(tornillo)
  // Only the way the cost is shown is switched, nothing is typed into it. All six decimals must
  // survive, though goods are received in the same save.
  editor.alternarIva('costoConIva')
  f.cambiar('cantidad', '12')
  await f.guardar()
  expect(buscar('ListaArticulos').porUuid(tornillo.idUuid)).toMatchObject({
    stock: 12,
    precioCompra: 3.958333,
  })
})

test.each([
  ['', 45],
  ['50', 50],
])(
  'a size that costs something else comes at its own cost, unless that is typed: %j',
  async (costo, esperado) => {
    registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
    // The setup doesn't register this service, so without putting it back the stub would still
    // answer in the tests that follow.
    onTestFinished(() => void registrar('ServicioModulos', { activo: () => false } as never))
    const tallas = obtenerListaVariantes()
    const saco = await tallas.guardar(tallas.nuevo({ idProducto: frijol.idUuid, talla: 'SACO', costo: 45 }))
    const { f } = new IngresoRapido(ahora())
    f.cambiar('cantidad', '1')
    // An untouched cost and an emptied one are different things: writing '' into the field would
    // be refused by the form, as the product already has a cost of 20.
    if (costo) f.cambiar('costo', costo)
    // `guardar` waits for the size to be picked, so awaiting it alone before `responder` would
    // never end.
    await Promise.all([f.guardar(), responder(['dialogo', saco])])
    expect(obtenerIngresos().lineas.todos).toMatchObject([{ idVariante: saco.idUuid, costoNeto: esperado }])
    // The product keeps its 20 in both cases; the size keeps its 45 or takes the 50 that was
    // typed.
    expect([ahora().precioCompra, tallas.porUuid(saco.idUuid)?.costo]).toEqual([20, esperado])
  },
)

// The 8 pieces belong to no size and 2 more arrive as CH, so there are 10. A count of 1 takes away
// 9, of which CH has only 2: accepted, the product stands at 1 and CH at 2 - 9 = -7; refused, both
// stay at 10 and 2.
test.each([
  [false, [10, 2]],
  [true, [1, -7]],
])('a size of which there are fewer than are missing is asked about: %s', async (acepta, quedan) => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  onTestFinished(() => void registrar('ServicioModulos', { activo: () => false } as never))
  const { idUuid } = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'PLAYERA', precioVenta: 90 },
    { deltaStock: 8 },
  )
  const articulo = () => buscar('ListaArticulos').porUuid(idUuid)!
  const tallas = obtenerListaVariantes()
  const chica = await tallas.guardar(tallas.nuevo({ idProducto: idUuid, talla: 'CH' }))
  const llegan = new IngresoRapido(articulo())
  llegan.f.cambiar('cantidad', '2')
  await Promise.all([llegan.f.guardar(), responder(['dialogo', chica])])

  const { f } = new IngresoRapido(articulo())
  f.cambiar('modo', 'ajustar')
  f.cambiar('objetivo', '1')
  // Two questions come one after the other: which size, then whether to go on although it has too
  // few.
  await Promise.all([f.guardar(), responder(['dialogo', chica], ['dialogo', acepta])])
  expect([articulo().stock, tallas.porUuid(chica.idUuid)?.stock]).toEqual(quedan)
})

test("what was sold meanwhile is told as nobody's correction", async () => {
  const { f } = new IngresoRapido(frijol)
  // Sells one after the form was built, so the form still holds -2 while the list says -3. The
  // message works back from the stock after saving, which makes before and after both -3.
  await new ServicioArticulos().actualizarArticuloSinConexion(frijol, {}, { deltaStock: -1 })
  f.cambiar('stockMinimo', '2')
  await f.guardar()
  expect([ahora().stock, avisos.banner?.mensaje]).toEqual([
    -3,
    'Datos del producto actualizados. Stock sin cambios (-3).',
  ])
})

test('goods that have numbers from now on are asked for theirs', async () => {
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '2')
  f.cambiar('costo', '20')
  f.cambiar('controlaSerie', true)
  // One number for each of the 2 pieces, a line apiece; they are stored in capitals.
  await Promise.all([f.guardar(), responder(['dialogo', 'a1\na2'])])
  expect(
    obtenerSeries()
      .enAlmacen(frijol)
      .map(({ serie }) => serie),
  ).toEqual(['A1', 'A2'])
})

test('a count upwards is goods that came in, but for those that were sold before they stood in the books', async () => {
  const entrada = new IngresoRapido(frijol)
  const { f } = entrada
  f.cambiar('modo', 'ajustar')
  f.cambiar('objetivo', '3.5')
  // From -2 to 3.5 is 2 corrected and 3.5 received. Anything received makes it a purchase, also in
  // the mode for counting.
  expect(entrada.esCompra).toBe(true)
  await f.guardar()
  expect(ahora().stock).toBe(3.5)
  expect(obtenerIngresos().ingresos.todos).toMatchObject([{ totalPiezas: 3.5 }])
  expect(avisos.banner?.mensaje).toBe('Stock ajustado: -2 → 3.5 (+3.5 ingresadas).')
  expect(await revisarLibro()).toEqual([])
})

// With two active suppliers and no preferred one there is no default, so the first save fails at
// `deQuien`. A receipt that succeeds is remembered outside the form for 30 minutes, which is why a
// new form can offer SUR.
test('whoever delivers is chosen once, not for each product', async () => {
  const proveedores = buscar('ListaProveedores')
  const sur = await proveedores.guardar(proveedores.nuevo({ nombre: 'SUR' }))
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '1')
  void f.guardar()
  expect(f.falla?.campo).toBe('deQuien')
  f.cambiar('deQuien', sur.idUuid)
  await f.guardar()
  expect(new IngresoRapido(ahora()).f.datos.deQuien).toBe(sur.idUuid)
})

test('whoever has to do with no supplier begins with a count', async () => {
  expect(new IngresoRapido(frijol).f.datos.modo).toBe('ingresar')
  buscar('RolActual').fijarPerfil({
    ...perfilDeRol('VENDEDOR'),
    permisos: new Set(['acc.articulos.mutar']),
  })
  const { f } = new IngresoRapido(frijol)
  // The count begins with the stock as text. Left at '-2' it is taken as nothing counted before it
  // is ever read as a number, so a negative stock doesn't block the save.
  expect(f.datos).toMatchObject({ modo: 'ajustar', objetivo: '-2' })
  // What is missing already stays missing where only something else is put right.
  f.cambiar('stockMinimo', '4')
  await f.guardar()
  expect(f.falla).toBeUndefined()
  expect(ahora()).toMatchObject({ stock: -2, stockMinimo: 4 })
})

test('whom it is mostly bought from is who was named, whoever brought it this time', async () => {
  const proveedores = buscar('ListaProveedores')
  const [norte] = proveedores.activos
  const sur = await proveedores.guardar(proveedores.nuevo({ nombre: 'SUR' }))
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '1')
  f.cambiar('deQuien', norte!.idUuid)
  f.cambiar('proveedor', sur.idUuid)
  await f.guardar()
  // The form holds UUIDs, whereas the product keeps the supplier's number. It must be that of SUR,
  // not of NORTE who delivered.
  expect(ahora().idProveedorPreferido).toBe(sur.idProveedor)
})

test('goods of a supplier from whom the shop no longer buys are not taken for his', async () => {
  const proveedores = buscar('ListaProveedores')
  const sur = await proveedores.guardar(proveedores.nuevo({ nombre: 'SUR' }))
  // A copy in memory is enough here: the form reads the preferred supplier from the product it is
  // given.
  const suyo = { ...ahora(), idProveedorPreferido: sur.idProveedor }
  expect(new IngresoRapido(suyo).f.datos.deQuien).toBe(sur.idUuid)
  await proveedores.guardar({ ...sur, oculto: true }, sur)
  // Hiding SUR leaves NORTE as the only active supplier, and a single one is chosen without
  // asking.
  expect(new IngresoRapido(suyo).f.datos.deQuien).toBe(proveedores.activos[0]!.idUuid)
  expect(proveedorUsual(suyo)).toBeUndefined()
})

test('nothing is given away by a slip', async () => {
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '1')
  f.cambiar('precio', '0')
  const { tope } = navegador
  const guardado = f.guardar()
  // The question opens some time after `guardar` is called, so this waits until the top entry is
  // another than the one remembered before. Answering false makes the save resolve to undefined
  // with price and stock as they were.
  const pregunta = await vi.waitUntil(() => navegador.tope !== tope && navegador.tope)
  navegador.cerrarEntrada(pregunta, false)
  expect([await guardado, ahora().precioVenta, ahora().stock]).toEqual([undefined, 30, -2])
})

test('whoever would rather correct what the drawer paid is back in the form, and told of no error', async () => {
  // The setup leaves the cash service out; it is registered here and its reading awaited before
  // the form pays from the drawer.
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '3')
  f.cambiar('deCaja', true)
  const { tope } = navegador
  const guardado = f.guardar()
  const pregunta = await vi.waitUntil(() => navegador.tope !== tope && navegador.tope)
  navegador.cerrarEntrada(pregunta, false)
  // An error would be a window that waits for its answer.
  expect([await guardado, navegador.tope, ahora().stock]).toEqual([undefined, tope, -2])
})

// A quantity of 0 is refused even though the name was changed too, as only an empty quantity means
// data alone. A cost of 40 against the price of 30 is reported at the price.
test.each<[campos: Partial<IngresoRapido['f']['datos']>, campo: string]>([
  [{ cantidad: '0', nombre: 'FRIJOL NEGRO' }, 'cantidad'],
  // Dearer than it is sold for, though its profit is to be put aside.
  [{ cantidad: '1', costo: '40' }, 'precio'],
])('%o is told at its %s before anything is written', async (campos, campo) => {
  const { f } = new IngresoRapido({ ...frijol, separarGananciaInventario: true })
  for (const [clave, valor] of Object.entries(campos)) f.cambiar(clave as keyof typeof campos, valor)
  void f.guardar()
  expect(f.falla?.campo).toBe(campo)
})

test('a cost that is missing is asked for where there is a field for it', () => {
  const sinCosto = { ...frijol, precioCompra: 0, separarGananciaInventario: true }
  for (const cantidad of ['', '1']) {
    const { f, editor } = new IngresoRapido(sinCosto)
    f.cambiar('cantidad', cantidad)
    f.cambiar('precio', '50')
    void f.guardar()
    // `costo` is among the first fields only when goods are bought. Without a quantity the editor
    // therefore has to be `completo` for the field to be there; with '1' it need not be.
    expect([f.falla?.campo, editor.completo]).toEqual(['costo', !cantidad])
  }
})

test.each(['precio', 'costo'] as const)(
  'a %s that was emptied is asked for, not taken for nothing',
  campo => {
    const { f } = new IngresoRapido(frijol)
    f.cambiar('cantidad', '1')
    f.cambiar(campo, '')
    void f.guardar()
    expect(f.falla?.campo).toBe(campo)
  },
)

test('a stock that was emptied is left as it is', async () => {
  const { f } = new IngresoRapido(frijol)
  f.cambiar('modo', 'ajustar')
  f.cambiar('objetivo', '')
  f.cambiar('stockMinimo', '2')
  await f.guardar()
  // An emptied count is not a count of 0, which would have corrected the stock from -2 to 0.
  expect(ahora()).toMatchObject({ stock: -2, stockMinimo: 2 })
})

test('what is wrong about the product is put right together with its goods', async () => {
  const { f } = new IngresoRapido(frijol)
  f.cambiar('cantidad', '3')
  f.cambiar('nombre', 'FRIJOL NEGRO')
  f.cambiar('perecedero', true)
  f.cambiar('vidaUtilDias', '30')
  f.cambiar('sku', '')
  await f.guardar()
  expect(ahora()).toMatchObject({ nombre: 'FRIJOL NEGRO', sku: '', stock: 1, perecedero: true })
  expect(obtenerIngresos().ingresos.todos).toMatchObject([{ totalPiezas: 3 }])
  expect(obtenerIngresos().lineas.todos).toMatchObject([{ nombre: 'FRIJOL NEGRO' }])
  // 3 came and 2 were already missing, so only 1 is left in the batch, matching the stock.
  expect(await quedanEnLotes(ahora())).toEqual([1])
  expect(await revisarLibro()).toEqual([])
})
