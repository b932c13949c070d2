/*
 * Follows goods that come back through an exchange into the reports. A returned piece has to
 * vanish from quantities, profit, best sellers and campaign sums, while what the ticket was sold
 * for stays in the history and the statement. The three cases are a return against a ticket, one
 * without any ticket, and an even exchange of one article for another. Each opens its own till,
 * saves through EditorCambio and then reads the reports for the day.
 */
import { expect, it } from 'vitest'
import { guardarCampana } from '#business/price/pruebas'
import { sumarDias } from '#data/database/tiempo'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { responderPreguntaLocal } from '#features/assistant/money/responderPreguntaLocal'
import { EditorCambio } from '#features/modules/exchanges/EditorCambio'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { gananciaPorArticulo } from '#features/sales/puertas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { fechaIso } from '#ui/text/formato'
import { resumirCampanas } from './campaigns/descuentosCampana'
import { leerEstadoResultados } from './income/estadoResultados'
import { leerResumenNegocio } from './menu/resumenNegocio'
import { articulosMasVendidos } from './top-sellers/articulosMasVendidos'
import { ParametrosReporte } from './warehouse/ParametrosReporte'
import { tiposOfrecidos } from './warehouse/tiposReporte'

it('what came back earned nothing, is no best seller and need not be bought again', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { cambios: true, promociones: true },
    articulos: [
      { nombre: 'Taladro', precioVenta: 1000, precioCompra: 400, stock: 20, nombreDepartamento: 'Equipo' },
      { nombre: 'Broca', precioVenta: 50, precioCompra: 20, stock: 20 },
      { nombre: 'Pinza', precioVenta: 50, precioCompra: 0, stock: 20 },
    ],
  })
  registrar('ServicioCaja', new ServicioCaja())
  await guardarCampana('buen fin', { valor: 25 })
  // Three fates for one ticket: the drill comes back whole, the plier, which has no cost, does
  // too, and one of the two bits is exchanged for another.
  for (const [nombre, cuantos] of [
    ['Taladro', 10],
    ['Pinza', 1],
    ['Broca', 2],
  ] as const)
    await caja.agregarArticulo(articulo(nombre), cuantos)
  // Not awaited yet: charging waits for the answers given in the next line, so awaiting it here
  // would never end.
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  const { idUuid, total } = (await vendida)!
  // Takes a quantity of one article back against the ticket, and hands out another if one is
  // named. A new editor each time, since an exchange is read from the ticket and saved as a whole.
  const devolver = async (nombre: string, cantidad: number, porOtro?: string) => {
    const editor = new EditorCambio()
    await editor.leerTicket(idUuid)
    // The pieces of the ticket carry their names in capitals.
    editor.devolver(editor.piezas.find(pieza => pieza.nombre === nombre.toUpperCase())!)
    editor.escribir('entra', { cantidad: String(cantidad) })
    if (porOtro) await editor.elegir('sale', articulo(porOtro))
    expect(await editor.f.guardar()).toBeTruthy()
  }
  await devolver('Taladro', 10)
  await devolver('Pinza', 1)
  // One more for the same price.
  await devolver('Broca', 1, 'Broca')

  const hoy = { desde: new Date(), hasta: new Date() }
  // Runs the report of that key for today and keeps of its first section just name, quantity and
  // profit.
  const deUnoPor = async (clave: string, agrupar: 'articulo' | 'departamento' | 'dia') => {
    const { hacer } = tiposOfrecidos().find(uno => uno.clave === clave)!
    const { secciones } = await hacer({ ...new ParametrosReporte(), dias: hoy, agrupar })
    return secciones[0]!.filas.map(({ nombre, cantidad, utilidad }) => [nombre, cantidad, utilidad])
  }
  // Two drill bits of $50 less a quarter, which cost $20 each.
  expect(await deUnoPor('utilidad', 'articulo')).toEqual([['Broca', 2, 35]])
  // The drill was the one article with a department. With it gone, "Equipo" has no row left, not
  // even one with zeros.
  expect(await deUnoPor('utilidad', 'departamento')).toEqual([['Sin departamento', 2, 35]])
  expect(await deUnoPor('utilidad', 'dia')).toMatchObject([[expect.anything(), 2, 35]])
  // Ten drills were sold against two bits, so counting what was sold, without what came back,
  // would put the drill first.
  expect((await articulosMasVendidos(hoy, 1)).map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([
    ['Broca', 2],
  ])
  // Here the article keeps its entry, with zeros, and isn't missing from the map.
  expect((await gananciaPorArticulo(hoy)).get(articulo('Taladro').idUuid)).toEqual({
    vendidas: 0,
    utilidad: 0,
  })
  // A bit costs 58 with VAT and 43.50 after the quarter off. Two are left with the customer: 87
  // sold and 2 × 14.50 = 29 taken off, still as one sale.
  expect(await resumirCampanas()).toMatchObject([{ ventas: 1, vendido: 87, descuento: 29 }])
  const porSucursal = await obtenerLineasVendidas().porSucursal(hoy)
  // Over the branches too, what came back is subtracted: 13 pieces sold, 12 returned and one
  // handed out leave 2.
  expect(porSucursal.reduce((suma, { cantidad }) => suma + cantidad, 0)).toBe(2)
  // The history goes on telling what was sold.
  expect(await leerResumenNegocio(hoy)).toMatchObject({ utilidad: 35, total: { pagado: total } })
  // "vendido" is the whole ticket, as it was charged. The profit is that of the two bits, 2 ×
  // (37.50 − 20) = 35, and with no expenses or waste it is also what is left.
  expect(await leerEstadoResultados(hoy)).toMatchObject({ vendido: total, bruta: 35, neta: 35 })
})

it('where more came back than was sold there is no margin, and no day on which the stock would be gone', async () => {
  const { articulo } = await abrirCaja({
    modulos: { cambios: true },
    articulos: [{ nombre: 'Taladro', precioVenta: 1000, precioCompra: 400, stock: 20 }],
  })
  registrar('ServicioCaja', new ServicioCaja())
  const editor = new EditorCambio()
  // A piece comes in without a ticket and nothing goes out for it, so the day has a return and no
  // sale.
  await editor.elegir('entra', articulo('Taladro'))
  editor.f.cambiar('forma', 'transferencia')
  expect(await editor.f.guardar()).toBeTruthy()
  const hoy = new Date()
  const hacer = (clave: string) =>
    tiposOfrecidos()
      .find(uno => uno.clave === clave)!
      .hacer({ ...new ParametrosReporte(), dias: { desde: hoy, hasta: hoy } })
  // The quantity goes below zero. A margin on sales below zero would say nothing, so the row and
  // the total both leave it undefined.
  expect((await hacer('utilidad')).secciones[0]).toMatchObject({
    filas: [{ cantidad: -1, margen: undefined }],
    totales: { margen: undefined },
  })
  // The days that stock lasts come from dividing by what is sold, so without a positive sale the
  // report answers in words.
  expect((await hacer('rotacion')).resumen).toContainEqual(['Días de inventario', 'Sin ventas'])
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaSucursales', new ListaSucursales())
  // In the answer the quantity stops at 0, although the report above has -1.
  expect(await responderPreguntaLocal('¿Qué se vende menos?')).toContain('• Taladro: 0 ·')
})

it('what a customer took for something else lies still no longer', async () => {
  const nuevo = { precioVenta: 1000, precioCompra: 400, stock: 20 }
  const { articulo } = await abrirCaja({
    modulos: { cambios: true },
    articulos: [
      { nombre: 'Taladro', ...nuevo },
      { nombre: 'Pulidora', ...nuevo },
    ],
  })
  registrar('ServicioCaja', new ServicioCaja())
  // Both articles cost the same, so the exchange is even and no way of paying has to be chosen.
  const editor = new EditorCambio()
  await editor.elegir('entra', articulo('Taladro'))
  await editor.elegir('sale', articulo('Pulidora'))
  expect(await editor.f.guardar()).toBeTruthy()
  const hoy = new Date()
  const ultimas = (dia: Date) => obtenerLineasVendidas().ultimasVentas({ desde: dia, hasta: dia })
  // The drill that came in isn't listed, the grinder that went out is. Sold within the days asked
  // for, it has an empty date. Asked from tomorrow on, it has the day of its last sale, which is
  // today.
  expect([...(await ultimas(hoy))]).toEqual([[articulo('Pulidora').idUuid, '']])
  expect([...(await ultimas(sumarDias(hoy, 1)))]).toEqual([[articulo('Pulidora').idUuid, fechaIso(hoy)]])
})
