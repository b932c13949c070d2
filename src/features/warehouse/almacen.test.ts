/*
 * Runs the warehouse against a real local database: counts, adjustments, transfers and the kardex
 * that tells of them. Each test gets a fresh database with three products, and the shared registry
 * is filled anew before it. Most tests move goods through a controller or service and then compare
 * the stock in the article list with the ledger. Where `revisarLibro` is asked at the end, an
 * empty list means that it found nothing amiss.
 */
import { v7 } from 'uuid'
import { beforeEach, expect, it, test, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { leerDocumentoVenta } from '#business/document/DocumentoVenta'
import { ajusteRegistrado } from '#business/goods/ajusteRegistrado'
import { moverMercancia } from '#business/goods/moverMercancia'
import { exigirBase } from '#data/database/BaseLocal'
import { folioDeUuid, nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { leerKardex } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { ServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { responder } from '#features/pos/pruebas'
import { ListaVentas } from '#features/sales/ListaVentas'
import { documentoAFilaLocal } from '#features/sales/ventaGuardada'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { fechaCorta } from '#ui/text/formato'
import { ControladorAjusteStock } from './adjustment/ControladorAjusteStock'
import { leerCantidadArticulo } from './cantidadArticulo'
import { CONTEO_CERRADO, ListaConteos } from './counts/ListaConteos'
import { reporteDiferenciasConteo } from './counts/reportesConteo'
import { departamentosConArticulos } from './departamentos'
import { ControladorKardex } from './kardex/ControladorKardex'
import { detalleMovimiento, reporteKardex } from './kardex/reporteKardex'
import { registrarAjusteStock } from './registrarAjusteStock'
import { ControladorTraspaso } from './transfers/ControladorTraspaso'
import { leerTraspasos } from './transfers/traspasosHechos'

let articulos: Articulo[]
let conteos: ListaConteos
/**
 * Kept so that a test can take the network away halfway.
 */
let plataforma: Awaited<ReturnType<typeof abrirBaseDePrueba>>['plataforma']
/**
 * Stock in the order of creation: ACEITE, FRIJOL, GALLETA. The products are looked up anew at each
 * call, because those in `articulos` are as they were when created.
 */
const stock = () => articulos.map(({ idUuid }) => buscar('ListaArticulos').porUuid(idUuid)!.stock)

beforeEach(async () => {
  ;({ plataforma } = await abrirBaseDePrueba())
  // The database has to be open before the list loads, and the list registered before products are
  // created, as the tests read them from it.
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const servicio = new ServicioArticulos()
  articulos = []
  // Created one after the other, not at once, so that `articulos[0]` is ACEITE in every test.
  for (const [nombre, deltaStock, permiteDecimales] of [
    ['ACEITE', 10, false],
    ['FRIJOL', 5.5, true],
    ['GALLETA', 3, false],
  ] as const)
    articulos.push(
      await servicio.crearArticuloLocal(
        { nombre, sku: `${nombre}/1`, precioVenta: 20, precioCompra: 10, permiteDecimales },
        { deltaStock },
      ),
    )
  conteos = new ListaConteos()
})

// A comma before three digits is read as thousands in "1,250" but as a decimal sign in "0,125".
// More than three decimals are rounded, zero is a valid count, and a fraction of something sold
// whole is refused rather than rounded.
it.each([
  ['3', false, 3],
  ['2.5', false, undefined],
  ['1,250', false, 1250],
  ['0,125', true, 0.125],
  ['1.23456', true, 1.235],
  ['-1', true, undefined],
  ['tres', true, undefined],
  ['0', false, 0],
])('%s with decimals %s is %s', (texto, permiteDecimales, cantidad) =>
  expect(leerCantidadArticulo(texto, { permiteDecimales })).toBe(cantidad),
)

test('a count of a department has all that the list of departments counts to it', async () => {
  const crear = (nombre: string, nombreDepartamento: string) =>
    new ServicioArticulos().crearArticuloLocal({ nombre, nombreDepartamento })
  // One department is written with a space at its end; both spellings must end up as one. They are
  // created at the same time, so the names are sorted before comparing.
  await Promise.all([crear('QUESO', 'CREMERÍA'), crear('CREMA', 'CREMERÍA '), crear('PAN', 'PANADERÍA')])
  expect(departamentosConArticulos()).toEqual(['CREMERÍA', 'PANADERÍA'])
  const lineas = await conteos.leerLineas(await conteos.crear('CREMERÍA', ''))
  expect(lineas.map(({ nombreArticulo }) => nombreArticulo).sort()).toEqual(['CREMA', 'QUESO'])
})

test('a count puts right what was counted, once, and leaves sales made meanwhile alone', async () => {
  const [aceite, frijol] = articulos as [Articulo, Articulo]
  const conteo = await conteos.crear('', 'antes de navidad')
  // No department means the whole catalogue, hence three lines.
  expect(conteo).toMatchObject({ idConteo: 1, totalLineas: 3, estado: 'ABIERTO' })
  await conteos.contar(conteo, aceite.idUuid, 8, { contados: 1, conDiferencia: 1 })
  // The second figure for the same product replaces the first: still one product counted, now with
  // 9 instead of 8.
  await conteos.contar(conteo, aceite.idUuid, 9, { contados: 1, conDiferencia: 1 })
  await conteos.contar(conteo, frijol.idUuid, 5.5, { contados: 2, conDiferencia: 1 })
  // Taken out after the count. It must neither show up as a difference nor be undone on closing.
  await registrarAjusteStock([{ articulo: aceite, delta: -4 }], 'MERMA')

  // As a restart finds it.
  const otra = new ListaConteos()
  await otra.carga
  const lineas = await otra.leerLineas(conteo)
  // The product that nobody counted stays `undefined`, which isn't the same as a count of zero.
  expect(lineas.map(({ stockContado }) => stockContado)).toEqual([9, 5.5, undefined])
  expect(otra.todos).toMatchObject([{ contados: 2, conDiferencia: 1 }])
  // 9 counted against 10 is one missing, at a cost of 10. The four that left later aren't in it.
  expect(reporteDiferenciasConteo(conteo, lineas, { conCostos: true }).resumen).toEqual([
    ['Artículos con diferencia', '1'],
    ['Faltante (costo)', '-$10.00'],
    ['Sobrante (costo)', '$0.00'],
    ['Neto', '-$10.00'],
  ])
  // Without costs the sums of money go, and the last column is the difference in pieces.
  const sinCostos = reporteDiferenciasConteo(conteo, lineas, { conCostos: false })
  expect([sinCostos.resumen, sinCostos.secciones[0]!.columnas.at(-1)?.clave]).toEqual([
    [['Artículos con diferencia', '1']],
    'diferencia',
  ])

  // Two lists close the same count at once, as two windows might; the one correction must be made
  // a single time.
  expect(await Promise.all([otra.cerrar(conteo), conteos.cerrar(conteo)])).toContain(1)
  expect(await otra.cerrar(conteo)).toBe(0)
  // 10 less the 4 taken out less the 1 missing gives 5. GALLETA wasn't counted and keeps its 3.
  expect(stock()).toEqual([5, 5.5, 3])
  await expect(otra.contar(conteo, aceite.idUuid, 1, { contados: 1, conDiferencia: 1 })).rejects.toThrow(
    CONTEO_CERRADO,
  )
  expect(await revisarLibro()).toEqual([])
})

test('goods sold while people count aren’t missing, and a gap that two of them find is put right once', async () => {
  const [aceite] = articulos as [Articulo]
  const cuentas = { contados: 1, conDiferencia: 1 }
  // Both counts are opened while there are still 10, so neither knows of the other's correction.
  const [deAna, deBeto] = [await conteos.crear('', 'Ana'), await conteos.crear('', 'Beto')]
  await registrarAjusteStock([{ articulo: aceite, delta: -3 }], 'MERMA')
  // By now the stock says 7, so 5 on the shelf is a gap of 2, not of 5.
  await conteos.contar(deAna, aceite.idUuid, 5, cuentas)
  await conteos.contar(deBeto, aceite.idUuid, 5, cuentas)
  await registrarAjusteStock([{ articulo: aceite, delta: -1 }], 'MERMA')
  await conteos.cerrar(deAna)
  // One more has left since, so 6 less the gap of 2 gives 4.
  expect(stock()[0]).toBe(4)
  await conteos.cerrar(deBeto)
  // Beto found the same 2 missing. Taking them off again would leave 2.
  expect(stock()[0]).toBe(4)

  // Whoever knows of the correction finds a gap of his own.
  const otro = await conteos.crear('', '')
  // This count was opened after the correction, with 4 in stock, so the one missing here is a new
  // gap.
  await conteos.contar(otro, aceite.idUuid, 3, cuentas)
  await conteos.cerrar(otro)
  expect(stock()[0]).toBe(3)

  // What stands on a sheet was counted before the shop went on selling.
  const enHoja = await conteos.crear('', '')
  await conteos.anotarHoja(enHoja)
  await registrarAjusteStock([{ articulo: aceite, delta: -1 }], 'MERMA')
  // The sheet was noted with 3 in stock and 3 were counted, so there is no gap and the 2 left
  // after the later exit stand. Measured against the stock at the moment of typing, one piece
  // would be added.
  await conteos.contar(enHoja, aceite.idUuid, 3, cuentas, { deHoja: true })
  await conteos.cerrar(enHoja)
  expect(stock()[0]).toBe(2)
  expect(await revisarLibro()).toEqual([])
})

test('a count puts right what is wrong also where earlier ones came from another till, the last one first', async () => {
  const [aceite] = articulos as [Articulo]
  const contar = async (cantidad: number) => {
    const conteo = await conteos.crear('', '')
    await conteos.contar(conteo, aceite.idUuid, cantidad, { contados: 1, conDiferencia: 1 })
    await conteos.cerrar(conteo)
    return stock()[0]
  }
  // First a count below the stock, then one above the result: each closes at the figure that was
  // counted.
  expect([await contar(5), await contar(6)]).toEqual([5, 6])
  // Moves the older correction behind the newer one in row order, as if it had arrived later from
  // elsewhere. Whoever took row order for the order of time would now start from the wrong count.
  await exigirBase().ejecutar(
    "UPDATE libro SET rowid = rowid + 1000 WHERE rowid = (SELECT MIN(rowid) FROM libro WHERE motivo = 'CONTEO')",
  )
  expect(await contar(9)).toBe(9)
})

test('an adjustment asks for a whole number of pieces, and stands in the kardex with its reason', async () => {
  const [aceite] = articulos as [Articulo]
  const c = new ControladorAjusteStock()
  const { f, renglones } = c
  await c.empezar(aceite.idUuid)
  const guardar = (cantidad: number) => {
    renglones.escribir(f.datos.lineas[0]!, { cantidad })
    return f.guardar()
  }
  // Not awaited: the check runs at once, and the message is there before anything is saved.
  void guardar(2.5)
  expect(f.falla?.mensaje).toBe('ACEITE: escribe una cantidad entera mayor a cero')
  // Empties the navigation stack, so that the entry awaited further down can only be the question
  // about the stock.
  navegador.retirar([...navegador.pila])
  c.cambiarDireccion('entrada')
  // The reason for goods going out doesn't fit goods coming in, so the first fitting one replaces
  // it; going back changes it again.
  expect(f.datos.motivo).toBe('HALLAZGO')
  c.cambiarDireccion('salida')
  // Thirty where three were meant, in two boxes.
  renglones.agregar(aceite, 27)
  // 3 and 27 on two lines make 30 against a stock of 10. Each line has to be added to the other,
  // as the 3 alone would raise no question.
  const dudosa = guardar(3)
  // Answers the question with no. The save ends without a result, and the stock stays at 10.
  navegador.cerrarEntrada(await vi.waitUntil(() => navegador.tope), false)
  await dudosa
  expect(stock()[0]).toBe(10)
  renglones.quitar(f.datos.lineas[1]!)
  renglones.agregar(articulos[2]!, 1)
  f.cambiar('nota', 'se cayó la caja')
  const guardado = (await guardar(3))!
  // Scanned before anybody could see that the others were saved.
  renglones.agregar(articulos[2]!, 1)
  c.alGuardar(guardado)
  // 10 − 3 and 3 − 1 were saved. The note is cleared, yet the form still counts as touched because
  // of the line scanned meanwhile.
  expect([stock(), f.datos.nota, f.tocado]).toEqual([[7, 5.5, 2], '', true])
  // Just the late scan is left: the saved lines go, and the new one must not be lost with them.
  expect(f.datos.lineas).toMatchObject([{ articulo: articulos[2]!.idUuid, cantidad: 1 }])
  renglones.quitar(...f.datos.lineas)
  expect(c.hechos.map(({ texto }) => texto)).toEqual(['ACEITE: 10 → 7 (Merma)', 'GALLETA: 3 → 2 (Merma)'])
  c.alGuardar(['REFRESCO (600 ml): 3 → 2'])
  expect(avisos.banner?.mensaje).toBe('REFRESCO (600 ml): 3 → 2')
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  // With a session in the cloud and no network an adjustment waits to be uploaded; the ones
  // before, without such a session, weren't marked as pending.
  sesion.abrirSesionNube('t', { idUsuario: 1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  plataforma.red.cambiar(['ninguna'])
  c.alGuardar(['ACEITE: 7 → 6'])
  expect(c.hechos[0]?.texto).toBe('ACEITE: 7 → 6 (Merma, pendiente de subir)')
  expect(avisos.banner).toMatchObject({
    titulo: 'Ajuste pendiente',
    mensaje: 'ACEITE: 7 → 6. Se subirá al volver internet.',
  })

  const movimientos = await leerKardex(aceite.idArticulo)
  expect(
    movimientos.map(({ cantidad, saldo, motivo, nota }) => [cantidad, saldo, motivo, nota]).at(-1),
  ).toEqual([-3, 7, 'MERMA', 'se cayó la caja'])
  // The slash of the SKU becomes an underscore in the file name. The summary adds up: 0 + 10 − 3 =
  // 7.
  const reporte = reporteKardex(buscar('ListaArticulos').porUuid(aceite.idUuid)!, movimientos, undefined)
  expect([reporte.nombreArchivo, reporte.resumen]).toEqual([
    'kardex_ACEITE_1',
    [
      ['Saldo inicial', '0'],
      ['Entradas', '10'],
      ['Salidas', '3'],
      ['Saldo final', '7'],
    ],
  ])
  const deHoy = fechaCorta(new Date())
  expect(reporte.encabezados).toContain(`Del ${deHoy} al ${deHoy}`)
  // Of some of them alone nobody can tell what there was before and after.
  const salidas = reporteKardex(aceite, [movimientos[0]!, { ...movimientos[1]!, saldo: 5 }], undefined)
  // After a balance of 10, taking 3 gives 7; the 5 put in here doesn't follow from it, so the
  // opening and closing balances are left out.
  expect(salidas.resumen?.map(([que]) => que)).toEqual(['Entradas', 'Salidas'])
})

test('the kardex of days in which nothing moved tells what there was then', async () => {
  const [aceite] = articulos as [Articulo]
  await registrarAjusteStock([{ articulo: aceite, delta: -4 }], 'MERMA')
  registrar('ListaSucursales', new ListaSucursales())
  const c = new ControladorKardex(aceite.idUuid)
  await vi.waitFor(() => expect(c.lista.visibles).toHaveLength(2))
  // Months count from zero, so this is the 5th of March, long before the products were created:
  // four zeros, not an empty summary.
  const dia = new Date(2024, 2, 5)
  c.lista.fijarPeriodo('fechas', { desde: dia, hasta: dia })
  expect(c.reporte().resumen?.map(([, cifra]) => cifra)).toEqual(['0', '0', '0', '0'])
  c.lista.fijarPeriodo('todo')
  // The whole period again: 10 less 4.
  expect(c.reporte().resumen?.at(-1)).toEqual(['Saldo final', '6'])
  c.alCerrar()
})

test('the kardex names a sale by its folio, however long ago it was', async () => {
  const [aceite] = articulos as [Articulo]
  const venta = (folio: string, fecha: Date) => {
    // A version 7 id carries its time, so the old sale gets an id that fits its date.
    const idUuid = v7({ msecs: fecha.getTime() })
    const campos = { folio, tipoDocumento: 'VENTA', fechaDocumento: fecha.toISOString() }
    return documentoAFilaLocal({ ...leerDocumentoVenta(campos), items: [], idUuid })
  }
  const vieja = venta('V-77', new Date(2024, 2, 5))
  // The movement knows the sale by its local id alone; neither its reason nor its note holds the
  // folio that the kardex has to show.
  const sale = await moverMercancia([{ articulo: aceite.idUuid, cantidad: -1 }], {
    documento: String(vieja.localId),
    motivo: 'KIT',
    nota: '',
  })
  await registrarOperacion({ tipo: 'venta.guardar', descripcion: 'V-77', ...sale })
  await guardarEnEquipo(tx => {
    for (const fila of [vieja, venta('V-78', new Date())]) tx.guardar('venta_local', fila)
  })
  registrar('ListaSucursales', new ListaSucursales())
  const ventas = registrar('ListaVentas', new ListaVentas(0))
  await ventas.carga
  // Proves that the old sale isn't in the loaded list, so its folio can't have come from there.
  expect(ventas.todos.map(({ folio }) => folio)).toEqual(['V-78'])
  const c = new ControladorKardex(aceite.idUuid)
  await vi.waitUntil(() => c.lista.visibles.length === 2)
  // The rows may stand before the folio has been found, so this waits for the text as well.
  await vi.waitFor(() => expect(detalleMovimiento(c.lista.visibles[0]!)).toBe('V-77'))
  // Searching finds the folio in small letters too, and leaves out the movement with which the
  // stock began.
  c.lista.buscar('v-77')
  expect(c.lista.visibles).toHaveLength(1)
  c.alCerrar()
})

test('a kardex shows nothing of the branch or product before, also where it can’t be read', async () => {
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  const norte = await sucursales.guardar({ ...sucursales.nuevo({ nombre: 'Norte' }), activa: true })
  const c = new ControladorKardex(articulos[0]!.idUuid)
  await vi.waitUntil(() => c.lista.visibles.length === 1)
  expect([c.leido, c.articulo?.stock]).toEqual([true, 10])
  c.verSucursal(norte.idUuid)
  // Read right after the switch, without waiting: rows of the former branch must not stand under
  // the new one even for a moment.
  expect([c.leido, c.lista.cargando, c.lista.visibles]).toEqual([false, true, []])
  await vi.waitUntil(() => c.leido)
  // Norte has none of it, so the stock shown is that of the branch and not the 10 of Matriz.
  expect([c.articulo?.stock, c.lista.cargando]).toEqual([0, false])
  // Hides the ledger table so that the next reading fails; it gets its name back before the retry.
  await exigirBase().ejecutar('ALTER TABLE libro RENAME TO perdido')
  c.verSucursal(MATRIZ)
  await vi.waitFor(() => expect(c.lista.falla).toMatch(/^No se pudo cargar el kardex/))
  // A failed reading doesn't count as read and shows no rows, not even those of Norte.
  expect([c.leido, c.lista.visibles]).toEqual([false, []])
  await exigirBase().ejecutar('ALTER TABLE perdido RENAME TO libro')
  await c.lista.reintentar?.()
  expect([c.lista.falla, c.lista.visibles.length]).toEqual([undefined, 1])
  c.alCerrar()
})

test('a kardex of what is no longer in the catalogue asks for another product, and loads nothing for ever', () => {
  registrar('ListaSucursales', new ListaSucursales())
  // An id that no product has. The kardex must not wait for a reading that never starts.
  const c = new ControladorKardex(nuevoUuid())
  expect([c.lista.cargando, c.articulo]).toEqual([false, undefined])
  c.alCerrar()
})

test('an adjustment that is saved once more counts once', async () => {
  const uuid = nuevoUuid()
  expect(await ajusteRegistrado(uuid)).toBe(false)
  // The same id both times: 10 − 3 gives 7, where two adjustments would leave 4.
  for (let vez = 0; vez < 2; vez++)
    await registrarAjusteStock([{ articulo: articulos[0]!, delta: -3 }], 'MERMA', { uuid })
  expect([await ajusteRegistrado(uuid), stock()[0]]).toEqual([true, 7])
  expect(await revisarLibro()).toEqual([])
})

test('goods go to another branch once: less here, more there, and both kardexes tell of it', async () => {
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  const norte = await sucursales.guardar({ ...sucursales.nuevo({ nombre: 'Norte' }), activa: true })
  const [aceite] = articulos as [Articulo]
  const c = new ControladorTraspaso()
  await c.empezar({})
  c.renglones.agregar(aceite, 4)
  // Two taps at once. Just one transfer may come of them: 4 pieces leave, not 8.
  const [id = ''] = await Promise.all([c.f.guardar(), c.f.guardar()])
  expect(stock()).toEqual([6, 5.5, 3])
  const existencia = await existenciasPorSucursal([aceite.idUuid])
  // What left Matriz is what Norte got: 6 + 4 are the 10 of before.
  expect([existencia(aceite.idUuid, MATRIZ), existencia(aceite.idUuid, norte.idUuid)]).toEqual([6, 4])
  const folio = `#${folioDeUuid(id)}`
  expect((await leerKardex(aceite.idArticulo, MATRIZ)).at(-1)).toMatchObject({
    cantidad: -4,
    saldo: 6,
    motivo: 'TRASPASO',
    nota: `${folio} a Norte`,
  })
  // The list must match in length too, so the branch has this one movement and no double of it.
  expect(await leerKardex(aceite.idArticulo, norte.idUuid)).toMatchObject([
    { cantidad: 4, saldo: 4, motivo: 'TRASPASO', nota: `${folio} de Matriz` },
  ])
  expect(await leerTraspasos()).toMatchObject([
    { nota: `${folio} a Norte`, idSucursal: MATRIZ, lineas: [{ articulo: aceite.idUuid, cantidad: 4 }] },
  ])
  // The transfer can be found by its id just as an adjustment can, so a repeated save can be
  // recognised.
  expect(await ajusteRegistrado(id)).toBe(true)
  expect(await revisarLibro()).toEqual([])
  c.alCerrar()
})

test('a transfer asks about more than there is where it leaves from', async () => {
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  const norte = await sucursales.guardar({ ...sucursales.nuevo({ nombre: 'Norte' }), activa: true })
  const c = new ControladorTraspaso()
  await c.empezar({ origen: norte.idUuid })
  c.renglones.agregar(articulos[0]!, 1)
  // There are 10, but none of them in that branch.
  const [guardado] = await Promise.all([c.f.guardar(), responder(['dialogo', false])])
  // The question was answered with no, so there is no id of a transfer.
  expect(guardado).toBeUndefined()
  // Nothing has moved at Matriz either.
  expect(stock()[0]).toBe(10)
  c.alCerrar()
})
