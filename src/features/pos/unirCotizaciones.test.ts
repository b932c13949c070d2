/*
 * Makes quotes at a real till, joins them with unirNotas or takes articles from them, and brings
 * the result back to be sold. The tests follow what has to survive on the way: totals to the cent,
 * discounts, notes, customer, VAT and the state of each quote. Prices in the catalogue are without
 * VAT, so at the till Balata comes to 116, Filtro to 58 and Huevo to 29. Documents are read from
 * storage again before they are reopened or checked, since the copy in hand may be older.
 */
import { expect, it } from 'vitest'
import { Azar } from '#bench/Azar'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { leerPieCotizacion } from '#business/document/PieCotizacion'
import { leerVehiculoVenta } from '#business/document/VehiculoVenta'
import { redondear2 } from '#data/database/valores'
import { unirNotas } from '#features/sales/changes/unirNotas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ponerDocumento } from './abrirDocumento'
import { dejarEnEspera } from './enEspera'
import { abrirCaja, responder, ultimoAviso } from './pruebas'

async function abrir() {
  const tienda = await abrirCaja({
    articulos: [
      { nombre: 'Balata', stock: 50, precioVenta: 100 },
      { nombre: 'Filtro', stock: 50, precioVenta: 50 },
      { nombre: 'Huevo', stock: 50, precioVenta: 25, tasaIva: '0' },
    ],
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 5000 }, { nombreCliente: 'Beto' }],
  })
  const { caja, articulo, cliente } = tienda
  const servicio = buscar('ServicioVentas')
  const leer = async ({ idUuid }: Pick<DetalleVenta, 'idUuid'>) => (await servicio.cargarVentaLocal(idUuid))!
  // ademas runs last, with article and customer in place, and isn't awaited. It is the place to
  // change the ticket just before it becomes a quote.
  const cotizar = async (nombre: string, cantidad: number, ademas = () => {}) => {
    await caja.agregarArticulo(articulo(nombre), cantidad)
    await caja.seleccionarCliente(cliente('Ana'))
    ademas()
    return (await caja.cobro.accionCotizar())!
  }
  const cobrar = async () => {
    // Not awaited here: the sale stays open until the payment question below is answered.
    const venta = caja.cobrarVenta()
    await responder(['forma-de-pago', EN_EFECTIVO])
    return (await venta)!
  }
  return { ...tienda, leer, cotizar, cobrar }
}

it('keeps in the joined quote all that was agreed and written on each', async () => {
  const { caja, cotizar, leer } = await abrir()
  // Gives back a function, so that the changes are made inside cotizar, on the ticket then at the
  // till.
  const con = (descuento: string, notas: string, etiquetaVehiculo: string) => () => {
    caja.actual.fijarDescuento(descuento)
    caja.actual.pie.cambiar('notas', notas)
    caja.actual.fijarVehiculo(leerVehiculoVenta({ etiquetaVehiculo, placa: etiquetaVehiculo }))
    void caja.cambiarFormaPago('CREDITO')
  }
  const una = await cotizar('Balata', 2, con('10', 'Con instalación', 'TSURU'))
  const otra = await cotizar('Filtro', 1, con('5', 'Urge', 'JETTA'))
  const unida = await unirNotas([una, otra])
  // 2 × 116 − 10 = 222 and 58 − 5 = 53 make 275, and the discounts 10 + 5 make 15.
  expect([unida.total, unida.descuentoMonto, unida.formaPago]).toEqual([275, 15, 'CREDITO'])
  const { notas } = leerPieCotizacion(unida.notas)
  for (const escrito of ['CON INSTALACIÓN', 'URGE', 'TSURU', 'JETTA']) expect(notas).toContain(escrito)

  // Whoever sells it needs nobody's consent for what the owner has quoted.
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  await ponerDocumento(caja, await leer(unida), 'continuar')
  const cobro = caja.cobrarVenta()
  // Only the credit question is answered; a request for consent would find no reply here.
  await responder(['tipo-de-venta', true])
  expect(await cobro).toMatchObject({ total: 275, formaPago: 'CREDITO' })
})

it('keeps the name of whoever is in no list, also where the other quote was for nobody in particular', async () => {
  const { caja } = await abrir()
  const paraJuan = []
  // The nameless quote comes first, so taking over the name of the first one wouldn't be enough.
  for (const nombre of ['', 'Juan']) {
    caja.agregarLineaLibre('Pieza', 1, 100)
    if (nombre) caja.actual.comprador.escribirNombre(nombre)
    paraJuan.push((await caja.cobro.accionCotizar())!)
  }
  expect((await unirNotas(paraJuan)).nombreCliente).toBe('Juan')
})

it.each([
  ['a seller', true],
  ['the owner', false],
])('asks for the VAT that %s had left out of one of its quotes: %s', async (quien, pregunta) => {
  const { caja, cotizar, leer } = await abrir()
  if (quien === 'a seller') buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  const sinIva = await cotizar('Balata', 1, () => caja.actual.cambiarIva(false))
  const unida = await unirNotas([sinIva, await cotizar('Filtro', 1)])
  // 100 for the Balata without VAT and 58 for the Filtro with it: joining keeps each quote as it
  // was agreed.
  expect(unida.total).toBe(158)
  // In both cases a seller does the charging, so the outcome depends only on who made the quote.
  buscar('RolActual').fijarPerfil(perfilDeRol('VENDEDOR'))
  await ponerDocumento(caja, await leer(unida), 'continuar')
  if (pregunta) {
    // A refusal sells nothing and leaves the quote open, so the same ticket can be charged again
    // below.
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    expect((await leer(unida)).estadoDocumento).toBe('ABIERTA')
  }
  const venta = caja.cobrarVenta()
  await responder(...(pregunta ? [['autorizacion', true] as [string, boolean]] : []), [
    'forma-de-pago',
    EN_EFECTIVO,
  ])
  const { total, cambios = [] } = (await venta)!
  // The consent leaves a record on the sale; what the owner quoted leaves none.
  expect([total, cambios.map(({ que }) => que)]).toEqual([158, pregunta ? ['Cobrada sin IVA'] : []])
})

it('has its whole VAT once that is switched off and on again, and food has none', async () => {
  const { caja, cotizar, leer } = await abrir()
  const sinIva = await cotizar('Balata', 1, () => {
    caja.agregarLineaLibre('Mano de obra', 1, 100)
    caja.actual.cambiarIva(false)
  })
  const unida = await unirNotas([sinIva, await cotizar('Filtro', 1), await cotizar('Huevo', 1)])
  await ponerDocumento(caja, await leer(unida), 'continuar')
  const { actual } = caja
  // 100 + 100 without VAT, then 58 and 29.
  expect(actual.totales.total).toBe(287)
  actual.cambiarIva(false)
  actual.cambiarIva(true)
  // The two lines of the first quote gain 16 each, the free one included: 232 + 58 + 29 = 319.
  // Huevo is 29 before and after.
  expect(actual.totales.total).toBe(319)
})

it('costs to the cent what its quotes had cost', async () => {
  const { caja, leer } = await abrir()
  const azar = new Azar(7)
  for (let vez = 0; vez < 12; vez++) {
    const cotizaciones = []
    for (let i = 0; i < 3; i++) {
      // Quantities from 0.01 to 9 and prices from 1 to 400, both in hundredths, give products with
      // fractions of a cent.
      caja.agregarLineaLibre('Pieza', azar.entero(1, 900) / 100, azar.entero(100, 40_000) / 100)
      cotizaciones.push((await caja.cobro.accionCotizar())!)
    }
    const unida = await unirNotas(cotizaciones)
    await ponerDocumento(caja, await leer(unida), 'continuar')
    // Adds totals that were rounded one by one. Reckoning the joined lines anew could differ by a
    // cent, yet the stored quote and the till must both show this sum.
    const suma = redondear2(cotizaciones.reduce((total, una) => total + una.total, 0))
    expect([unida.total, caja.actual.totales.total]).toEqual([suma, suma])
    expect(caja.actual.totales.tasaIva).toBe(16)
    // Empties the till, so the next round doesn't start with the joined quote on it.
    caja.limpiarDocumento()
  }
})

it('sells nothing twice: a ticket that was joined while it stood at the till leads to the joined one', async () => {
  const { caja, articulo, cotizar, leer, cobrar } = await abrir()
  const una = await cotizar('Filtro', 1)
  await caja.agregarArticulo(articulo('Balata'))
  await caja.seleccionarCliente(buscar('ListaClientes').todos.find(c => c.nombreCliente === 'Ana')!)
  await dejarEnEspera(caja)
  // Of the recent sales it is the one that isn't the first quote.
  const enEspera = await leer(buscar('ListaVentas').recientes.find(({ idUuid }) => idUuid !== una.idUuid)!)
  await ponerDocumento(caja, enEspera, 'continuar')
  // Joined while the till still holds its own copy, which knows nothing of it.
  const unida = await unirNotas([enEspera, una])
  // The sale ends without a result, and the notice offers the way to the joined quote.
  expect(await caja.cobrarVenta()).toBeUndefined()
  expect(ultimoAviso()).toContain(`sus artículos están en ${unida.folio}`)
  avisos.banner!.accion!.alPresionar()
  // Pressing gives nothing to wait for, so the till is polled until the other document is there.
  await expect.poll(() => caja.actual.uuid).toBe(unida.idUuid)
  expect(await cobrar()).toMatchObject({ folio: unida.folio, total: 174 })
  // One of each has left the 50, so the goods of the waiting ticket were not taken twice.
  expect([articulo('Balata').stock, articulo('Filtro').stock]).toEqual([49, 49])
  // Also whoever had it in his hands already.
  const totales = { subtotal: 0, tasaIva: 0, iva: 0, descuento: 0, total: 0 }
  const nuevo = { ...enEspera, uuid: enEspera.idUuid, lineas: [], totales, aCredito: false }
  // Uses the copy read before the joining, so the refusal can't come from the state written on it
  // and must come from what is stored.
  await expect(buscar('ServicioVentas').confirmarCotizacion(enEspera, nuevo)).rejects.toThrow('se unió')
})

// The last column tells whether the quote is still open afterwards. It closes only when its own
// customer takes the full quantity.
it.each([
  ['its own customer takes all of it', 'Ana', 2, false],
  ['he takes a part', 'Ana', 1, true],
  ['somebody else takes the same', 'Beto', 2, true],
])('articles taken from a quote: %s', async (_, comprador, cantidad, sigue) => {
  const { caja, cliente, cotizar, leer, cobrar } = await abrir()
  const cotizacion = await cotizar('Balata', 2)
  await ponerDocumento(caja, await leer(cotizacion), 'articulos')
  await caja.seleccionarCliente(cliente(comprador))
  caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, cantidad)
  await cobrar()
  // An empty folio means that no sale has used up the quote.
  expect((await leer(cotizacion)).folioVentaGenerada === '').toBe(sigue)
})

it('what a customer was quoted stays open when the till is cleared, also once it has waited there', async () => {
  const { caja, cotizar, leer } = await abrir()
  const cotizacion = await cotizar('Balata', 2)
  await ponerDocumento(caja, await leer(cotizacion), 'continuar')
  // Waiting must not turn the quote into an ordinary held ticket, which clearing the till could
  // then discard.
  await dejarEnEspera(caja)
  await ponerDocumento(caja, await leer(cotizacion), 'continuar')
  await Promise.all([caja.limpiarVenta(), responder(['limpiar-venta', 'limpiar'])])
  expect((await leer(cotizacion)).estadoDocumento).toBe('ABIERTA')
})
