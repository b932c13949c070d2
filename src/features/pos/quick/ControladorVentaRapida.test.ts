/*
 * Drives the quick sale page's controller against a real till and checks the ticket that results.
 * Scale readings are set by hand through a helper, which also tells the controller about them and
 * waits until the ticket has settled. Whatever opens a dialog runs side by side with the helper
 * that answers it. Prices are divided by 1.16 so that totals with tax come out round, and the
 * expected amounts can be worked out in the head.
 */
import { runInAction } from 'mobx'
import { expect, it, vi } from 'vitest'
import { abrirCaja, alContado, responder, ultimoAviso } from '../pruebas'
import { ControladorVentaRapida } from './ControladorVentaRapida'

/**
 * 50 a kilo with tax. A box of 2.5 kilos costs 100, where the same kilos sold loose would cost
 * 125.
 */
const jitomate = {
  nombre: 'Jitomate',
  precioVenta: 50 / 1.16,
  usaBascula: true,
  permiteDecimales: true,
  kilosPorEmpaque: 2.5,
  precioEmpaque: 100,
}
const refresco = { nombre: 'Refresco', precioVenta: 20 / 1.16 }
const cebolla = { nombre: 'Cebolla', precioVenta: 30 / 1.16, usaBascula: true, permiteDecimales: true }
/**
 * 30 a kilo with tax, but 25 from 5 kilos on: the article for amounts that cross a price step.
 */
const frijol = {
  nombre: 'Frijol',
  precioVenta: 30 / 1.16,
  precioMayoreo: 25 / 1.16,
  cantidadMinMayoreo: 5,
  permiteDecimales: true,
}
/**
 * A box comes to 23 a kilo, below the 30 it was bought for, while loose it sells for 38.
 */
const aguacate = {
  nombre: 'Aguacate',
  precioVenta: 38 / 1.16,
  precioCompra: 30,
  permiteDecimales: true,
  kilosPorEmpaque: 10,
  precioEmpaque: 230,
}
/**
 * Sold in fractions but not weighed, so a touch brings 1 at once. Its box has no price of its own:
 * 5 kilos cost 5 × 80 = 400.
 */
const queso = {
  nombre: 'Queso',
  precioVenta: 80 / 1.16,
  permiteDecimales: true,
  kilosPorEmpaque: 5,
  plu: 4011,
}

type Rapida = Awaited<ReturnType<typeof abrirRapida>>

async function abrirRapida() {
  const tienda = await abrirCaja({
    rol: 'VENDEDOR',
    articulos: [jitomate, refresco, cebolla, queso, frijol, aguacate],
  })
  const rapida = new ControladorVentaRapida(tienda.caja)
  const poner = async (pesoKg: number, estable = true) => {
    runInAction(() => {
      const { bascula } = rapida
      // An emptied scale gives the load back, so that the next weight counts as a new one. Without
      // poner(0) between two loads, the second would be taken for more in the same bag.
      if (pesoKg < 0.02) bascula.devolverCarga()
      bascula.lectura = { pesoKg, estable, sobrecarga: false }
    })
    rapida.alPesar()
    await tienda.caja.lista()
    // alPesar doesn't hand back the promise of what it sells, so the ticket is given a moment
    // before its quantities are read.
    await new Promise(seguir => setTimeout(seguir, 5))
    return tienda.caja.actual.lineas.map(({ cantidad }) => cantidad)
  }
  return { ...tienda, rapida, poner }
}

// The first one: who waits for midnight already waits for the real one.
it('begins anew at midnight, also where nobody closes the page', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [{ nombre: 'Aceite' }, refresco] })
  const medianoche = new Date().setHours(24, 0, 0, 0)
  const vender = async (nombre: string, cuantos: number, cuando: number) => {
    // Only Date is faked. Timers keep running for real, and the waiting for dialogs depends on
    // them.
    vi.useFakeTimers({ now: cuando, toFake: ['Date'] })
    await caja.agregarArticulo(articulo(nombre), cuantos)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  }
  await vender('Refresco', 5, medianoche - 3 * 86_400_000)
  // By the faked clock midnight is 300 ms away, so a real timer set for it goes off almost at
  // once.
  await vender('Aceite', 1, medianoche - 300)
  const rapida = new ControladorVentaRapida(caja)
  // Longer than the default, since counting the sales may take up to 1500 ms before the controller
  // goes on without them.
  const primero = (nombre: string) =>
    vi.waitFor(() => expect(rapida.articulos[0]?.nombre).toBe(nombre), { timeout: 3000 })
  await primero('Aceite')
  vi.setSystemTime(medianoche + 1000)
  // Nothing has been sold on the new day, so the last month decides: 5 Refresco against 1 Aceite.
  await primero('Refresco')
  rapida.alCerrar()
  vi.useRealTimers()
})

it('shows what was sold today, then what is weighed, then the others by name, whenever they were added', async () => {
  // Added from 30 down to 1, so the order in which they were added can't pass for the order by
  // name.
  const otros = Array.from({ length: 30 }, (_, n) => ({ nombre: `Dulce ${30 - n}`, precioVenta: 1 }))
  const { caja, articulo } = await abrirCaja({ articulos: [...otros, cebolla, refresco] })
  await caja.agregarArticulo(articulo('Refresco'), 1)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  const rapida = new ControladorVentaRapida(caja)
  // There is room for 24 tiles, and Refresco and Cebolla take two. Dulce 2 comes before Dulce 10:
  // the numbers in names count as numbers.
  const dulces = Array.from({ length: 22 }, (_, n) => `Dulce ${n + 1}`)
  await vi.waitFor(() =>
    expect(rapida.articulos.map(({ nombre }) => nombre)).toEqual(['Refresco', 'Cebolla', ...dulces]),
  )
})

it('begins a day with what has sold lately, and puts before it what sells today', async () => {
  const { caja, articulo } = await abrirCaja({ articulos: [cebolla, { nombre: 'Aceite' }, refresco, queso] })
  const vender = async (nombre: string, cuantos: number) => {
    await caja.agregarArticulo(articulo(nombre), cuantos)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  }
  const nombres = async (primero: string) => {
    // A new controller each time, because sales are counted when it is created and when the day
    // changes, not after each sale.
    const rapida = new ControladorVentaRapida(caja)
    await vi.waitFor(() => expect(rapida.articulos[0]?.nombre).toBe(primero))
    return rapida.articulos.map(({ nombre }) => nombre)
  }
  vi.useFakeTimers({ now: Date.now() - 3 * 86_400_000, toFake: ['Date'] })
  await vender('Queso', 1)
  await vender('Refresco', 5)
  vi.useRealTimers()
  // Five sold come before one; of the two that haven't sold, Cebolla goes first because it is
  // weighed.
  expect(await nombres('Refresco')).toEqual(['Refresco', 'Queso', 'Cebolla', 'Aceite'])
  await vender('Aceite', 1)
  expect(await nombres('Aceite')).toEqual(['Aceite', 'Refresco', 'Queso', 'Cebolla'])
})

it('asks before a whole box goes for less than it costs by now', async () => {
  const { rapida, caja, articulo, ventas } = await abrirRapida()
  rapida.elegido = articulo('Aguacate')
  await rapida.venderEmpaque()
  // The refusal ends the sale, so none is recorded.
  await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
  expect(ventas.todos).toEqual([])
})

it('takes a bag from the scale once, with what is added to it, and no article that isn’t weighed', async () => {
  const { rapida, articulo, poner } = await abrirRapida()
  expect(await poner(1)).toEqual([])
  await poner(0)
  await rapida.tocar(articulo('Refresco'))
  // The kilo on the scale changes nothing, as the article chosen last is not a weighed one.
  expect(await poner(1)).toEqual([1])
  await poner(0)
  await rapida.tocar(articulo('Jitomate'))
  // The touch waits for a load, but an unsteady reading doesn't sell it yet.
  expect(await poner(1.25, false)).toEqual([1])
  expect(await poner(1.25)).toEqual([1, 1.25])
  // 10 grams more is below KILOS_MAS, and the weight already sold stays at 1.25. The next reading
  // is measured from there: 1.5 adds 0.25.
  expect(await poner(1.26)).toEqual([1, 1.25])
  expect(await poner(1.5)).toEqual([1, 1.5])
  // Taking something out of the bag gives a negative difference, and the ticket keeps what was
  // sold.
  expect(await poner(0.7)).toEqual([1, 1.5])
})

it('one touch sells one load: whatever comes next is named, and waits', async () => {
  const { rapida, caja, articulo, poner } = await abrirRapida()
  const cantidades = () =>
    caja.actual.lineas.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])
  await poner(0)
  await rapida.tocar(articulo('Jitomate'))
  expect(await poner(1)).toEqual([1])
  // Onions: nobody has said so yet.
  await poner(0)
  expect(await poner(0.8)).toEqual([1])
  // Named after the article touched last, at its price: 0.8 × 50 = 40.
  expect(rapida.otraVez).toMatchObject({ kilos: 0.8, importe: 40 })
  await rapida.tocar(articulo('Cebolla'))
  const vendido = [
    ['JITOMATE', 1],
    ['CEBOLLA', 0.8],
  ]
  expect(cantidades()).toEqual(vendido)
  // They still lie there: neither a second touch nor another tile sells them again, now or with the next load.
  await rapida.tocar(articulo('Cebolla'))
  await rapida.tocar(articulo('Jitomate'))
  await poner(0)
  // Neither of the two touches left the page waiting for a load, so this one is only offered, as
  // Jitomate.
  expect(await poner(0.5)).toEqual([1, 0.8])
  expect(rapida.repetir()).toBe(true)
  // repetir answers before the sale is through, hence the wait. The load is taken at once, so
  // asking again finds nothing.
  await vi.waitFor(() => expect(cantidades()[0]).toEqual(['JITOMATE', 1.5]))
  expect(rapida.repetir()).toBe(false)
})

it('a touch ends what was being looked for: its results would lie over the ticket', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  caja.buscador.escribir('refr')
  await rapida.tocar(articulo('Refresco'))
  expect([caja.buscador.texto, caja.actual.lineas.length]).toEqual(['', 1])
})

it('an amount and a whole package take the place of the piece that the touch brought', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  const importe = (pesos: number) => Promise.all([rapida.venderPorImporte(), responder(['dialogo', pesos])])
  await rapida.tocar(articulo('Queso'))
  // Rounded to the nearest fifty cents, 37.3 becomes 37.5. It replaces the piece for 80 instead of
  // being added to it.
  await importe(37.3)
  expect(caja.actual.totales.total).toBe(37.5)
  await rapida.tocar(articulo('Queso'))
  expect(caja.actual.totales.total).toBe(117.5)
  await rapida.venderEmpaque()
  // The second touch's 80 goes and the box's 400 comes: 37.5 + 400.
  expect(caja.actual.totales.total).toBe(437.5)
  // What somebody has changed since the touch is his.
  await rapida.tocar(articulo('Refresco'))
  await rapida.tocar(articulo('Queso'))
  const [linea] = caja.actual.lineas
  caja.lineas.cambiarCantidad(linea!, 2)
  await importe(20)
  // The line set to 2 no longer holds what the touch left there, so it stays: 160, plus 20 of
  // Refresco and 20 by amount.
  expect(caja.actual.totales.total).toBe(200)
})

it('an amount takes that place also where another customer’s ticket had come on screen', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  await caja.agregarArticulo(articulo('Refresco'))
  caja.nuevaPestana()
  await caja.agregarArticulo(articulo('Refresco'))
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  await rapida.tocar(articulo('Queso'))
  await Promise.all([rapida.venderPorImporte(), responder(['dialogo', 40])])
  // The waiting customer keeps his 20. Had the piece stayed beside the amount, the second ticket
  // would say 120.
  expect(caja.pestanas.map(({ totales }) => totales.total)).toEqual([20, 40])
})

it.each([
  ['touched', ({ rapida, articulo }: Rapida) => rapida.tocar(articulo('Jitomate'))],
  ['found', ({ caja }: Rapida) => caja.buscador.escanear('Jitomate')],
])('kilos that were typed for what was %s stay sold beside an amount of it', async (_, pedir) => {
  const tienda = await abrirRapida()
  const { rapida, caja } = tienda
  // The scale has given no reading, so the kilos are asked for in a dialog.
  await Promise.all([pedir(tienda), responder(['pesar', { kilos: 1.2, escrito: true }])])
  await Promise.all([rapida.venderPorImporte(), responder(['dialogo', 20])])
  // 1.2 kilos at 50 are 60, and the amount adds 20. Kilos that somebody answered for are not noted
  // as a touch, so nothing replaces them.
  expect(caja.actual.totales.total).toBe(80)
})

it('sells by amount what was typed by its PLU, and not what was touched before', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  await rapida.tocar(articulo('Frijol'))
  // The search hands what it finds to the controller's vender, which makes Queso the chosen
  // article and its piece the one to replace.
  await caja.buscador.escanear('4011')
  await Promise.all([rapida.venderPorImporte(), responder(['dialogo', 40])])
  expect(caja.actual.lineas.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])).toEqual([
    ['FRIJOL', 1],
    ['QUESO', 0.5],
  ])
})

it('a load that was sold in the dialog is no more of the one that a touch sold before', async () => {
  const { rapida, caja, articulo, poner } = await abrirRapida()
  await poner(0.5)
  await rapida.tocar(articulo('Jitomate'))
  await poner(0)
  const hallado = caja.buscador.escanear('Jitomate')
  // Stands in for the dialog, which is answered here without weighing anything: the load counts as
  // taken.
  rapida.bascula.tomarCarga()
  await Promise.all([hallado, responder(['pesar', { kilos: 1.2, escrito: false }])])
  // 0.5 + 1.2. If the earlier 0.5 were still remembered as the load on the scale, another 0.7
  // would be added.
  expect(await poner(1.2)).toEqual([1.7])
})

it.each([
  [140, 4.666667],
  [200, 8],
  [150, 6],
])('%d pesos of what costs less from 5 kilos on are %d kilos, and cost just that', async (pesos, kilos) => {
  const { rapida, caja, articulo } = await abrirRapida()
  await rapida.tocar(articulo('Frijol'))
  await Promise.all([rapida.venderPorImporte(), responder(['dialogo', pesos])])
  // 140 / 30 stays under 5 kilos. 200 / 30 is over 6, so the price falls to 25 and gives 8; 150 /
  // 30 is exactly 5, which already counts, and gives 6.
  expect([caja.actual.lineas[0]?.cantidad, caja.actual.totales.total]).toEqual([kilos, pesos])
})

it('what is weighed is sold by its amount, also where its unit is still the piece', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ ...cebolla, permiteDecimales: false }, refresco],
  })
  const rapida = new ControladorVentaRapida(caja)
  rapida.elegido = articulo('Refresco')
  await rapida.venderPorImporte()
  // Refused before any dialog opens, so there is nothing to answer.
  expect(ultimoAviso()).toBe('Importe: Refresco se vende por pieza')
  rapida.elegido = articulo('Cebolla')
  await Promise.all([rapida.venderPorImporte(), responder(['dialogo', 15])])
  expect(caja.actual.lineas.map(({ cantidad }) => cantidad)).toEqual([0.5])
})

it('a hundred pesos and a hundred more are two hundred, though together they cost less by the kilo', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  for (const pesos of [100, 100, 50]) {
    await rapida.tocar(articulo('Frijol'))
    await Promise.all([rapida.venderPorImporte(), responder(['dialogo', pesos])])
  }
  // The first 100 buys 3.333333 kilos at 30. With the second the price is 25 for all of it, and
  // the ticket is filled up to 8 kilos, worth 200; the last 50 adds 2 more.
  expect([caja.actual.lineas[0]?.cantidad, caja.actual.totales.total]).toEqual([10, 250])
})

it('a whole box costs what the shop has set, beside what is sold loose, and nobody has to agree', async () => {
  const { rapida, caja, articulo } = await abrirRapida()
  await rapida.venderEmpaque()
  expect(ultimoAviso()).toBe('Caja: Elige un artículo')
  rapida.elegido = articulo('Jitomate')
  await rapida.venderEmpaque()
  await caja.agregarArticulo(articulo('Jitomate'), 1)
  // This box joins the line of the first. The loose kilo stays, because it was added directly and
  // not by a touch.
  await rapida.venderEmpaque()
  expect(caja.actual.lineas.map(({ nombreArticulo, cantidad }) => [nombreArticulo, cantidad])).toEqual([
    ['JITOMATE · EMPAQUE DE 2.5 KG', 5],
    ['JITOMATE', 1],
  ])
  expect(caja.actual.totales.total).toBe(250)
  // Only the payment is answered: a request for authorisation would leave the sale waiting, and
  // the test would fail.
  const [venta] = await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  expect(venta?.total).toBe(250)
  // 100 at the start, less two boxes of 2.5 and the loose kilo.
  expect(articulo('Jitomate').stock).toBe(94)
})
