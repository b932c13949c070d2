/*
 * Checks how goods and numbered units leave the stock and come back, through returns, write-offs,
 * receipts and sales. Each test starts from a newly opened test database, an administrator's
 * profile and a RADIO with two pieces, so the expected stock counts from 2. Registering a new list
 * in place of the old one plays the part of a restart. Where an action opens a dialog, it is
 * started without being awaited and answered by responder, since it cannot finish before the
 * answer.
 */
import { beforeEach, expect, it, test } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import type { DetalleVenta, ResumenVenta } from '#business/document/DocumentoVenta'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { ListaSeries, obtenerSeries } from '#business/goods/ListaSeries'
import { leerSeriesCapturadas } from '#business/goods/leerSeriesCapturadas'
import { garantiaVence, type Serie } from '#business/goods/Serie'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { ajustarDeuda } from '#features/suppliers/debt/deudas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { ControladorAjusteStock } from './adjustment/ControladorAjusteStock'
import { SIN_PAPELES } from './receipts/Ingreso'
import { pedirIngreso } from './receipts/permisoIngreso'
import { obtenerIngresos } from './receipts/ServicioIngresos'
import { registrarAjusteStock } from './registrarAjusteStock'
import { ControladorNuevaDevolucion } from './returns/ControladorNuevaDevolucion'
import { reporteDevolucion } from './returns/Devolucion'
import { obtenerDevoluciones, ServicioDevoluciones } from './returns/ServicioDevoluciones'
import { ControladorSeries } from './serials/ControladorSeries'
import { dudasDeSeries } from './serials/seriesDeVenta'

let radio: Articulo
// The lists are loaded before the article is created, as the tests then look it up there. Its
// purchase price of 100 is without VAT: a return values one piece at 116.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  await registrar('ListaArticulos', new ListaArticulos()).carga
  await registrar('ListaProveedores', new ListaProveedores()).carga
  radio = await new ServicioArticulos().crearArticuloLocal(
    { nombre: 'RADIO', precioCompra: 100, codigoBarras: '7502' },
    { deltaStock: 2 },
  )
})

/**
 * Saves through the list registered at that moment, so it belongs inside a test, after the setup
 * has run.
 */
const proveedor = () => {
  const lista = buscar('ListaProveedores')
  return lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
}

// Commas, semicolons and line breaks part the numbers, and the empty line adds none. Case is
// levelled, so a2 repeats A2, while the space within "A 3" is dropped and does not part it.
it('reads serial numbers however they are typed, each once', () =>
  expect(leerSeriesCapturadas('a1, A2;a2\n\nA 3\n')).toEqual(['A1', 'A2', 'A3']))

// The debt starts at 250 and three radios are worth 348, so the balance ends at -98, owed to the
// shop, and the stock at 2 - 3 = -1.
test('a return takes goods away, no more than there is without being told so, and what they cost off the debt: what was paid is owed to the shop', async () => {
  const proveedores = buscar('ListaProveedores')
  const norte = await proveedores.guardar(proveedores.nuevo({ nombre: 'NORTE' }))
  await ajustarDeuda(norte, 250, {} as never)
  const c = new ControladorNuevaDevolucion()
  const { f } = c
  f.cambiar('permitirNegativo', false)
  f.cambiar('proveedor', norte.idUuid)
  f.cambiar('descontarDeuda', true)
  // Adding the same article three times makes three pieces, one more than there are.
  for (let i = 0; i < 3; i++) c.renglones.agregar(radio)
  // The save is not awaited, and its failure is read on the next line: the stock has to be checked
  // before the form first waits for anything.
  void f.guardar()
  expect(f.falla?.mensaje).toContain('No hay stock suficiente de RADIO')
  f.cambiar('permitirNegativo', true)
  const devolucion = (await f.guardar())!
  expect(devolucion).toMatchObject({ totalPiezas: 3, totalCosto: 348, aplicadoDeuda: 348 })
  expect([
    buscar('ListaArticulos').porUuid(radio.idUuid)?.stock,
    proveedores.porUuid(norte.idUuid)?.deuda,
  ]).toEqual([-1, -98])
  // Nothing may be reported even though the stock is below zero, since that was allowed.
  expect(await revisarLibro()).toEqual([])
  // With the supplier deleted and a new service reading the stored lines, the name NORTE can only
  // come from the return itself.
  await proveedores.borrar([norte])
  const otra = new ServicioDevoluciones()
  await otra.lineas.carga
  expect(otra.todas).toMatchObject([{ idUuid: devolucion.idUuid, totalCosto: 348 }])
  const sinCostos = reporteDevolucion(otra.todas[0]!, { conCostos: false })
  expect(sinCostos.encabezados?.[0]).toBe('Proveedor: NORTE')
  expect(sinCostos.secciones[0]!.filas).toMatchObject([{ nombre: 'RADIO', sku: '7502' }])
  // The whole report is searched as text, so an amount or a word about cost or debt fails the test
  // wherever it stands.
  expect(JSON.stringify(sinCostos)).not.toMatch(/\$|Costo|deuda/)
})

// Stock is judged by size: plenty of G must not cover for a lack of M, and a lack of G must not
// hold back M.
test('more of a size than there is goes out only where somebody says so, whatever there is of the others', async () => {
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'variantes' } as never)
  const tallas = obtenerListaVariantes()
  const [m, g] = await Promise.all(
    ['M', 'G'].map(talla => tallas.guardar(tallas.nuevo({ idProducto: radio.idUuid, talla }))),
  )
  // M gets one piece and G twenty, so three of M are too many although the article as a whole has
  // far more.
  const llegan = [
    { articulo: radio, variante: m!.idUuid, delta: 1 },
    { articulo: radio, variante: g!.idUuid, delta: 20 },
  ]
  await registrarAjusteStock(llegan, 'HALLAZGO')
  const merma = new ControladorAjusteStock()
  merma.renglones.agregar(radio, 3, { variante: m })
  // The write-off of three M asks before going below zero. The answer is no, so the save gives
  // undefined and M keeps its piece.
  expect((await Promise.all([merma.f.guardar(), responder(['dialogo', false])]))[0]).toBeUndefined()

  const c = new ControladorNuevaDevolucion()
  c.f.cambiar('permitirNegativo', false)
  c.f.cambiar('proveedor', (await proveedor()).idUuid)
  c.f.cambiar('descontarDeuda', true)
  c.renglones.agregar(radio, 3)
  // The line names no size, so two dialogs come up, answered in this order with M and 3. The save
  // then fails for stock, not for want of an answer.
  const [vuelve] = await Promise.all([c.f.guardar(), responder(['dialogo', m], ['dialogo', 3])])
  expect(vuelve).toBeUndefined()
  expect(c.f.falla?.mensaje).toContain('No hay stock suficiente de RADIO · M')
  // One piece is just what M has, so the same form passes once the quantity is lowered.
  c.renglones.cambiar(c.renglones.todos[0]!, { cantidad: 1 })
  expect(await c.f.guardar()).toMatchObject({ totalPiezas: 1 })

  // The others were sold before anybody entered them.
  await registrarAjusteStock([{ articulo: radio, variante: g!.idUuid, delta: -40 }], 'CORRECCION')
  // The return took the only M, and this brings one back, while G stands at 20 - 40 = -20. The
  // write-off of one M must pass without a dialog, although the sizes together are below zero.
  await registrarAjusteStock([{ articulo: radio, variante: m!.idUuid, delta: 1 }], 'HALLAZGO')
  merma.renglones.cambiar(merma.renglones.todos[0]!, { cantidad: 1 })
  expect(await merma.f.guardar()).toHaveLength(1)
})

// Covers a form restored with its contents: the save has to wait for the lists by itself, and a
// second save under the same id must not count.
test('a return that a restart brought back is whole, once, and its units went with it', async () => {
  const deAntes = buscar('ListaProveedores')
  const { idUuid: proveedor } = await deAntes.guardar(deAntes.nuevo({ nombre: 'NORTE' }))
  await obtenerSeries().altaSeries({ articulo: radio, series: ['A1'], mesesGarantia: 0 })
  // The new lists are deliberately not awaited, so the form is filled while they may still be
  // loading.
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaProveedores', new ListaProveedores())
  const { f } = new ControladorNuevaDevolucion()
  f.cambiar('proveedor', proveedor)
  // The line is set as plain data, with the article as a UUID and not as an object, so saving has
  // to look the article up.
  f.cambiar('lineas', [{ clave: 'a', articulo: radio.idUuid, cantidad: 1, series: ['A1'] }])
  f.cambiar('descontarDeuda', true)
  const devolucion = (await f.guardar())!
  // Same id, article and quantity, but no serial numbers, no reason and no debt choice: it still
  // passes for the return already saved.
  const otraVez = { ...devolucion, series: [], articulo: radio }
  await obtenerDevoluciones().registrar({
    idUuid: devolucion.idUuid,
    motivo: '',
    referencia: '',
    descontarDeuda: false,
    proveedor: buscar('ListaProveedores').porUuid(proveedor)!,
    lineas: [otraVez],
  })
  // 2 - 1 = 1; a stock of 0 would mean that the second save counted too. The unit keeps the id of
  // its return.
  expect(buscar('ListaArticulos').porUuid(radio.idUuid)?.stock).toBe(1)
  expect(obtenerSeries().todos).toMatchObject([
    { serie: 'A1', estado: 'DEVUELTA_PROVEEDOR', idDevolucion: devolucion.idUuid },
  ])
})

// Both units came with the receipt and B2 was sold before the cancellation, which therefore frees
// A1 alone.
test('units of a cancelled receipt can be entered again, those already sold stay sold', async () => {
  const datos = {
    idProveedor: '',
    ...SIN_PAPELES,
    conIva: true,
    aCredito: false,
    lineas: [{ articulo: radio, cantidad: 2, costo: 100, nota: '' }],
  }
  const ingreso = await obtenerIngresos().crearIngreso(datos, (await pedirIngreso([]))!)
  const alta = { articulo: radio, series: ['A1', 'B2'], mesesGarantia: 0, idIngreso: ingreso.idUuid }
  await obtenerSeries().altaSeries(alta)
  const venta = { idUuid: 'v', folio: 'V-7' } as ResumenVenta
  await obtenerSeries().vender({ articulo: radio, series: ['B2'], mesesGarantia: 0 }, venta)
  await obtenerIngresos().cancelarIngreso(ingreso, {} as never)
  // The same entry is made again: A1 is accepted, and B2 is reported as repeated because it still
  // belongs to its sale.
  expect(await obtenerSeries().altaSeries(alta)).toEqual({ agregadas: ['A1'], repetidas: ['B2'] })
})

test('the barcode of a product chooses it, all else that is scanned are its numbers', async () => {
  registrar('ServicioModulos', { activo: () => false } as never)
  const taladro = await new ServicioArticulos().crearArticuloLocal({
    nombre: 'TALADRO',
    codigoBarras: '7501',
  })
  const c = new ControladorSeries()
  // The first code is the drill's barcode and selects it. The other two match no product and are
  // gathered as numbers, in capitals and one to a line.
  for (const codigo of ['7501', 'bx-1', 'BX-2']) await c.escanear(codigo)
  expect([c.articulo?.idUuid, c.series]).toEqual([taladro.idUuid, 'BX-1\nBX-2'])
  const registrado = c.registrar()
  // Scanned while the registration still waits for its dialog. BX-3 must neither join the two
  // being registered nor be lost when they are cleared.
  await c.escanear('BX-3')
  await responder([MODAL_COMPLETO, true])
  await registrado
  expect([obtenerSeries().enAlmacen(taladro).length, c.series]).toEqual([2, 'BX-3'])
})

// A1 is already known and marked as returned, and B2 is new. Both must end in stock under the
// receipt.
test('units that a receipt names came with it, also one that had gone back to the supplier', async () => {
  const series = obtenerSeries()
  await series.altaSeries({ articulo: radio, series: ['A1'], mesesGarantia: 6 })
  await series.cambiarEstado(series.todos[0]!, 'DEVUELTA_PROVEEDOR')
  const ingreso = await obtenerIngresos().crearIngreso(
    {
      idProveedor: '',
      ...SIN_PAPELES,
      conIva: true,
      aCredito: false,
      lineas: [{ articulo: radio, cantidad: 2, costo: 100, nota: '', series: ['A1', 'B2'] }],
    },
    (await pedirIngreso([]))!,
  )
  // A1 keeps its six months of warranty although the receipt names none, so the existing unit is
  // updated and not replaced.
  const comun = { estado: 'EN_STOCK', idIngreso: ingreso.idUuid }
  expect(series.todos).toMatchObject([
    { serie: 'A1', mesesGarantia: 6, ...comun },
    { serie: 'B2', ...comun },
  ])
})

// Each case gives the numbers typed, what differs from an active sale of one radio, and a text
// expected in each doubt. An empty list means that nothing speaks against joining them.
test.each<[string, string[], Partial<DetalleVenta>, string[]]>([
  ['all is well', ['A1'], {}, []],
  ['one of a kit', ['A1'], { items: [{ componentesKit: [{ cantidad: 1 }] }] as never }, []],
  ['another product', ['A1'], { items: [] }, ['no lleva RADIO']],
  ['more numbers than pieces', ['A1', 'B2'], {}, ['serían 2 series']],
  ['a slip in the number', ['A7'], {}, ['Sin registrar en almacén: A7']],
  ['one that somebody else bought', ['C3'], {}, ['C3 (venta V-1)']],
  ['a cancelled sale', ['A1'], { estadoDocumento: 'CANCELADA' }, ['cancelada']],
])('what speaks against joining units to a sale: %s', async (_caso, escritas, distinta, esperadas) => {
  const series = obtenerSeries()
  // A1 and B2 stay in stock and C3 is sold in V-1, while A7 is never entered. The cases build on
  // these states.
  await series.altaSeries({ articulo: radio, series: ['A1', 'B2', 'C3'], mesesGarantia: 0 })
  const otra = { idUuid: 'otra', folio: 'V-1' } as ResumenVenta
  await series.vender({ articulo: radio, series: ['C3'], mesesGarantia: 0 }, otra)
  const { idArticulo } = radio
  // Only a case that leaves items out gets the single piece; the empty list of "another product"
  // stays empty, since ?? replaces only a missing value.
  const lineas = distinta.items ?? ([{ cantidad: 1 }] as LineaDocumento[])
  // The article's id is filled in here, for lines and kit parts alike, because the table is built
  // before the setup has created the radio.
  const items = lineas.map(linea => ({
    ...linea,
    idArticulo,
    componentesKit: linea.componentesKit?.map(parte => ({ ...parte, idArticulo })),
  }))
  // The finished items come after distinta, or the raw ones from the table would overwrite them.
  const venta = { idUuid: 'v', folio: 'V-2', estadoDocumento: 'ACTIVA', ...distinta, items } as DetalleVenta
  const dudas = dudasDeSeries(radio, escritas, venta)
  // The number is compared first, so a doubt too many fails as well as a missing one.
  expect(dudas).toHaveLength(esperadas.length)
  for (const [i, duda] of dudas.entries()) expect(duda).toContain(esperadas[i])
})

test('a unit is entered once, sold with its sale, and its warranty runs from that day', async () => {
  const series = new ListaSeries()
  const alta = { articulo: radio, series: ['A1', 'B2'], mesesGarantia: 0 }
  expect(await series.altaSeries(alta)).toEqual({ agregadas: ['A1', 'B2'], repetidas: [] })
  // B2 is recognised whatever its case, but reported as it was typed, in lower case. The new
  // number beside it is still entered.
  expect(await series.altaSeries({ ...alta, series: ['b2', 'C3'] })).toEqual({
    agregadas: ['C3'],
    repetidas: ['b2'],
  })
  const venta = { idUuid: 'v', folio: 'V-7', fechaDocumento: new Date(2026, 0, 31) } as ResumenVenta
  // Z9 was never entered in stock and is recorded as sold all the same.
  await series.vender({ articulo: radio, series: ['B2', 'Z9'], mesesGarantia: 1 }, venta)
  // Written down again by somebody who says nothing of the warranty.
  await series.vender({ articulo: radio, series: ['B2'], mesesGarantia: 0 }, venta)
  const vendidas = series.todos.filter(({ estado }) => estado === 'VENDIDA')
  expect(vendidas.map(({ serie, folioVenta }) => [serie, folioVenta])).toEqual([
    ['B2', 'V-7'],
    ['Z9', 'V-7'],
  ])
  // One month from 31 January ends on 28 February and does not run over into March; months count
  // from 0 here. The later entry with 0 months must not have wiped out the warranty.
  expect(garantiaVence(vendidas[0] as Serie)).toEqual(new Date(2026, 1, 28))
  // A unit that is back in stock no longer carries the folio of its sale.
  expect(await series.cambiarEstado(vendidas[0]!, 'EN_STOCK')).toMatchObject({ folioVenta: '' })
})
