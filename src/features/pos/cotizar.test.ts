/*
 * Drives a till that stocks two articles through quoting, holding and VAT, and reads the outcome
 * from the saved notes, the printed PDF, the totals or the list of sales. Each test opens a till
 * of its own with `abrir` and changes the settings it depends on before it acts. Where an action
 * stops at a dialog, the action and the answer run side by side in one `Promise.all`, since
 * awaiting the action alone would never get as far as answering.
 */
import { runInAction } from 'mobx'
import { expect, it, test, vi } from 'vitest'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import { pieDeFabrica } from '#data/settings/ajustes'
import { generarPdfCotizacion } from '#features/documents/pdfCotizacion'
import { leerPdf } from '#features/documents/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import type { ControladorVenta } from './ControladorVenta'
import { dejarEnEspera } from './enEspera'
import { abrirCaja, responder } from './pruebas'

/**
 * The two share `claveUnidad`, so only the name, the price and `unidadMedida` can make a quote
 * treat them differently.
 */
const foco = { nombre: 'Foco', precioVenta: 30, unidadMedida: 'PIEZA', claveUnidad: 'H87' }
const cable = { nombre: 'Cable', precioVenta: 10, unidadMedida: 'METRO', claveUnidad: 'H87' }
/**
 * Expected texts come from the factory settings themselves, so rewording a default doesn't break
 * these tests.
 */
const { advertencia: delCable, validez, anticipo, entrega } = pieDeFabrica

const abrir = () => abrirCaja({ articulos: [foco, cable] })
/**
 * Without names it quotes what is on the ticket already. The `!` makes a quote that was not made
 * fail here instead of passing as empty notes.
 */
async function cotizar({ caja, articulo }: Awaited<ReturnType<typeof abrir>>, ...nombres: string[]) {
  for (const nombre of nombres) await caja.agregarArticulo(articulo(nombre))
  return leerPieCotizacion((await caja.cobro.accionCotizar())!.notas)
}

test.each([
  ['says nothing of cable where none is on it', '', ['Foco'], ''],
  ['tells that cable is measured in the end', '', ['Foco', 'Cable'], delCable],
  ['has what the shop itself wrote, whatever is on it', 'SIN CAMBIOS', ['Foco'], 'SIN CAMBIOS'],
])('a quote %s', async (_caso, suya, nombres, dice) => {
  const tienda = await abrir()
  // An empty `suya` leaves the setting alone, so the first two rows run with the factory warning.
  if (suya) await buscar('PreferenciasApp').cambiar({ pieAdvertencia: suya })
  expect(await cotizar(tienda, ...nombres)).toMatchObject({
    incluirPie: true,
    advertencia: dice,
    lineas: [validez, anticipo, entrega],
  })
})

test.each([
  ['joins the usual footer, and takes the place of none of it', false],
  ['stays when the footer is switched on by hand', true],
])('what a kit says in the invoice line %s', async (_caso, aMano) => {
  const tienda = await abrir()
  const { pie } = tienda.caja.actual
  pie.sumarFactura('Incluye instalación')
  // Both rows expect the same result: switching the footer on by hand must not drop the kit's
  // line.
  if (aMano) pie.cambiarIncluir(true)
  expect(await cotizar(tienda, 'Foco')).toMatchObject({
    incluirPie: true,
    factura: 'INCLUYE INSTALACIÓN',
    lineas: [validez, anticipo, entrega],
  })
})

test.each([
  ['AFINACIÓN TSURU', 'AFINACIÓN'],
  ['AFINACIÓN', 'AFINACIÓN TSURU'],
])('a kit that goes takes its own name along and no other: %s', async (primero, segundo) => {
  const { pie } = (await abrir()).caja.actual
  // `seguirKits` takes the names before and after a change. One name contains the other here:
  // taking 'AFINACIÓN' out as mere text would also cut it from 'AFINACIÓN TSURU' and leave only
  // 'TSURU'.
  pie.seguirKits([], [primero])
  pie.seguirKits([primero], [primero, segundo])
  pie.seguirKits([primero, segundo], [segundo])
  expect(pie.factura).toBe(segundo)
})

test.each([
  ['Foco', false],
  ['Cable', true],
])('a ticket on hold prints what a quote would say of it: %s', async (nombre, deCable) => {
  const { caja, articulo, ventas } = await abrir()
  await buscar('PreferenciasApp').cambiar({ pieLineasAzules: ['VALE UN DIA'] })
  await caja.agregarArticulo(articulo(nombre))
  await dejarEnEspera(caja)
  const enEspera = await buscar('ServicioVentas').cargarVentaLocal(ventas.recientes[0]!.idUuid)
  // The default lets an empty PDF fail at the comparison below instead of while it is taken apart.
  const [{ texto } = { texto: '' }] = await leerPdf(await generarPdfCotizacion(enEspera!))
  // The line set by the shop is expected in both rows; only the cable warning depends on the
  // article.
  expect([texto.includes('METRO DE CABLE'), texto.includes('VALE UN DIA')]).toEqual([deCable, true])
})

it('keeps its VAT as long as the fiscal account stands on it', async () => {
  const { caja, articulo } = await abrir()
  const { actual } = caja
  await caja.agregarArticulo(articulo('Foco'))
  // Tells whether VAT really went off, since `cambiarIva(false)` can be refused without an error.
  const sinIva = () => {
    actual.cambiarIva(false)
    return !actual.aplicaIva
  }
  // VAT is held only while footer and fiscal account are both on. Hiding the footer releases it;
  // showing the footer again brings VAT back without a further call, because the account is still
  // chosen.
  actual.incluirPie(true)
  actual.fijarBanco(true, 'fiscal')
  expect(sinIva()).toBe(false)
  actual.incluirPie(false)
  expect(sinIva()).toBe(true)
  actual.incluirPie(true)
  expect(actual.aplicaIva).toBe(true)
})

it('has its whole VAT again for the fiscal account, also where joined documents had less', async () => {
  const { caja } = await abrir()
  const { actual } = caja
  caja.agregarLineaLibre('Bomba', 1, 100)
  // As they come out of `unirCotizaciones`.
  runInAction(() => Object.assign(actual, { ivaFijo: 7.5, tasaIva: 7.5 }))
  actual.cambiarIva(false)
  actual.incluirPie(true)
  actual.fijarBanco(true, 'fiscal')
  // 100 plus the full 16 % is 116, so neither the joined 7.5 nor the attempt to switch VAT off has
  // survived.
  expect(actual.totales.total).toBe(116)
})

it('shows whoever decides them the conditions of the first quote before a customer gets it', async () => {
  const tienda = await abrir()
  const { caja, articulo, ventas } = tienda
  const preferencias = buscar('PreferenciasApp')
  // The question comes up only while the conditions count as not yet reviewed.
  await preferencias.cambiar({ pieRevisado: false })
  await caja.agregarArticulo(articulo('Foco'))
  const intentar = (respuesta?: string) =>
    Promise.all([caja.cobro.accionCotizar(), responder(['condiciones-cotizacion', respuesta])])
  // Answering with nothing is closing the dialog: the ticket stays a sale and nothing is stored.
  await intentar()
  expect([caja.actual.tipo, ventas.todos.length]).toEqual(['VENTA', 0])
  // Choosing to change them counts as having reviewed them, yet this attempt stores no quote
  // either.
  await intentar('cambiar')
  expect([preferencias.pieRevisado, ventas.todos.length]).toEqual([true, 0])
  // Nobody answers a dialog here, so this passes only if the question isn't asked again.
  await cotizar(tienda)
  expect(ventas.todos).toHaveLength(1)
})

test.each([
  ['quoted', 'accionCotizar'],
  ['shown as an invoice before it is one', 'previoFactura'],
] as const)('%s, a discount asks like one that is charged', async (_caso, accion) => {
  const { caja, articulo, ventas } = await abrir()
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  await caja.agregarArticulo(articulo('Foco'))
  caja.actual.fijarDescuento('5')
  // The refused authorization must end the action before anything is stored, for the preview as
  // well as for the quote.
  await Promise.all([caja.cobro[accion](), responder(['autorizacion', false])])
  expect(ventas.todos).toEqual([])
})

test.each([
  ['No se pudo generar cotizacion', (caja: ControladorVenta) => caja.cobro.accionCotizar()],
  ['No se pudo dejar en espera. El ticket sigue abierto.', dejarEnEspera],
])('a full disk is told in words, and takes nothing off the ticket: %s', async (dice, guardar) => {
  const { caja, articulo, base } = await abrir()
  await buscar('PreferenciasApp').cambiar({ pieRevisado: true })
  await caja.agregarArticulo(articulo('Foco'))
  // Only the next transaction fails. The conditions were marked as reviewed above, so no question
  // comes before the write.
  vi.spyOn(base, 'transaccion').mockRejectedValueOnce(new Error('SQLITE_FULL: database or disk is full'))
  await guardar(caja)
  // The seller is shown the sentence from the table, not the text of the database error.
  expect(navegador.tope?.argumentos).toBe(dice)
  expect(caja.actual.lineas).toHaveLength(1)
})
