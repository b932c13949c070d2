/*
 * Runs the price sheet against a test database and the real product service, without drawing the
 * screen. The tests type into a PreciosDia, save through its form and then read the catalogue
 * again. Two things that the screen does are done by hand here: calling alGuardar after a save,
 * and alLlegar once the cursor has arrived. Where saving opens a dialog, the answer is given
 * alongside the save, since neither ends without the other.
 */
import { beforeEach, expect, it } from 'vitest'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { preciosDesfasados } from '#business/price/preciosDesfasados'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { responder } from '#features/pos/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { cambiosDePrecio } from '../cambiosDePrecio'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { PreciosDia } from './PreciosDia'

// The base has to be open before anything registers, and the list loaded before products are
// created. Sale prices are stored without 16 % VAT, even for Aguacate with its rate of 0, so 50 /
// 1.16 is shown as 50. Entrega is a service and must never turn up in the sheet.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await obtenerServicioArticulos().crearArticulosLocales([
    {
      nombre: 'Aguacate',
      precioCompra: 40,
      precioVenta: 50 / 1.16,
      tasaIva: '0',
      margenObjetivo: 20,
      plu: 7,
    },
    { nombre: 'Jabón', precioCompra: 10, precioVenta: 20 / 1.16, margenObjetivo: 50, usaBascula: true },
    { nombre: 'Entrega', esServicio: true },
  ])
})

/**
 * Looks the product up anew at each call, because one fetched before a save may still hold the old
 * prices.
 */
const llamado = (nombre: string) => buscar('ListaArticulos').todos.find(uno => uno.nombre === nombre)!

it('a sheet of prices is typed down its column and saved at once, with what it was before', async () => {
  const hoja = new PreciosDia()
  const [aguacate, jabon] = [llamado('Aguacate'), llamado('Jabón')]
  expect(hoja.lista.visibles).toEqual([aguacate, jabon])
  // Jabón has VAT on its cost: 10 × 1.16.
  expect(hoja.texto(jabon, 'costo')).toBe('11.60')
  // 10 of the 50 are left over, which is 20 %, and 40 / 0.80 gives the 50 that it already costs.
  expect(hoja.cuentaDe(aguacate)).toMatchObject({ estado: 'ok', margen: 20, sugerido: 50, perdida: 0 })

  // The comma groups thousands here: 1250 against a price of 50 loses 1200, and 1250 / 0.80 is
  // 1562.5.
  hoja.escribir(aguacate, 'costo', '1,250')
  expect(hoja.cuentaDe(aguacate)).toMatchObject({ estado: 'bajoCosto', perdida: 1200, sugerido: 1562.5 })
  hoja.escribir(aguacate, 'costo', '48')
  hoja.bajar(aguacate, 'costo')
  expect(hoja.destino).toEqual({ uuid: jabon.idUuid, columna: 'costo' })
  // Emptied, or typed as it was, it is no change.
  for (const texto of ['', '.', '11.6']) {
    // The count stays at 1, for Aguacate alone: asentar takes Jabón out again, as it compares
    // numbers and 11.6 equals the 11.60 shown.
    hoja.escribir(jabon, 'costo', texto)
    hoja.asentar(jabon, 'costo')
    expect(hoja.cuantos).toBe(1)
  }
  // 48 / 0.80 is 60. For Jabón 11.60 / 0.50 is 23.20, which is suggested as 23.50.
  expect(hoja.sugerir()).toBe(2)
  expect([hoja.texto(aguacate, 'precio'), hoja.texto(jabon, 'precio')]).toEqual(['60.00', '23.50'])

  expect(await hoja.f.guardar()).toBe(2)
  hoja.alGuardar()
  // With the new prices stored, the suggestions equal what is there, so a second round changes
  // nothing.
  expect([hoja.f.tocado, hoja.sugerir()]).toEqual([false, 0])
  expect(hoja.texto(llamado('Aguacate'), 'costo')).toBe('48.00')
  // Exactly two entries, with VAT: the 1,250 typed in between was never saved and leaves no trace.
  expect(await cambiosDePrecio({ articulo: aguacate.idUuid })).toMatchObject([
    { tipo: 'Precio venta', antes: 50, ahora: 60 },
    { tipo: 'Costo', antes: 40, ahora: 48 },
  ])
})

it('a code leads to the price of its product, whatever was searched for before', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([{ nombre: 'Sal', codigoBarras: '7501055300075' }])
  const hoja = new PreciosDia()
  const sal = llamado('Sal')
  hoja.lista.buscar('7501055300075')
  expect(hoja.lista.visibles).toEqual([sal])
  // This search hides Sal, so the scan has to clear it before the row can be reached.
  hoja.lista.buscar('jabón')
  await hoja.escanear('7501055300075')
  expect([hoja.destino, hoja.lista.busqueda]).toEqual([{ uuid: sal.idUuid, columna: 'precio' }, ''])
  // Does what the focused cell would do. Without it the old destination would remain and the
  // undefined expected below would fail.
  hoja.alLlegar()
  // One that a filter keeps out of sight, and one that nobody knows, are searched for: the list says so.
  hoja.lista.empezarCon('bascula')
  for (const codigo of ['7501055300075', '7501000000004']) {
    await hoja.escanear(codigo)
    expect([hoja.destino, hoja.lista.busqueda]).toEqual([undefined, codigo])
  }
})

// Acelga comes before Aguacate by name and its 17 contains a 7, so only the exact PLU can put
// Aguacate first.
it('a PLU finds its product before those that only have such a figure somewhere', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([{ nombre: 'Acelga', plu: 17 }])
  const { lista } = new PreciosDia()
  for (const texto of ['7', 'plu 7']) {
    lista.buscar(texto)
    expect(lista.visibles[0]).toBe(llamado('Aguacate'))
  }
})

it('suggests prices by one margin for all that have none of their own', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([{ nombre: 'Sal', precioCompra: 7, tasaIva: '0' }])
  const hoja = new PreciosDia()
  hoja.sugerir()
  // Without a margin Sal gets no suggestion and keeps its 0.00; it is the only one counted.
  expect([hoja.sinMargen, hoja.texto(llamado('Sal'), 'precio')]).toEqual([1, '0.00'])
  // 7 / 0.70 is 10 for Sal. Jabón keeps its own 50 %, as the margin given here is only for those
  // without.
  hoja.sugerir(30)
  expect([hoja.texto(llamado('Sal'), 'precio'), hoja.texto(llamado('Jabón'), 'precio')]).toEqual([
    '10.00',
    '23.50',
  ])
})

it('whoever saves last is told what another till has changed in the meantime', async () => {
  const hoja = new PreciosDia()
  const [aguacate, jabon] = [llamado('Aguacate'), llamado('Jabón')]
  hoja.escribir(aguacate, 'precio', '55')
  hoja.escribir(jabon, 'precio', '25')
  const deOtra = (articulo: typeof jabon, cambios: object) =>
    obtenerServicioArticulos().actualizarArticuloSinConexion(articulo, cambios)
  // A cost that this sheet hasn't typed over: no conflict, and it must survive the save.
  await deOtra(jabon, { precioCompra: 12 })
  // This one does conflict: 55 was typed while the price stood at 50, and now it is 60.
  await deOtra(aguacate, { precioVenta: precioSinIva(60) })
  const guardar = async (respuesta: boolean) => {
    const [guardados] = await Promise.all([
      hoja.f.guardar(),
      responder(['app-modal-pantalla-completa', respuesta]),
    ])
    return [guardados, ...['Aguacate', 'Jabón'].map(uno => precioConIva(llamado(uno).precioVenta))]
  }
  // Refusing writes nothing at all, not even the price of Jabón that nobody disputes.
  expect(await guardar(false)).toEqual([undefined, 60, 20])
  expect(await guardar(true)).toEqual([2, 55, 25])
  // Only typed columns are sent, so the cost from the other till stays.
  expect(llamado('Jabón').precioCompra).toBe(12)
})

it('a cost that nobody agrees to stays typed, and keeps no price from being saved', async () => {
  const hoja = new PreciosDia()
  const jabon = llamado('Jabón')
  hoja.escribir(jabon, 'costo', '12,5')
  hoja.escribir(jabon, 'precio', '30')
  const permisos = ['acc.articulos.mutar', 'acc.inventario.cambio_costo']
  buscar('RolActual').fijarPerfil(perfilDeJson({ rol: 'ENCARGADO', permisos }))
  const guardar = async (soloPrecios: boolean) => {
    // Answered in the order in which they open: the authorization for the cost is refused, then
    // comes whether to save the prices alone.
    const respuestas = responder(['autorizacion', false], ['app-modal-pantalla-completa', soloPrecios])
    const [guardados] = await Promise.all([hoja.f.guardar(), respuestas])
    return guardados
  }
  expect([await guardar(false), llamado('Jabón')]).toEqual([undefined, jabon])
  expect(await guardar(true)).toBe(1)
  hoja.alGuardar()
  const ahora = llamado('Jabón')
  // The price is stored while the cost remains at 10; the refused 12,5 is still on the sheet and
  // keeps it touched.
  expect(ahora).toMatchObject({ precioCompra: 10, precioVenta: precioSinIva(30) })
  expect([hoja.texto(ahora, 'costo'), hoja.texto(ahora, 'precio'), hoja.f.tocado]).toEqual([
    '12,5',
    '30.00',
    true,
  ])
  // deshacer works on the cell where the cursor is, so that has to be set first. The cost was the
  // last figure typed, and with it gone the sheet is clean.
  hoja.entrar(ahora, 'costo')
  hoja.deshacer()
  expect(hoja.f.tocado).toBe(false)
})

// One more than the 500 that are written in one go, which sends the save through the portions.
it('a whole catalogue gets its new prices, more than are written at once', async () => {
  const datos = Array.from({ length: 501 }, (_, i) => ({
    nombre: `Clavo ${i}`,
    precioCompra: 7,
    precioVenta: 8,
  }))
  await obtenerServicioArticulos().crearArticulosLocales(datos)
  const hoja = new PreciosDia()
  const cuantos = hoja.sugerir(30)
  expect(cuantos).toBeGreaterThan(500)
  expect(await hoja.f.guardar()).toBe(cuantos)
  hoja.alGuardar()
  expect(hoja.f.tocado).toBe(false)
  expect(hoja.lista.visibles.filter(({ nombre }) => nombre.startsWith('Clavo'))).toHaveLength(501)
  // 7 × 1.16 is 8.12, and 8.12 / 0.70 is 11.60, suggested as 12.00.
  expect(hoja.texto(hoja.lista.visibles.find(({ nombre }) => nombre === 'Clavo 500')!, 'precio')).toBe(
    '12.00',
  )
})

it('says which prices for many, or for a whole package, don’t go with the new one', async () => {
  await obtenerServicioArticulos().crearArticulosLocales([
    { nombre: 'Hass', precioVenta: precioSinIva(25), tasaIva: '0', kilosPorEmpaque: 10, precioEmpaque: 230 },
    {
      nombre: 'Taza',
      precioVenta: precioSinIva(100),
      precioMayoreo: precioSinIva(90),
      cantidadMinMayoreo: 10,
    },
  ])
  const hoja = new PreciosDia()
  // Saves one figure and clears the sheet, so the next call starts without leftovers, then checks
  // the product as it is stored now.
  const guardar = async (nombre: string, columna: 'costo' | 'precio', texto: string) => {
    hoja.escribir(llamado(nombre), columna, texto)
    await hoja.f.guardar()
    hoja.alGuardar()
    return preciosDesfasados(llamado(nombre), { conCosto: true })
  }
  // Ten kilos at 23 cost just the 230 of the package, and breaking even is no complaint. Likewise
  // a single Taza may cost the same 90 as in quantity.
  expect(await guardar('Hass', 'costo', '23')).toEqual([])
  expect(await guardar('Taza', 'precio', '90')).toEqual([])
  // Nothing is asked.
  await hoja.corregirOtros()
  expect(await guardar('Hass', 'costo', '30')).toEqual([
    'el empaque de 10 kg está en $230.00, y cuesta $300.00',
  ])
  // 10 × 30 is 300, against 230 for the package.
  expect(hoja.cuentaDe(llamado('Hass')).perdidaEmpaque).toBe(70)
  // Declining leaves the prices as they are and opens no product form.
  await Promise.all([hoja.corregirOtros(), responder(['app-modal-pantalla-completa', false])])
  expect(await guardar('Taza', 'precio', '80')).toEqual(['el mayoreo está en $90.00, y uno solo en $80.00'])
})
