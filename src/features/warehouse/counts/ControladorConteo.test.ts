/*
 * Tries out a stock count from scan to closing, against a real list of counts and a small shop.
 * Before each test a new shop and a new count of the whole warehouse are made, and the controller
 * is set to add up scans. The tests then scan or type, and look at the lines in memory, at those
 * stored, or at the codes that found no line.
 */
import { when } from 'mobx'
import { beforeEach, expect, it, vi } from 'vitest'
import { leerVariante } from '#business/article/VarianteProducto'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { buscar, registrar } from '#registry'
import { registrarAjusteStock } from '../registrarAjusteStock'
import { ControladorConteo } from './ControladorConteo'
import { ListaConteos } from './ListaConteos'

let tienda: Awaited<ReturnType<typeof abrirCaja>>
let c: ControladorConteo
/**
 * Lines that nobody counted are left out, so an empty object means that nothing was counted; a
 * count of 0 would show.
 */
const contados = () =>
  Object.fromEntries(
    c.todas.flatMap(l => (l.stockContado === undefined ? [] : [[l.nombreArticulo, l.stockContado]])),
  )

beforeEach(async () => {
  tienda = await abrirCaja({
    modulos: { variantes: true },
    articulos: [
      { nombre: 'Aceite', codigoBarras: '012345678905', sku: 'ACE-1', ubicacion: 'Pasillo 10', stock: 10 },
      { nombre: 'Queso', plu: 43, permiteDecimales: true, ubicacion: 'Pasillo 2' },
      { nombre: 'Playera', sku: 'PLA', stock: 0 },
      { nombre: 'Flete', sku: 'FLE', esServicio: true },
    ],
  })
  // The shirt gets a size with its own barcode. idProducto is given again after the spreads, so
  // that whatever nuevo() brings can't replace it.
  const playera = { ...leerVariante({}), idProducto: tienda.articulo('Playera').idUuid }
  await obtenerListaVariantes().guardar({
    ...playera,
    ...obtenerListaVariantes().nuevo(),
    idProducto: playera.idProducto,
    codigoBarras: '7503000000017',
  })
  const conteos = registrar('ListaConteos', new ListaConteos())
  const { idUuid } = await conteos.crear('', '')
  c = new ControladorConteo(idUuid)
  // The lines are loaded after the constructor has returned.
  await expect.poll(() => c.cargada).toBe(true)
  c.fijarSumaUno(true)
})

/**
 * A label with the PLU 43 of the cheese in it; its last digits before the check digit, 01250, are
 * expected to count as 1.25.
 */
const delQueso = `200004301250${digitoControl('200004301250')}`

it('counts by whatever code stands on the goods', async () => {
  // Six ways to name the oil or the shirt, then the cheese. The oil gets one for each of its four
  // plain codes, with a zero too few or too many or without the hyphen, and three from "3*ACE-1":
  // 7 in all.
  for (const codigo of [
    '12345678905',
    '0012345678905',
    'ace1',
    'Aceite|ACE-1',
    '3*ACE-1',
    '7503000000017',
    delQueso,
  ])
    await c.escanear(codigo)
  expect(contados()).toEqual({ Aceite: 7, Playera: 1, Queso: 1.25 })
})

it('counts nothing more while it is being closed: the stock would never follow', async () => {
  await c.escanear('ACE-1')
  const cierre = c.cerrar()
  await responder([MODAL_COMPLETO, true])
  await when(() => c.cerrando)
  // Not awaited here: it has to run into the closing, and ends only after its notice was answered
  // below.
  const tarde = c.escanear('PLA')
  await cierre
  expect(c.abierto).toBe(false)
  await responder(['aviso'])
  await tarde
  expect(contados()).toEqual({ Aceite: 1 })
})

it('loses no scan of those that wait together for the catalogue', async () => {
  // Started together, so each must add to what the one before left. If they all began from the
  // same number, the result would be 1.
  await Promise.all(['ACE-1', 'ACE-1', 'ACE-1'].map(codigo => c.escanear(codigo)))
  expect(contados()).toEqual({ Aceite: 3 })
  // Read back from storage, since the lines in memory could be right while the stored ones lag
  // behind.
  const guardadas = await buscar('ListaConteos').leerLineas(c.conteo)
  expect(guardadas.find(({ sku }) => sku === 'ACE-1')).toMatchObject({ stockContado: 3 })
})

it('counts what is scanned before its lines are there', async () => {
  const conteos = buscar('ListaConteos')
  // Read before the method is replaced, so that the delayed answer has real lines to give.
  const lineas = await conteos.leerLineas(c.conteo)
  vi.spyOn(conteos, 'leerLineas').mockReturnValueOnce(
    new Promise(leidas => setTimeout(() => leidas(lineas), 50)),
  )
  c.alCerrar()
  c = new ControladorConteo(c.uuid)
  await c.escanear('ACE-1')
  // No unknown codes either: a scan that comes too early must wait, not be taken for goods outside
  // the count.
  expect([contados(), c.conteo.desconocidos]).toEqual([{ Aceite: 1 }, []])
})

it('keeps in view what isn’t in the count, until somebody sees to it', async () => {
  // The freight is a service and has no line, yet the catalogue knows its name. The other code is
  // known nowhere, so its name stays empty, and its two scans make one entry.
  await Promise.all(['7509999999999', 'FLE', '7509999999999'].map(codigo => c.escanear(codigo)))
  expect(c.conteo.desconocidos).toEqual([
    { codigo: 'FLE', nombre: 'Flete', veces: 1 },
    { codigo: '7509999999999', nombre: '', veces: 2 },
  ])
  await c.quitarDesconocido('FLE')
  expect(c.conteo.desconocidos).toHaveLength(1)
  expect(contados()).toEqual({})
})

it('goes along the shelves, and remembers what a scan means', () => {
  // Aisle 2 comes before aisle 10, which a plain text comparison would turn round; the shirt has
  // no place and goes last.
  expect(c.todas.map(({ nombreArticulo }) => nombreArticulo)).toEqual(['Queso', 'Aceite', 'Playera'])
  c.lista.ordenar('nombre')
  expect(c.todas.map(({ nombreArticulo }) => nombreArticulo)).toEqual(['Aceite', 'Playera', 'Queso'])
  // A second controller for the same count already has the setting, so it outlives the one that
  // set it.
  expect(new ControladorConteo(c.uuid).sumaUno).toBe(true)
})

it('compares a scan with the stock of now, and what is copied from the sheet with that of then', async () => {
  const aceite = tienda.articulo('Aceite')
  await buscar('ListaConteos').anotarHoja(c.conteo)
  // The stock falls from 10 to 7 after the count began. The scan of 7 is therefore compared with
  // 7, and the 10 from the sheet with the 10 of the beginning; neither leaves a difference.
  await registrarAjusteStock([{ articulo: aceite, delta: -3 }], 'MERMA')
  const linea = () => c.todas.find(({ idUuid }) => idUuid === aceite.idUuid)!
  await c.escanear('7*ACE-1')
  expect(linea()).toMatchObject({ stockContado: 7, stockSistema: 7 })
  // Not awaited, because it waits for the dialogs that the next line answers.
  void c.preguntar(linea())
  await responder(['dialogo', true], ['dialogo', '10'])
  await expect.poll(() => linea()).toMatchObject({ stockContado: 10, stockSistema: 10 })
})

it('compares what lies in another branch with the stock there', async () => {
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  await sucursales.carga
  const { idUuid: norte } = await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
  await buscar('PreferenciasApp').cambiar({ sucursalOperativa: norte })
  // The catalogue now shows the stock of the other branch, 0. Comparing with that would give a
  // difference of 10.
  await expect.poll(() => tienda.articulo('Aceite').stock).toBe(0)
  // The first scan away from the branch of the count asks for a confirmation; the second one goes
  // through without, and 9 and 1 make 10.
  const escaneado = c.escanear('9*ACE-1')
  await responder([MODAL_COMPLETO, true])
  await escaneado
  await c.escanear('ACE-1')
  const linea = () => c.todas.find(({ nombreArticulo }) => nombreArticulo === 'Aceite')
  expect(linea()).toMatchObject({ stockContado: 10, stockSistema: 10 })
  expect([c.distintas, c.conteo.conDiferencia]).toEqual([0, 0])
})

it('begins with one shelf, and leaves the others as they are', async () => {
  // "P10" is expected to find "Pasillo 10", and to leave out the cheese of aisle 2 and the shirt
  // without a place.
  const conteo = await buscar('ListaConteos').crear('', '', 'P10')
  expect(conteo.usuario).toBe('Dueño')
  const lineas = await buscar('ListaConteos').leerLineas(conteo)
  expect(lineas.map(({ nombreArticulo }) => nombreArticulo)).toEqual(['Aceite'])
})
