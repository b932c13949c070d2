/*
 * Runs goods receipts from the typed line to the saved records, against a local test database that
 * is opened anew for each test. Most tests fill in a receipt controller as its screen would, save
 * it, and then read stock, cost, debt or ledger back from the registered lists. Some write rows as
 * if they came from the cloud, or call the service directly. Where saving asks something, the
 * answer has to be given while the save is still pending, so both run in one Promise.all.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { precioSinIva } from '#business/price/precioConIva'
import { proveedorDe } from '#business/supplier/proveedorDe'
import { exigirBase } from '#data/database/BaseLocal'
import { nuevoUuid } from '#data/database/ids'
import { leerKardex, leerSaldosDocumento } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { guardarEspejo } from '#data/sync/espejo'
import { guardarDeNube } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { lugares as lugaresImpresion } from '#features/printing/lugares'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares, lugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { ControladorAjusteStock } from '../adjustment/ControladorAjusteStock'
import { ControladorKardex } from '../kardex/ControladorKardex'
import { detalleMovimiento } from '../kardex/reporteKardex'
import { ControladorNuevaDevolucion } from '../returns/ControladorNuevaDevolucion'
import { ControladorIngreso } from './ControladorIngreso'
import { comprasDe } from './comprasDe'
import { otrosBajoCosto, type RenglonIngreso, totalesCaptura } from './DatosIngreso'
import { type Ingreso, SIN_PAPELES } from './Ingreso'
import { pedirIngreso } from './permisoIngreso'
import { obtenerIngresos, ServicioIngresos } from './ServicioIngresos'
import { conExistencia, yaNoEstan } from './yaNoEstan'

let clavo: Articulo
let tornillo: Articulo
// The registry and the navigation stack outlive a test, so both are set up again before the lists
// load. The nails start with 5 pieces at 2 and the screws with none at 1, both without VAT, so
// that typed and recorded costs are the same number. The supplier has the fixed UUID 'norte' and
// is hidden, which leaves a test free to have a single visible one.
beforeEach(async () => {
  navegador.retirar([...navegador.pila])
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await registrar('ListaProveedores', new ListaProveedores()).carga
  const proveedores = buscar('ListaProveedores')
  await proveedores.guardar({ ...proveedores.nuevo({ nombre: 'DEL NORTE', oculto: true }), idUuid: 'norte' })
  const servicio = new ServicioArticulos()
  const sinIva = { tasaIva: '0' } as const
  clavo = await servicio.crearArticuloLocal(
    { nombre: 'CLAVO', precioCompra: 2, ...sinIva },
    { deltaStock: 5 },
  )
  tornillo = await servicio.crearArticuloLocal(
    { nombre: 'TORNILLO', precioCompra: 1, ...sinIva },
    { deltaStock: 0 },
  )
})

/**
 * The variables above keep the record as it was created; stock and cost after a receipt have to be
 * read from the list again.
 */
const ahora = ({ idUuid }: Articulo) => buscar('ListaArticulos').porUuid(idUuid)!

// Three nails at 2, a thousand screws at 0.0045 and two nails at 2.5 come to 6 + 4.5 + 5 = 15.5,
// for 1005 pieces. The nails go from 5 to 10, and their cost is that of the last line, 2.5. Unit
// costs keep their four decimals: rounded to cents, the screws would cost nothing or twice as
// much.
test('what arrives on credit is in stock, costs what it cost, and is owed, also after a restart', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const c = new ControladorIngreso()
  const { f, renglones } = c
  const cambiar = (lugar: number, cambios: Partial<RenglonIngreso>) =>
    renglones.cambiar(f.datos.lineas[lugar]!, cambios)
  // Not awaited: the check of the fields fails before the save first waits, so the failure can be
  // read on the next line.
  void f.guardar()
  expect(f.falla?.campo).toBe('proveedor')
  c.elegirProveedor(norte.idUuid)
  f.cambiar('aCredito', true)
  // That of the invoice, older than all that happened here.
  f.cambiar('fecha', new Date('2020-01-01'))
  renglones.agregar(clavo, 3, { precio: '' })
  void f.guardar()
  expect(f.falla).toMatchObject({ campo: 'lineas', mensaje: expect.stringContaining('Escribe lo que costó') })
  // There the cursor goes.
  expect(renglones.sinImporte).toBe(f.datos.lineas[0])
  cambiar(0, { precio: '2' })
  renglones.agregar(tornillo, 1000)
  cambiar(1, { precio: '0.0045' })
  // The same nails, at another cost.
  renglones.agregar(clavo, 2, { precio: '2,5' })
  const orden = () => f.datos.lineas.map(({ cantidad }) => cantidad).join()
  const claves = f.datos.lineas.map(({ clave }) => clave)
  // The first line named goes to the place of the second, wherever both are now. The same call
  // therefore moves 1000 to the front, and then back behind 3.
  renglones.mover(claves[1]!, claves[0]!)
  expect(orden()).toBe('1000,3,2')
  renglones.mover(claves[1]!, claves[0]!)
  expect(orden()).toBe('3,1000,2')
  const ingreso = (await f.guardar())!
  expect(ingreso).toMatchObject({ totalPiezas: 1005, totalCosto: 15.5, aCredito: true })
  expect([ahora(clavo), ahora(tornillo)]).toMatchObject([
    { stock: 10, precioCompra: 2.5 },
    { stock: 1000, precioCompra: 0.0045 },
  ])
  expect(buscar('ListaProveedores').porUuid(norte.idUuid)?.deuda).toBe(15.5)
  expect(await revisarLibro()).toEqual([])

  const lineas = obtenerIngresos().lineasDe(ingreso)
  const saldos = await leerSaldosDocumento(ingreso.idUuid)
  // Lines are sorted by their UUIDs, which keep the order in which they were typed. Each one has
  // the stock that it left behind: 5 + 3 = 8 nails, 1000 screws, 8 + 2 = 10 nails.
  expect(lineas.map(({ idUuid }) => saldos.get(idUuid))).toEqual([8, 1000, 10])
  const kardex = await leerKardex(clavo.idArticulo)
  expect(kardex.map(({ saldo }) => saldo)).toEqual([5, 8, 10])
  // Stock moved today, although the invoice is from 2020. Dated by the invoice, the movement would
  // come before the initial stock and the balances would no longer follow one another.
  expect(kardex.at(-1)?.fecha?.getFullYear()).toBe(new Date().getFullYear())

  // A second service has nothing in memory, so what it finds was really written to the database.
  const otra = new ServicioIngresos()
  await Promise.all([otra.ingresos.carga, otra.lineas.carga])
  expect(otra.ingresos.todos).toEqual(obtenerIngresos().ingresos.todos)
  expect(otra.lineasDe(ingreso).map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([
    ['CLAVO', 3],
    ['TORNILLO', 1000],
    ['CLAVO', 2],
  ])
})

// The three figures are the stock of the product, of M and of L. Two M and one L arrive: 5 + 3 =
// 8, 2 and 1. One M goes back and one L breaks: 6, 1 and 0. Cancelling takes all three received
// pieces away again, whatever became of them since: 3, -1 and -1.
test('what comes in, goes back or breaks is of the size whose code was read', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  registrar('PreferenciasApp', new PreferenciasApp())
  const proveedores = buscar('ListaProveedores')
  const { idUuid: proveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const tallas = obtenerListaVariantes()
  const [m, l] = ['M', 'L'].map(talla =>
    tallas.nuevo({ idProducto: clavo.idUuid, talla, codigoBarras: `75${talla}` }),
  )
  await tallas.guardar(m!)
  await tallas.guardar(l!)
  const hay = () => [ahora(clavo).stock, ...[m!, l!].map(({ idUuid }) => tallas.porUuid(idUuid)!.stock)]

  const entra = new ControladorIngreso()
  entra.elegirProveedor(proveedor)
  for (const codigo of ['75M', '75M', '75L']) await entra.renglones.escanear(codigo)
  expect(entra.renglones.todos.map(entra.renglones.nombreDe)).toEqual(['CLAVO · M', 'CLAVO · L'])
  const ingreso = (await entra.f.guardar())!
  expect(hay()).toEqual([8, 2, 1])

  const vuelve = new ControladorNuevaDevolucion()
  vuelve.f.cambiar('proveedor', proveedor)
  vuelve.f.cambiar('descontarDeuda', true)
  await vuelve.renglones.escanear('75M')
  await vuelve.f.guardar()
  const seRompe = new ControladorAjusteStock()
  await seRompe.renglones.escanear('75L')
  await seRompe.f.guardar()
  expect(hay()).toEqual([6, 1, 0])
  const kardex = await leerKardex(clavo.idArticulo)
  expect(kardex.slice(1).map(detalleMovimiento)).toEqual([
    'M · NORTE',
    'L · NORTE',
    expect.stringMatching(/^M · NORTE · #/),
    'L · Merma',
  ])

  // cancelarIngreso asks for a permission in its signature but doesn't read it, so an empty object
  // is enough here.
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  expect(hay()).toEqual([3, -1, -1])
  expect(await revisarLibro()).toEqual([])
})

// The litre has no cost of its own and follows the product, while the bucket has 30. A receipt
// must change the one through the product's record and the other through the record of the size,
// and cancelling must bring each back by its own way.
test('a size that costs something else keeps that apart from the others', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  registrar('PreferenciasApp', new PreferenciasApp())
  const proveedores = buscar('ListaProveedores')
  const { idUuid: proveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const tallas = obtenerListaVariantes()
  const [litro, cubeta] = [{ talla: '1L' }, { talla: '19L', costo: 30 }].map(una =>
    tallas.nuevo({ idProducto: clavo.idUuid, codigoBarras: `75${una.talla}`, ...una }),
  )
  for (const talla of [litro!, cubeta!]) await tallas.guardar(talla)
  const costos = () => [
    ahora(clavo).precioCompra,
    ...[litro!, cubeta!].map(({ idUuid }) => tallas.porUuid(idUuid)!.costo),
  ]
  // An undefined price leaves what the controller proposed when the code was scanned, which is
  // returned in vistos to be checked.
  const recibir = async (...precios: (string | undefined)[]) => {
    const { f, renglones, elegirProveedor } = new ControladorIngreso()
    elegirProveedor(proveedor)
    for (const [i, codigo] of ['751L', '7519L'].entries()) {
      await renglones.escanear(codigo)
      const precio = precios[i]
      if (precio) renglones.cambiar(f.datos.lineas[i]!, { precio })
    }
    const vistos = f.datos.lineas.map(({ precio }) => precio)
    return { vistos, ingreso: (await f.guardar())! }
  }
  // Typed wrong before it had ever come, and once more.
  const malos = [await recibir(undefined, '300'), await recibir(undefined, '360')]
  expect(costos()[2]).toBe(360)
  // The older one goes first. Cancelling 300 changes nothing, because the size costs 360 by then.
  // Cancelling 360 goes back to 300, finds that this came from a cancelled receipt too, and goes
  // on to the 30 before it.
  for (const { ingreso } of malos) await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  expect(costos()[2]).toBe(30)
  // What was typed for one says nothing of the other.
  expect((await recibir('2.50')).vistos).toEqual(['2.50', '30.00'])
  expect(costos()).toEqual([2.5, undefined, 30])
  const { ingreso } = await recibir('3', '36')
  expect(costos()).toEqual([3, undefined, 36])

  const vuelve = new ControladorNuevaDevolucion()
  vuelve.f.cambiar('proveedor', proveedor)
  for (const codigo of ['751L', '7519L']) await vuelve.renglones.escanear(codigo)
  expect(vuelve.renglones.todos.map(vuelve.costoDe)).toEqual([3, 36])

  const seRompe = new ControladorAjusteStock()
  await seRompe.renglones.escanear('7519L')
  await seRompe.f.guardar()
  const merma = "SELECT costo FROM libro WHERE motivo = 'MERMA' AND cuenta = 'articulo'"
  expect(await exigirBase().consultar(merma)).toEqual([{ costo: 36 }])

  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  // The product returns to 2.5 by the log of price changes, the bucket to 30 by the earlier cost
  // kept in its line.
  expect(costos()).toEqual([2.5, undefined, 30])

  // One line of both, told apart in the table of sizes.
  const juntas = new ControladorIngreso()
  juntas.renglones.agregar(ahora(clavo), 2)
  const dichas = new Map([litro!, cubeta!].map(({ idUuid }) => [idUuid, 1]))
  // The call waits for the table of sizes, so its answer has to be given beside it. The line of 2
  // becomes two lines of 1, each with the cost of its size.
  await Promise.all([juntas.renglones.completarVariantes(), responder(['contar-tallas', dichas])])
  expect(juntas.f.datos.lineas.map(({ precio }) => precio)).toEqual(['2.50', '30.00'])
  // The wrong one was named: the other doesn't cost as much.
  const [, segunda] = juntas.f.datos.lineas
  const deLitro = tallas.porUuid(litro!.idUuid)
  await Promise.all([juntas.renglones.elegirVariante(segunda!), responder(['dialogo', deLitro])])
  expect(juntas.f.datos.lineas.map(({ precio }) => precio)).toEqual(['2.50', '2.50'])
})

// Five pieces of 100 plus 16% are 580, whichever way the costs are written. The total on the paper
// wins where it differs by cents, or by the tax withheld: 580 - 9.88 = 570.12. A paper of 464
// covers only four pieces at 116, so there the lines decide and 580 is owed.
test.each([
  ['a note, with VAT in its costs', true, '116', {}, 580],
  ['an invoice, with VAT at its end', false, '100', {}, 580],
  ['a paper that rounds otherwise', false, '100', { totalDocumento: 580.03 }, 580.03],
  ['taxes that are withheld', false, '100', { totalDocumento: 570.12, retenido: 9.88 }, 570.12],
  ['goods that aren’t on the paper', true, '116', { totalDocumento: 464 }, 580],
])('owes the supplier what he will ask for: %s', async (_, conIva, costo, papel, total) => {
  const proveedores = buscar('ListaProveedores')
  const { idUuid: idProveedor } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const cable = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'CABLE', precioCompra: 90, tasaIva: '16' },
    { deltaStock: 0 },
  )
  const c = new ControladorIngreso()
  c.elegirProveedor(idProveedor)
  c.f.cambiar('aCredito', true)
  c.f.cambiar('vinculo', { alias: [], ...papel })
  c.renglones.agregar(cable, 5)
  // Switched there and back, a proposed cost has to end where it began: 90 without VAT is 104.40
  // with it.
  c.cambiarConIva(!conIva)
  c.cambiarConIva(conIva)
  // Nobody has typed it yet: it says the same either way.
  expect(c.f.datos.lineas[0]?.precio).toBe(conIva ? '104.40' : '90.00')
  c.renglones.cambiar(c.f.datos.lineas[0]!, { precio: costo })
  expect(totalesCaptura(c.f.datos).totalCosto).toBe(total)
  expect(await c.f.guardar()).toMatchObject({ totalCosto: total, montoCredito: total })
  expect(proveedores.porUuid(idProveedor)?.deuda).toBe(total)
  expect(ahora(cable).precioCompra).toBe(100)
  // So much less is owed when one goes back.
  expect(obtenerIngresos().cobrado(cable, idProveedor)).toBe(116)
})

// In the first case 116 is owed for lines that come to 100, so a piece at 10 is charged at 10 ×
// 1.16 = 11.6. In the second the credit equals the total, which makes the factor 1. The remaining
// balance of 30 is no part of it: a payment makes the goods no cheaper.
test.each([
  ['what older receipts owe with VAT on costs without it', { monto_credito: 116 }, 11.6],
  ['what was charged, however much of it another program has paid', { monto_credito: 100, saldo: 30 }, 10],
])('a return takes off the debt %s', async (_, debido, cobrado) => {
  const [id, linea] = [nuevoUuid(), nuevoUuid()]
  const compra = {
    id_proveedor: 'norte',
    estado: 'recibida',
    a_credito: true,
    total: 100,
    ...debido,
  }
  const detalle = { id_compra: id, id_producto: clavo.idUuid, cantidad: 10, costo: 10, costo_total: 100 }
  await guardarDeNube(
    [
      { tabla: 'compras', id, campos: compra },
      { tabla: 'compra_detalle', id: linea, campos: detalle },
    ],
    guardarEspejo,
  )
  const { ingresos, lineas } = obtenerIngresos()
  await Promise.all([ingresos.carga, lineas.carga])
  expect(obtenerIngresos().cobrado(clavo, 'norte')).toBe(cobrado)
})

// The nails have no unit cost and a line total of 50; the screws have 50 as their cost and no
// total, and that is read as the total too. Two pieces each make 25 apiece, and 4 pieces for 100
// in all. The history and the report must agree, as the saved total is null and both have to add
// up the lines.
test('a purchase that nobody has added up comes to what its lines do, in the history and in reports', async () => {
  const id = nuevoUuid()
  const lineas = [clavo, tornillo].map(({ idUuid }) => ({
    tabla: 'compra_detalle' as const,
    id: nuevoUuid(),
    // Whoever wrote it down knew only what all of them cost, and may have called that either.
    campos: {
      id_compra: id,
      id_producto: idUuid,
      cantidad: 2,
      ...(idUuid === clavo.idUuid ? { costo: null, costo_total: 50 } : { costo: 50 }),
    },
  }))
  const compra = { estado: 'recibida', total: null, fecha_compra: '2026-01-05T18:00:00Z' }
  await guardarDeNube([{ tabla: 'compras', id, campos: compra }, ...lineas], guardarEspejo)
  const [enero, febrero] = [new Date(2026, 0, 1), new Date(2026, 1, 1)]
  const [recibida] = await comprasDe({ desde: enero, hasta: febrero })
  const totales = { totalPiezas: 4, totalCosto: 100 }
  expect(recibida?.ingreso).toMatchObject(totales)
  expect(recibida?.lineas.map(({ costo }) => costo)).toEqual([25, 25])
  expect(obtenerIngresos().totalesDe(obtenerIngresos().ingresos.porUuid(id)!)).toEqual(totales)
})

// The newest receipt with enough pieces sets the price: one piece costs 10, ten cost 90 each. No
// receipt brought eleven, so they are averaged: (1 × 10 + 10 × 90) / 11 = 82.7273, rounded to four
// decimals. Times eleven that is 910.0003, hence the closeTo.
test('of several receipts that go back together each piece is worth what it cost', async () => {
  for (const [cantidad, costo] of [
    [10, 90],
    [1, 10],
  ]) {
    const id = nuevoUuid()
    const compra = { id_proveedor: 'norte', estado: 'recibida', con_iva: true }
    const costo_total = cantidad! * costo!
    const detalle = { id_compra: id, id_producto: clavo.idUuid, cantidad, costo, costo_total, iva: 0 }
    await guardarDeNube(
      [
        { tabla: 'compras', id, campos: compra },
        { tabla: 'compra_detalle', id: nuevoUuid(), campos: detalle },
      ],
      guardarEspejo,
    )
  }
  const { ingresos, lineas } = obtenerIngresos()
  await Promise.all([ingresos.carga, lineas.carga])
  const total = (cantidad: number) => cantidad * obtenerIngresos().cobrado(clavo, 'norte', { cantidad })
  expect([1, 10, 11].map(total)).toEqual([10, 900, expect.closeTo(910, 2)])
})

// Both batches came with one receipt, so its UUID alone would give the same cost for both. The
// batch is looked for first and tells 8 from 9. The results are sorted because the order of the
// batches doesn't matter here.
test('a batch goes back for what it cost, also where its receipt brought another one', async () => {
  const crema = await new ServicioArticulos().crearArticuloLocal({ nombre: 'CREMA', perecedero: true })
  const c = new ControladorIngreso()
  c.elegirProveedor('norte')
  c.renglones.agregar(crema, 10, { precio: '8' })
  c.renglones.agregar(crema, 10, { precio: '9' })
  await c.f.guardar()
  await obtenerLotes().carga
  const cobrado = obtenerLotes()
    .quedan(crema)
    .map(({ idUuid: lote, idIngreso }) => obtenerIngresos().cobrado(crema, 'norte', { idIngreso, lote }))
  expect(cobrado.sort()).toEqual([8, 9])
})

// These drafts have the cost of a line under costo, where the form now has precio, and must still
// be read. Ten at 100 come to 1000 as typed. With an invoice of 1160 the tax is added, and a line
// kept at 116 holds it already: 10 × 116 = 1160. The product's cost without VAT is 100 each time.
test.each([
  ['typed', {}, null, 1000],
  ['read from an invoice', {}, { alias: [], porPagar: 1.16, totalDocumento: 1160 }, 1160],
  ['read from one that is kept with VAT', { iva: 0.16, costo: '116.00' }, { alias: [], porPagar: 1 }, 1160],
])(
  'a receipt left half %s by an older program is owed and costs the same',
  async (_, campos, vinculo, total) => {
    const cable = await new ServicioArticulos().crearArticuloLocal(
      { nombre: 'CABLE', tasaIva: '16' },
      { deltaStock: 0 },
    )
    const linea = { clave: 1, articulo: cable.idUuid, cantidad: 10, costo: '100.00', nota: '', ...campos }
    const borrador = { aCredito: true, proveedor: 'norte', lineas: [linea], vinculo }
    // The draft has to be stored before the form is told to remember under that name, since this
    // is where it picks it up.
    await plataforma().preferencias.guardar('borrador', JSON.stringify(borrador))
    const { f } = new ControladorIngreso()
    const soltar = f.recordar('borrador')
    expect(totalesCaptura(f.datos).totalCosto).toBe(total)
    expect(await f.guardar()).toMatchObject({ montoCredito: total })
    expect(ahora(cable).precioCompra).toBe(100)
    soltar()
  },
)

// Unlike a proposed cost, a typed one isn't converted when the switch changes: 100 stays 100. Only
// its meaning changes, so 16 of VAT is added to it. The product is a copy with another rate, made
// for this line and not saved.
test('a typed cost is taken at its word when the paper turns out to be without VAT', () => {
  const c = new ControladorIngreso()
  c.renglones.agregar({ ...clavo, tasaIva: '16' }, 1, { precio: '100' })
  expect(totalesCaptura(c.f.datos).totalCosto).toBe(100)
  c.cambiarConIva(false)
  expect(totalesCaptura(c.f.datos)).toMatchObject({ subtotal: 100, totalCosto: 116 })
  // The next receipt begins as the last one was.
  expect(new ControladorIngreso().conIva).toBe(false)
})

// Both calls carry one UUID and start together. The service handles them in turn, so the second
// finds the receipt of the first and returns it, and stock goes from 5 to 8 once. The third call
// comes later and ends the same way.
test('what was saved, although nobody heard of it, is no second receipt', async () => {
  const datos = {
    idProveedor: '',
    ...SIN_PAPELES,
    conIva: true,
    idUuid: nuevoUuid(),
    aCredito: false,
    lineas: [{ articulo: clavo, cantidad: 3, costo: 2, nota: '' }],
  }
  const permiso = (await pedirIngreso([]))!
  const [primero, segundo] = await Promise.all(
    [datos, datos].map(igual => obtenerIngresos().crearIngreso(igual, permiso)),
  )
  expect(segundo).toEqual(primero)
  expect(await obtenerIngresos().crearIngreso(datos, permiso)).toEqual(primero)
  expect(ahora(clavo).stock).toBe(8)
  // With more pieces it is another one, and nobody is told that these were saved.
  const mas = { ...datos, lineas: [{ ...datos.lineas[0]!, cantidad: 5 }] }
  // The same UUID with other quantities must fail: returning the saved receipt would tell the user
  // that 5 pieces were stored when only 3 were.
  await expect(obtenerIngresos().crearIngreso(mas, permiso)).rejects.toThrow('ya se había guardado')
  expect(ahora(clavo).stock).toBe(8)
})

// An order brings 36 of each size named, and the first scan replaces that figure instead of adding
// to it: two scans of M leave 2, not 38. A size that wasn't ordered gets a line of its own. A
// shared code goes to the only size ordered without a question. With two ordered it has to be
// asked: L is answered and becomes 1, while M keeps its 36.
test.each<[string, pedidas: string[], leidas: string[], esperadas: string[]]>([
  ['any size was ordered', [''], ['75M', '75L', '75M'], ['M 2', 'L 1']],
  ['a size was ordered', ['M'], ['75M', '75M', '75L'], ['M 2', 'L 1']],
  ['one size was ordered, and all have one code', ['M'], ['75'], ['M 1']],
  ['two sizes were ordered, and all have one code', ['M', 'L'], ['75'], ['M 36', 'L 1']],
])('what is counted takes the place of what was ordered: %s', async (_, pedidas, leidas, esperadas) => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const playera = await new ServicioArticulos().crearArticuloLocal({ nombre: 'PLAYERA', codigoBarras: '75' })
  const lista = obtenerListaVariantes()
  const tallas = new Map(
    ['M', 'L'].map(talla => [
      talla,
      lista.nuevo({ idProducto: playera.idUuid, talla, codigoBarras: `75${talla}` }),
    ]),
  )
  for (const talla of tallas.values()) await lista.guardar(talla)
  const c = new ControladorIngreso()
  c.aplicar({
    referencia: '',
    aCredito: false,
    vinculo: { idPedido: 'p', alias: [] },
    lineas: pedidas.map(talla => ({
      idArticulo: playera.idArticulo,
      cantidad: 36,
      nota: '',
      variante: tallas.get(talla)?.idUuid,
    })),
  })
  for (const codigo of leidas) {
    // Not awaited yet: where two sizes were ordered, the scan ends only after its dialog has been
    // answered.
    const leido = c.renglones.escanear(codigo)
    if (pedidas.length > 1) await responder(['dialogo', lista.porUuid(tallas.get('L')!.idUuid)])
    await leido
  }
  expect(c.renglones.todos.map(linea => `${c.renglones.varianteDe(linea)?.talla} ${linea.cantidad}`)).toEqual(
    esperadas,
  )
})

// The product has two sizes and the invoice doesn't say which came. Scanning its code only brings
// the focus to its line, and the 12 pieces stay. The nails have no sizes, so counting them
// replaces the 12 of the invoice: 10, then 10 + 1 = 11.
test('who checks an invoice with the scanner finds its lines, and says of which sizes its pieces are', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const playera = await new ServicioArticulos().crearArticuloLocal({ nombre: 'PLAYERA', codigoBarras: '75' })
  const tallas = obtenerListaVariantes()
  const [m, l] = ['M', 'L'].map(talla => tallas.nuevo({ idProducto: playera.idUuid, talla }))
  await tallas.guardar(m!)
  await tallas.guardar(l!)
  const c = new ControladorIngreso()
  const lineas = [playera, clavo].map(({ idArticulo }) => ({ idArticulo, cantidad: 12, nota: '' }))
  const alias = lineas.map(({ idArticulo }) => ({
    idArticulo,
    codigo: '',
    descripcion: 'X',
    factorConversion: 1,
  }))
  c.aplicar({ referencia: '', aCredito: false, lineas, vinculo: { folioProveedor: 'F-1', alias } })
  const cantidades = () => c.renglones.todos.map(({ cantidad }) => cantidad)
  await c.renglones.escanear('75')
  await c.renglones.escanear('75')
  expect([c.renglones.enfocado, cantidades()]).toEqual([c.renglones.todos[0]!.clave, [12, 12]])
  // Ten and one were counted.
  await c.renglones.agregar(clavo, 10)
  await c.renglones.agregar(clavo, 1)
  expect(cantidades()).toEqual([12, 11])

  c.elegirProveedor('norte')
  // Some were counted; and then he looks at the goods once more.
  const seVa = responder(['contar-tallas', new Map([[m!.idUuid, 5]])], ['contar-tallas'])
  // Five are said to be M, and the next question is closed without an answer. Nothing is saved,
  // but the answer isn't lost: the line of 12 is now one of 5 and one of 7 still without a size.
  // The next save asks only about those 7.
  expect((await Promise.all([c.f.guardar(), seVa]))[0]).toBeUndefined()
  expect(cantidades()).toEqual([5, 7, 11])
  await Promise.all([c.f.guardar(), responder(['contar-tallas', new Map([[l!.idUuid, 7]])])])
  expect([m!, l!].map(({ idUuid }) => tallas.porUuid(idUuid)!.stock)).toEqual([5, 7])
  expect(ahora(playera).stock).toBe(12)
})

// Papers with different identifiers add up: 116 + 100 = 216, and both identifiers stay. The same
// paper read again must not do so, as the tests below check.
test('two tickets of one delivery are both kept with it', () => {
  const c = new ControladorIngreso()
  for (const [papel, total] of [
    ['a', 116],
    ['b', 100],
  ] as const)
    c.aplicar({
      referencia: '',
      aCredito: false,
      lineas: [],
      vinculo: { alias: [], totalDocumento: total, idsDocumentos: [papel] },
    })
  expect(c.f.datos.vinculo).toMatchObject({ idsDocumentos: ['a', 'b'], totalDocumento: 216 })
})

// Only the nails are on the invoice, so the screws are what the paper lacks. Its 8 nails take the
// place of the 10 ordered, in a new line at the end, with 2.1234 shown as 2.12. The links are
// merged: the order stays known beside the number of the invoice, or the receipt couldn't be
// counted towards the order.
test('the invoice of an order says how much of it has come, and what it cost', () => {
  const c = new ControladorIngreso()
  const lineas = [clavo, tornillo].map(({ idArticulo }) => ({ idArticulo, cantidad: 10, nota: '' }))
  c.aplicar({
    referencia: 'Pedido #1',
    aCredito: false,
    lineas,
    vinculo: { idPedido: 'p', alias: [] },
  })
  const papel = {
    referencia: 'A9',
    aCredito: false,
    lineas: [{ ...lineas[0]!, cantidad: 8, costoUnitario: 2.1234 }],
    vinculo: { folioProveedor: 'A9', uuidCfdi: 'u', alias: [] },
  }
  expect(c.sinPapel(papel)).toMatchObject([{ articulo: tornillo.idUuid }])
  c.aplicar(papel)
  expect(c.f.datos).toMatchObject({
    referencia: 'A9',
    vinculo: { idPedido: 'p', folioProveedor: 'A9' },
    lineas: [
      { articulo: tornillo.idUuid, cantidad: 10 },
      { articulo: clavo.idUuid, cantidad: 8, precio: '2.12' },
    ],
  })
})

// The identifier of the invoice tells that it is the same one, so its lines are replaced: 8 nails,
// not 16. The screw was added by hand and stays.
test('the same invoice read twice into a receipt counts once', () => {
  const c = new ControladorIngreso()
  const lineas = [{ idArticulo: clavo.idArticulo, cantidad: 8, nota: '' }]
  c.renglones.agregar(tornillo, 1)
  for (let i = 0; i < 2; i++)
    c.aplicar({ referencia: '', aCredito: false, lineas, vinculo: { uuidCfdi: 'u', alias: [] } })
  expect(c.f.datos.lineas.map(({ cantidad }) => cantidad)).toEqual([1, 8])
})

// Read again as corrected, the ticket changes its nails from 3 to 72. The paper decides again on
// credit and reference, even though both had been changed by hand. The expiry date was typed and
// the paper says nothing of it, so it is kept. The total stays 90 instead of doubling, and the
// screw isn't touched.
test('a ticket that is looked over once more takes the place of what it had brought, and no other', () => {
  const c = new ControladorIngreso()
  c.renglones.agregar(tornillo, 1)
  const leido = ({ idArticulo }: Articulo, cantidad: number) => ({
    referencia: '',
    aCredito: false,
    lineas: [{ idArticulo, cantidad, nota: '' }],
    vinculo: {
      idsDocumentos: ['a'],
      totalDocumento: 90,
      alias: [{ codigo: 'X', descripcion: '', idArticulo, factorConversion: cantidad }],
    },
  })
  c.aplicar(leido(clavo, 3))
  c.renglones.cambiar(c.f.datos.lineas[1]!, { caduca: '2027-03-15' })
  c.f.cambiar('aCredito', true)
  c.f.cambiar('referencia', 'A-1')
  c.aplicar({ ...leido(clavo, 72), referencia: 'A-2' }, { corregido: true })
  expect(c.f.datos).toMatchObject({ aCredito: false, referencia: 'A-2' })
  expect(c.f.datos.lineas.map(({ cantidad, caduca }) => [cantidad, caduca])).toEqual([
    [1, undefined],
    [72, '2027-03-15'],
  ])
  expect(c.f.datos.vinculo).toMatchObject({ idsDocumentos: ['a'], totalDocumento: 90 })
})

// A proposed supplier is only a guess, so a paper whose issuer isn't known clears it; otherwise
// the debt would go to the wrong one. One that was chosen by hand survives the same paper. An
// order without a supplier leaves the proposal alone.
test('the only supplier is proposed, but not for a paper of somebody unknown', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const lineas = [{ idArticulo: clavo.idArticulo, cantidad: 8, nota: '' }]
  const papel = {
    referencia: '',
    aCredito: false,
    lineas,
    vinculo: { rfcEmisor: 'XAXX010101000', alias: [] },
  }
  const c = new ControladorIngreso()
  c.proponerProveedor()
  expect(c.f.datos.proveedor).toBe(norte.idUuid)
  // An order names its supplier, or nobody.
  c.aplicar({ ...papel, vinculo: { idPedido: 'p', alias: [] } })
  expect(c.f.datos.proveedor).toBe(norte.idUuid)
  c.aplicar(papel)
  expect(c.f.datos.proveedor).toBe('')
  c.elegirProveedor(norte.idUuid)
  c.aplicar(papel)
  expect(c.f.datos.proveedor).toBe(norte.idUuid)
})

// The invoice gives 65 without VAT, shown as 65 × 1.16 = 75.40 because this receipt is kept with
// it. Once the scanned line of the same nails is removed, 12 × 75.40 plus one screw at 1 make
// 905.80. The product records 65, and a return is worth 75.40.
test('an invoice whose costs are kept with VAT leaves the product its cost without', async () => {
  const c = new ControladorIngreso()
  c.elegirProveedor('norte')
  c.renglones.agregar(clavo, 12)
  c.renglones.agregar(tornillo, 1)
  const papel = {
    referencia: '',
    aCredito: false,
    conIva: true,
    vinculo: { alias: [] },
    lineas: [{ idArticulo: clavo.idArticulo, cantidad: 12, costoUnitario: 65, iva: 0.16, nota: '' }],
  }
  c.aplicar(papel)
  // One delivery, scanned and read from its invoice.
  expect(c.escritasAparte(papel)).toEqual([c.f.datos.lineas[0]])
  expect(c.f.datos.lineas.at(-1)?.precio).toBe('75.40')
  c.renglones.quitar(c.f.datos.lineas[0]!)
  expect(c.escritasAparte(papel)).toEqual([])
  expect(await c.f.guardar()).toMatchObject({ totalPiezas: 13, totalCosto: 905.8 })
  expect(ahora(clavo)).toMatchObject({ stock: 17, precioCompra: 65 })
  expect(obtenerIngresos().cobrado(ahora(clavo), 'norte')).toBe(75.4)
})

// The name is copied into the receipt when it is saved, and is used once the supplier's record no
// longer exists. The first receipt also makes him the preferred supplier of the product.
test('a receipt tells who brought it when his record is gone, and he is asked for more of it', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const c = new ControladorIngreso()
  c.elegirProveedor(norte.idUuid)
  c.renglones.agregar(clavo)
  const { idUuid } = (await c.f.guardar())!
  expect(ahora(clavo).idProveedorPreferido).toBe(norte.idProveedor)
  await proveedores.borrar([norte])
  expect(proveedorDe(obtenerIngresos().ingresos.porUuid(idUuid)!)).toBe('NORTE')
})

test('a kardex finds a receipt by who brought it, though nobody has asked for receipts since the start', async () => {
  const lineas = [{ articulo: clavo, cantidad: 3, costo: 2, nota: '' }]
  await obtenerIngresos().crearIngreso(
    { idProveedor: 'norte', ...SIN_PAPELES, conIva: false, aCredito: false, lineas },
    (await pedirIngreso([]))!,
  )
  // A new service has loaded nothing yet, as after a start. The kardex has to load the receipts
  // itself to find the name, which is why the search is waited for. Of its two movements, the
  // initial stock and the receipt, only the second matches.
  registrar('ServicioIngresos', new ServicioIngresos())
  registrar('ListaSucursales', new ListaSucursales())
  const c = new ControladorKardex(clavo.idUuid)
  await vi.waitUntil(() => c.lista.visibles.length === 2)
  c.lista.buscar('del norte')
  await vi.waitFor(() => expect(c.lista.visibles).toHaveLength(1))
  c.alCerrar()
})

// The first receipt is saved by an administrator without a question: 5 + 4 = 9. The second one has
// to be agreed to, either because a seller saves it or because its invoice was received before.
// Closing that question counts as a refusal, so the save gives undefined and stock stays at 9.
test.each([
  ['a seller', 'VENDEDOR', { alias: [] }],
  ['an invoice that is in the stock already', 'ADMINISTRADOR', { alias: [], uuidCfdi: 'u' }],
])('%s receives nothing unless somebody says so', async (_, rol, vinculo) => {
  const recibir = () => {
    const c = new ControladorIngreso()
    c.elegirProveedor('norte')
    c.f.cambiar('vinculo', vinculo)
    c.renglones.agregar(clavo, 4)
    return c.f.guardar()
  }
  await recibir()
  buscar('RolActual').fijarPerfil(perfilDeRol(rol))
  const dudoso = recibir()
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), false)
  expect(await dudoso).toBeUndefined()
  expect(ahora(clavo).stock).toBe(9)
})

test('goods get a label for each piece as soon as they are saved, save for the lines that want none', async () => {
  const antes = lugares()
  // The places are shared by all tests of this process, so they are put back even where this one
  // fails.
  onTestFinished(() => fijarLugares(antes))
  fijarLugares(lugaresImpresion)
  const { serie } = plataforma() as PlataformaDePrueba
  serie.conectados = [{ id: 'COM7', nombre: 'RT-420BE' }]
  const etiquetas = { tipo: 'BLUETOOTH', direccionBluetooth: 'COM7' }
  await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({
    configEtiquetas: etiquetas,
    etiquetasAlGuardarIngreso: true,
  })
  const proveedores = buscar('ListaProveedores')
  const c = new ControladorIngreso()
  c.elegirProveedor((await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))).idUuid)
  c.renglones.agregar(clavo, 750, { precio: '2' })
  c.renglones.agregar(tornillo, 3, { precio: '1' })
  c.renglones.cambiar(c.f.datos.lineas[1]!, { sinEtiqueta: true })
  expect(await c.f.guardar()).toBeDefined()
  // Printing goes on after the save has returned, so it is waited for, up to ten seconds. The 750
  // labels aren't sent as one job: one of 500 must be among them.
  await vi.waitFor(
    () => expect(serie.escrito.match(/"CLAVO|"TORNILLO|PRINT \d+/g)).toContain('PRINT 500'),
    10_000,
  )
  expect(serie.escrito).not.toContain('TORNILLO')
})

// Here the comma separates thousands, so a cost of 1450 stands against a price of 14.50. Refusing
// the question leaves stock and cost as they were. At 14.50 with a new price of 18.50 there is
// nothing to ask, and the recorded cost is 14.50 / 1.16 = 12.50.
test('goods that cost more than they are sold for are asked about, and may get another price with their receipt', async () => {
  const jabon = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'JABON', precioCompra: 10, precioVenta: precioSinIva(14.5) },
    { deltaStock: 1 },
  )
  const proveedores = buscar('ListaProveedores')
  const c = new ControladorIngreso()
  c.elegirProveedor((await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))).idUuid)
  c.renglones.agregar(jabon, 2, { precio: '1,450' })
  const [guardado] = await Promise.all([c.f.guardar(), responder(['app-modal-pantalla-completa', false])])
  expect([guardado, ahora(jabon)]).toMatchObject([undefined, { stock: 1, precioCompra: 10 }])

  const linea = () => c.f.datos.lineas[0]!
  c.renglones.cambiar(linea(), { precio: '14.50' })
  await Promise.all([c.cambiarVenta(linea()), responder(['dialogo', '18.50'])])
  const ingreso = (await c.f.guardar())!
  expect(ahora(jabon)).toMatchObject({ stock: 3, precioCompra: 12.5, precioVenta: precioSinIva(18.5) })
  // What it is sold for stays, as whoever cancels is told.
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  expect(ahora(jabon)).toMatchObject({ stock: 1, precioCompra: 10, precioVenta: precioSinIva(18.5) })
})

// The price is chosen before the save and written along with the receipt. Both the 200 and the 260
// include VAT, so the product keeps the 260 without it.
test('goods that nobody has given a price yet get one with their receipt', async () => {
  const cemento = await new ServicioArticulos().crearArticuloLocal({ nombre: 'CEMENTO' }, { deltaStock: 0 })
  const c = new ControladorIngreso()
  c.elegirProveedor('norte')
  c.renglones.agregar(cemento, 2, { precio: '200' })
  await Promise.all([c.cambiarVenta(c.f.datos.lineas[0]!), responder(['dialogo', '260'])])
  await c.f.guardar()
  expect(ahora(cemento)).toMatchObject({ stock: 2, precioVenta: precioSinIva(260) })
})

// The free piece counts as stock but not as money: 12 × 3 + 0 = 36 for 13 pieces. Its cost of 0
// must not become that of the product, although its line is the last. The second note has the same
// supplier and number, so it is asked about, and refusing keeps stock at 5 + 13 = 18.
test('twelve paid and one free cost what the twelve do, and a note whose number was typed comes in once', async () => {
  const proveedores = buscar('ListaProveedores')
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const recibir = () => {
    const c = new ControladorIngreso()
    c.elegirProveedor(idUuid)
    c.f.cambiar('referencia', 'F-77')
    c.renglones.agregar(clavo, 12, { precio: '3' })
    c.renglones.agregar(clavo, 1, { precio: '0' })
    return c.f.guardar()
  }
  expect(await recibir()).toMatchObject({ totalPiezas: 13, totalCosto: 36 })
  expect(ahora(clavo)).toMatchObject({ stock: 18, precioCompra: 3 })
  const [otra] = await Promise.all([recibir(), responder(['app-modal-pantalla-completa', false])])
  expect([otra, ahora(clavo).stock]).toEqual([undefined, 18])
})

// The supplier is looked up again on saving: a UUID that is still in the form but no longer in the
// list counts as none.
test('a receipt that waited half typed asks for another supplier where his was deleted meanwhile', async () => {
  const c = new ControladorIngreso()
  c.elegirProveedor('norte')
  c.renglones.agregar(clavo, 1, { precio: '2' })
  const proveedores = buscar('ListaProveedores')
  await proveedores.borrar(proveedores.todos)
  void c.f.guardar()
  expect(c.f.falla).toMatchObject({
    campo: 'proveedor',
    mensaje: 'Necesitas un proveedor para registrar la compra de stock.',
  })
})

// After 200 is cancelled the cost is 2 again. Of two receipts at 3, cancelling the older changes
// nothing, because the newer one still holds that cost.
test('a cost that was typed wrong goes with its receipt, unless the same goods have come again since', async () => {
  const recibir = async (precio: string, articulo = clavo) => {
    const c = new ControladorIngreso()
    c.elegirProveedor('norte')
    c.renglones.agregar(articulo, 1, { precio })
    return (await c.f.guardar())!
  }
  const cancelar = (ingreso: Ingreso) => obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  await cancelar(await recibir('200'))
  expect(ahora(clavo).precioCompra).toBe(2)
  const primero = await recibir('3')
  await recibir('3')
  await cancelar(primero)
  expect(ahora(clavo).precioCompra).toBe(3)
  // Both were wrong: what the first had brought is no cost, either.
  const [mal, despues] = [await recibir('600'), await recibir('65')]
  // Cancelling 600 leaves the 65 that came after it. Cancelling 65 would lead back to 600, but no
  // remaining receipt has that cost, so the search goes one change further, to 3.
  await cancelar(mal)
  await cancelar(despues)
  expect(ahora(clavo).precioCompra).toBe(3)
  // Nobody knew what it cost before.
  const cable = await new ServicioArticulos().crearArticuloLocal({ nombre: 'Cable' }, { deltaStock: 0 })
  await cancelar(await recibir('600', cable))
  expect(ahora(cable).precioCompra).toBe(0)
})

// The copy brings supplier, credit, reference, notes and prices. With 10 nails instead of 12 it
// comes to 25 + 110 = 135, and that is the whole debt, since cancelling removed the 140 of the
// first. The repeated reference raises no question here, because the receipt that had it is
// cancelled.
test('a receipt that was typed wrong and cancelled is typed again with all it had', async () => {
  const proveedores = buscar('ListaProveedores')
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const mal = new ControladorIngreso()
  mal.elegirProveedor(idUuid)
  mal.f.cambiar('aCredito', true)
  mal.f.cambiar('referencia', 'F-78')
  mal.renglones.agregar(clavo, 12, { precio: '2.5' })
  mal.renglones.cambiar(mal.renglones.todos[0]!, { nota: 'MOJADOS' })
  mal.renglones.agregar(tornillo, 100, { precio: '1.1' })
  const ingreso = (await mal.f.guardar())!
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)

  const bien = new ControladorIngreso()
  await bien.repetir(ingreso.idUuid)
  expect(bien.renglones.todos).toMatchObject([
    { articulo: clavo.idUuid, cantidad: 12, precio: '2.50', nota: 'MOJADOS' },
    { articulo: tornillo.idUuid, cantidad: 100, precio: '1.10' },
  ])
  bien.renglones.cambiar(bien.renglones.todos[0]!, { cantidad: 10 })
  expect(await bien.f.guardar()).toMatchObject({
    idProveedor: idUuid,
    aCredito: true,
    referencia: 'F-78',
    totalPiezas: 110,
    totalCosto: 135,
  })
  expect([ahora(clavo).stock, ahora(tornillo).stock]).toEqual([15, 100])
  expect(proveedores.porUuid(idUuid)?.deuda).toBe(135)
})

// Without VAT, 22.50 is 19.39655…, which can't be stored exactly. Rounded to four decimals and
// taxed again, a thousand pieces would come to 22,500.06. Neither the cost proposed from the
// record nor the one copied from the cancelled receipt may drift like that.
test('the same lamps at the same cost come to the same once more, and when their receipt is typed again', async () => {
  const foco = await new ServicioArticulos().crearArticuloLocal({ nombre: 'FOCO' }, { deltaStock: 0 })
  const recibir = async (preparar: (c: ControladorIngreso) => unknown) => {
    const c = new ControladorIngreso()
    c.elegirProveedor('norte')
    await preparar(c)
    return (await c.f.guardar())!
  }
  const primero = await recibir(({ renglones }) => renglones.agregar(foco, 1000, { precio: '22.50' }))
  const segundo = await recibir(({ renglones }) => renglones.agregar(ahora(foco), 1000))
  await obtenerIngresos().cancelarIngreso(segundo, {} as never)
  const tercero = await recibir(c => c.repetir(segundo.idUuid))
  expect([primero, segundo, tercero].map(({ totalCosto }) => totalCosto)).toEqual([22_500, 22_500, 22_500])
})

// The line of a hidden product is still copied, with the reason why it can't stay. Leaving it out
// silently would make the new receipt smaller without anybody noticing.
test('what has left the catalogue since is named when its receipt is typed again', async () => {
  const mal = new ControladorIngreso()
  mal.elegirProveedor('norte')
  mal.renglones.agregar(clavo, 12, { precio: '2.5' })
  mal.renglones.agregar(tornillo, 100, { precio: '1.1' })
  const { idUuid } = (await mal.f.guardar())!
  await new ServicioArticulos().ocultarArticulos([clavo])
  const bien = new ControladorIngreso()
  await bien.repetir(idUuid)
  expect(bien.renglones.todos.map(linea => bien.renglones.defectoDe(linea))).toEqual([
    'ya no está en el catálogo, quítalo',
    undefined,
  ])
})

// Nails for 100 and freight for 100 + 16 make 216, less the 4 withheld: 212. The copy keeps what
// was withheld, so with 9 nails it comes to 90 + 116 - 4 = 202.
test('freight on which tax was withheld is owed as before when its receipt is typed again, and lies on no shelf', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  await registrar('ListaSucursales', new ListaSucursales()).carga
  const flete = await new ServicioArticulos().crearArticuloLocal({ nombre: 'FLETE', esServicio: true })
  const mal = new ControladorIngreso()
  mal.aplicar({
    idProveedor: norte.idUuid,
    referencia: 'F-9',
    aCredito: true,
    conIva: false,
    lineas: [
      { idArticulo: clavo.idArticulo, cantidad: 10, costoUnitario: 10, iva: 0, nota: '' },
      { idArticulo: flete.idArticulo, cantidad: 1, costoUnitario: 100, iva: 0.16, nota: '' },
    ],
    vinculo: { folioProveedor: 'F-9', totalDocumento: 212, retenido: 4, alias: [] },
  })
  const ingreso = (await mal.f.guardar())!
  const debemos = () => proveedores.porUuid(norte.idUuid)?.deuda
  expect(debemos()).toBe(212)
  // Freight is a service and has no stock. Were its line not filtered out, cancelling would warn
  // that it is missing from the shelf.
  expect(await yaNoEstan(conExistencia(obtenerIngresos().lineasDe(ingreso)))).toEqual([])
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)

  const igual = new ControladorIngreso()
  await igual.repetir(ingreso.idUuid)
  expect(totalesCaptura(igual.f.datos).totalCosto).toBe(212)
  igual.renglones.cambiar(igual.renglones.todos[0]!, { cantidad: 9 })
  await igual.f.guardar()
  expect(debemos()).toBe(202)
})

// A box of 10 kg sells for 230, but at 30 a kilo it now costs 300. The price of the whole box is
// compared apart from that of the kilo, and a loss there is enough to ask before saving. The
// refusal keeps the receipt unsaved.
test('goods that became dearer than a whole box of them brings are asked about before they are saved', async () => {
  const aguacate = await new ServicioArticulos().crearArticuloLocal(
    {
      nombre: 'HASS',
      precioCompra: 20,
      precioVenta: precioSinIva(38),
      tasaIva: '0',
      kilosPorEmpaque: 10,
      precioEmpaque: 230,
    },
    { deltaStock: 0 },
  )
  const proveedores = buscar('ListaProveedores')
  const { idUuid } = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  const c = new ControladorIngreso()
  c.elegirProveedor(idUuid)
  c.renglones.agregar(aguacate, 50, { precio: '30' })
  expect(otrosBajoCosto(c.f.datos.lineas[0]!, aguacate)).toEqual([
    'el empaque de 10 kg está en $230.00, y cuesta $300.00',
  ])
  const [guardado] = await Promise.all([c.f.guardar(), responder(['app-modal-pantalla-completa', false])])
  expect(guardado).toBeUndefined()
})
