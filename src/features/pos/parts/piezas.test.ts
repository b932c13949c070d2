/*
 * Tests the till's dealings with auto parts against a whole shop: equivalents and tiers, deposits
 * for used parts, the vehicle of a ticket, lost sales and what goes with an article. Nearly all
 * begin with abrirMostrador, which builds the same stock, customers and two vehicles, so a change
 * of its numbers moves the expected lists and sums of many tests. Where an action waits for a
 * dialog, its promise is started first and `responder` answers the dialog by its name; awaiting
 * the action beforehand would never end. Several tests open another ticket midway to prove that a
 * result reaches the ticket it was begun for.
 */
import { expect, test, vi } from 'vitest'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerCascos } from '#features/autoparts/cores/ListaCascos'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { obtenerListaRelaciones } from '#features/autoparts/ListaRelaciones'
import { obtenerVentasPerdidas } from '#features/autoparts/ListaVentasPerdidas'
import { fichaDePrueba, vehiculoDePrueba } from '#features/autoparts/pruebas'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { filasDeVenta } from '#features/sales/filasVenta'
import { documentoDesdeFilaVentas } from '#features/sales/ventaGuardada'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { ponerDocumento } from '../abrirDocumento'
import { dejarEnEspera } from '../enEspera'
import { abrirCaja, alContado, responder, ultimoAviso } from '../pruebas'
import { enExistencia, equivalentesDe, gamasDe } from './equivalentes'
// Loaded before anybody waits for it.
import './PanelResultadoPieza'
import { textoCotizacionComparativa } from './textoComparativa'

/**
 * PiezasVenta asks for these two before it offers what goes with an article or charges a deposit;
 * without them its lists are empty and its deposits zero.
 */
const MODULOS = { compatibilidad: true, cascos_cambio: true }
/**
 * `precio` is what the customer pays. The stored price is before 16 % tax, so 350 is kept as 350 /
 * 1.16 and the tests can compare round sums.
 */
const pieza = (nombre: string, stock: number, precio = 100) => ({ nombre, stock, precioVenta: precio / 1.16 })

/**
 * Each part has its role by stock and price: the Brembo pads and the cheap rear ones are sold out,
 * and the Jetta's are the cheapest on the shelf. The soft drink has no record at all and stands
 * for ordinary goods.
 */
async function abrirMostrador() {
  const tienda = await abrirCaja({
    modulos: MODULOS,
    clientes: [{ nombreCliente: 'Ana', creditoCliente: 50_000 }, { nombreCliente: 'Beto' }],
    articulos: [
      pieza('Alternador Tsuru', 9, 2000),
      pieza('Balata delantera Brembo', 0, 350),
      pieza('Pastilla de freno económica', 4, 190),
      pieza('Balata original', 2, 780),
      pieza('Balata trasera', 5, 200),
      pieza('Balata trasera Jetta', 3, 90),
      pieza('Balata trasera barata', 0, 80),
      pieza('Balata trasera fina', 1, 400),
      pieza('Refresco', 20, 20),
    ],
  })
  // The years matter: they let 1995 win over 2025 for a VIN, and 2004 count as a year of this car.
  const tsuru = await vehiculoDePrueba({ marca: 'NISSAN', modelo: 'TSURU', anioDesde: 1992, anioHasta: 2017 })
  const jetta = await vehiculoDePrueba({ marca: 'VOLKSWAGEN', modelo: 'JETTA' })
  // Every part but the Jetta's is noted for the Tsuru. 'unica' names no side, so it never rules
  // out another position.
  const sirve = (posicion = 'unica') => [{ idVehiculo: tsuru.idUuid, posicion }]
  const { articulo } = tienda
  // The deposit is kept before tax as well, so the customer pays 300 for each old part that he
  // doesn't bring.
  await fichaDePrueba(
    articulo('Alternador Tsuru'),
    { requiere_casco: true, importe_casco: 300 / 1.16 },
    sirve(),
  )
  // Two ways lead from here to others: its code D-1060 and the front of the Tsuru.
  await fichaDePrueba(
    articulo('Balata delantera Brembo'),
    { marca_pieza: 'BREMBO', numero_parte: 'GP1593', oem_principal: 'D-1060' },
    sirve('delantera'),
  )
  // Shares no code with the Brembo pads, only car and side, and its name uses another word for the
  // same kind of part.
  await fichaDePrueba(
    articulo('Pastilla de freno económica'),
    { origen_calidad: 'economica' },
    sirve('delantera'),
  )
  // No vehicle is noted for it. It is found by its number alone, which is written in small letters
  // to show that case doesn't count.
  await fichaDePrueba(articulo('Balata original'), { origen_calidad: 'original_oem', numero_parte: 'd-1060' })
  // Same car and kind as the Brembo pads but the other axle, so it must not replace them.
  await fichaDePrueba(articulo('Balata trasera'), {}, sirve('trasera'))
  // Of a car for which nothing is noted, nothing is known to be for another.
  await fichaDePrueba(articulo('Balata trasera Jetta'), {}, [{ idVehiculo: jetta.idUuid, posicion: 'unica' }])
  return { ...tienda, tsuru, jetta }
}

// The alternator fits the same car, yet its name tells another kind of part; the rear pads fail by
// their side.
test('a part can be replaced by another of its kind, and by nothing else for the same car', async () => {
  const { articulo } = await abrirMostrador()
  const balata = articulo('Balata delantera Brembo')
  const equivalentes = equivalentesDe(balata)
  // Both are on the shelf, so price decides: 190 comes before 780, although the code was looked up
  // before the vehicle.
  expect(equivalentes.map(uno => [uno.articulo.nombre, uno.motivo])).toEqual([
    ['Pastilla de freno económica', 'Misma aplicación (NISSAN TSURU)'],
    ['Balata original', 'Cruce equivalente (D-1060)'],
  ])
  expect(equivalentes.every(enExistencia)).toBe(true)
  // The Brembo pads have no quality that counts as economy or original, so they fill the middle
  // tier themselves, sold out or not.
  const { economica, intermedia, original } = gamasDe(balata, equivalentes)
  expect([economica?.nombre, intermedia, original?.nombre]).toEqual([
    'Pastilla de freno económica',
    balata,
    'Balata original',
  ])
})

test('a chat gets a part in three qualities, and no total for one that still waits for its price', async () => {
  const { articulo } = await abrirMostrador()
  const balata = articulo('Balata delantera Brembo')
  // Only the price of the original varies between the two checks, so what changes in the text
  // comes from it.
  const texto = (precioOriginal: number) =>
    textoCotizacionComparativa({
      negocio: 'Frenos Ana',
      cliente: '',
      vehiculo: 'NISSAN TSURU · Año 2004',
      articulo: balata,
      gamas: { intermedia: balata, original: articulo('Balata original') },
      // Compares by identity, which works because the tiers hold the very same article objects.
      pagaPor: uno => (uno === balata ? 350 : precioOriginal),
    })
  // No economy part is given, so that option repeats the middle one with its price of 350. The
  // empty customer becomes "Mostrador", and an original without a maker becomes "Estándar".
  expect(texto(780)).toBe(`*COTIZACIÓN COMPARATIVA — Frenos Ana*
Cliente: Mostrador
Vehículo: NISSAN TSURU · Año 2004

*1× Balata delantera Brembo*
  • Económica (BREMBO GP1593): $350.00
  • Intermedia (BREMBO GP1593): $350.00
  • Original/Premium (Estándar D-1060): $780.00

*Totales por opción:*
• Opción Económica: $350.00
• Opción Intermedia: $350.00
• Opción Original/Premium: $780.00
Precios sujetos a disponibilidad · Vigencia 7 días.
`)
  // A price of zero means that there is none yet, and a total of $0.00 would read as an offer.
  expect(texto(0)).not.toContain('Opción Original/Premium')
})

test('who has a Tsuru is offered what fits a Tsuru, and first what is there', async () => {
  const { caja, articulo, tsuru, jetta } = await abrirMostrador()
  // Notes the part anew for the given cars, always at the rear, so that the side never decides in
  // this test.
  const aplicar = (nombre: string, ...vehiculos: { idUuid: string }[]) =>
    fichaDePrueba(
      articulo(nombre),
      {},
      vehiculos.map(({ idUuid }) => ({ idVehiculo: idUuid, posicion: 'trasera' })),
    )
  await aplicar('Balata trasera', tsuru, jetta)
  await aplicar('Balata trasera Jetta', jetta)
  await aplicar('Balata trasera barata', tsuru)
  await aplicar('Balata trasera fina', tsuru)
  const otras = () => caja.piezas.equivalentesDe(articulo('Balata trasera')).map(uno => uno.articulo.nombre)
  // No vehicle is chosen yet, so the Jetta's pads count too. 90 and 400 are on the shelf and
  // sorted by price; the pads for 80 are sold out and come last in spite of it.
  expect(otras()).toEqual(['Balata trasera Jetta', 'Balata trasera fina', 'Balata trasera barata'])
  caja.piezas.busqueda.elegirVehiculoSugerido(tsuru)
  // Now the Jetta's pads are known to be for another car and drop out. The sold-out ones stay,
  // since equivalentesDe sorts them back but doesn't remove them.
  expect(otras()).toEqual(['Balata trasera fina', 'Balata trasera barata'])
})

test('a deposit is owed for each part that is sold, as long as the sale stands', async () => {
  const { caja, articulo } = await abrirMostrador()
  const alternador = articulo('Alternador Tsuru')
  // Deposit lines are told by `cascoDe`, which holds the idArticulo of the part they belong to.
  const depositos = () => caja.actual.lineas.filter(({ cascoDe }) => cascoDe).map(({ cantidad }) => cantidad)
  await caja.agregarArticulo(alternador)
  // The second scan raises the first line to 2, and so 600 before tax is divided by 1.16 as owed.
  await caja.agregarArticulo(alternador)
  // They were scanned, and then he says that he has no old ones.
  expect([depositos(), caja.piezas.depositoSinCobrar(alternador)]).toEqual([[], 600 / 1.16])
  // One call covers all that are on the ticket. After that nothing is open, because
  // depositoSinCobrar looks only for a deposit line of this part.
  caja.piezas.cobrarDeposito(alternador)
  expect([depositos(), caja.piezas.depositoSinCobrar(alternador)]).toEqual([[2], 0])
  // The deposit line follows its part: 3 × (2000 + 300) makes 6900.
  await caja.agregarArticulo(alternador)
  expect([depositos(), caja.actual.totales.total]).toEqual([[3], 3 * 2300])
  // Index 0 is the alternator and index 1 its deposit, here and below.
  caja.lineas.decrementar(caja.actual.lineas[0]!)
  expect(depositos()).toEqual([2])
  // One too many is a slip.
  caja.lineas.incrementar(caja.actual.lineas[1]!)
  // There can't be more deposits than parts sold.
  expect(depositos()).toEqual([2])
  // He has brought one.
  caja.lineas.decrementar(caja.actual.lineas[1]!)
  // With one old part brought, 2 were sold and 1 deposit was left. One more sold makes 3 and 2, so
  // the one he brought stays deducted.
  caja.lineas.incrementar(caja.actual.lineas[0]!)
  expect(depositos()).toEqual([2])
  // A deposit can't stand without its part, so both lines go.
  caja.lineas.eliminar(caja.actual.lineas[0]!)
  expect(caja.actual.lineas).toEqual([])

  const cascos = obtenerCascos()
  // The list has to be loaded before the sale writes to it and the checks read it.
  await cascos.carga
  await caja.piezas.agregar(alternador, 2, { casco: true })
  // A quote sells nothing, so no old part is owed by it.
  await caja.generarCotizacion()
  expect(cascos.todos).toEqual([])
  // Not awaited yet, since the sale goes on only when the payment dialog is answered on the next
  // line.
  const vendida = caja.cobrarVenta()
  await responder(...alContado)
  const venta = (await vendida)!
  // One entry stands for both old parts, and its amount is what was paid: 2 × 300 with tax.
  expect(cascos.pendientes).toMatchObject([
    {
      idVenta: venta.idUuid,
      folioVenta: venta.folio,
      cantidad: 2,
      importeDeposito: 600,
      nombrePieza: 'ALTERNADOR TSURU',
    },
  ])
  // The deposit's cost equals its price before tax, so it brings no profit. For the alternator
  // `cascoDe` is undefined and ends the expression there.
  expect(venta.items.map(({ cascoDe, costoUnitario }) => cascoDe && costoUnitario)).toEqual([
    undefined,
    300 / 1.16,
  ])
  // Cancelling the sale takes back what it made the customer owe.
  await cancelarVenta(venta, { via: 'derecho', fecha: '' } as never)
  expect(cascos.pendientes).toEqual([])
})

test('other lines for a credit sale owe other deposits, and what was brought isn’t owed again', async () => {
  const { caja, articulo, cliente } = await abrirMostrador()
  const cascos = obtenerCascos()
  await cascos.carga
  const alternador = articulo('Alternador Tsuru')
  // A credit sale needs a customer who has credit; Ana has 50,000 and Beto none.
  caja.actual.comprador.fijarCliente(cliente('Ana'))
  caja.actual.comprador.fijarFormaPago('CREDITO')
  await caja.piezas.agregar(alternador, 3, { casco: true })
  const vendida = caja.cobrarVenta()
  await responder(['tipo-de-venta', true])
  const venta = (await vendida)!
  const [casco] = cascos.pendientes
  // 3 × 300, owed for the sale as it was first made.
  expect(casco).toMatchObject({ cantidad: 3, importeDeposito: 900 })
  // Another till that changes it must know which line stands for what.
  const [cabecera, ...renglones] = filasDeVenta(venta)
  const detalle = renglones.map(({ campos }) => campos)
  // Rebuilds the sale from its stored rows alone, as another till has to. If `cascoDe` were lost
  // there, a later change couldn't tell which deposit belongs to which part.
  const enOtra = documentoDesdeFilaVentas({ id: venta.idUuid, ...cabecera!.campos, detalle })
  expect(enOtra.items.map(({ cascoDe }) => cascoDe)).toEqual([undefined, alternador.idArticulo])
  // Of the three old parts one has come back, so two are still to come.
  await cascos.guardar({ ...casco!, cantidad: 1, tipo: 'recibido_cliente' }, casco)

  // Opens the saved sale again to change its lines, in place of starting a new one.
  await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!, 'credito')
  caja.lineas.incrementar(caja.actual.lineas[0]!)
  // The deposit rises with the part on a reopened sale as well.
  expect(caja.actual.lineas.map(({ cantidad }) => cantidad)).toEqual([4, 4])
  await caja.cobro.accionCobrar()
  // 4 sold less 1 received leaves 3, and 3 × 300 makes 900. Counting only the new lines would ask
  // for the returned one again.
  expect(cascos.pendientes).toMatchObject([{ cantidad: 3, importeDeposito: 900 }])
  // The received entry is kept beside the pending one and isn't overwritten.
  expect(cascos.todos).toHaveLength(2)
})

test('a plate or a VIN goes on the ticket by Enter, and a code never does', async () => {
  const { caja, tsuru } = await abrirMostrador()
  // Types and presses Enter, then reads the vehicle of the ticket that is current by then.
  const teclear = async (texto: string) => {
    caja.buscador.escribir(texto)
    await caja.buscador.enviar()
    const { placa, vin, idVehiculo, anio } = caja.actual.vehiculo
    return [placa, vin, idVehiculo, anio]
  }
  // Typing alone must not fix a plate, since "ABC-123" is whole already while the customer still
  // has a letter to tell.
  for (const letras of ['A', 'ABC', 'ABC-123', 'ABC-123-D']) caja.buscador.escribir(letras)
  expect(caja.actual.vehiculo.placa).toBe('')
  expect(await teclear('ABC-123-D')).toEqual(['ABC-123-D', '', '', undefined])
  // The letter of 2025 and 1995: the shop has parts for one of them.
  const vin = '3N1EB31SXSK300001'
  // The tenth character, S, stands for 1995 or 2025. The Tsuru is noted for 1992 to 2017, so 1995
  // it is, and the plate that was typed before stays.
  expect(await teclear(vin)).toEqual(['ABC-123-D', vin, tsuru.idUuid, 1995])
  // A new ticket begins without a vehicle.
  caja.nuevaPestana()
  expect(caja.actual.vehiculo.vin).toBe('')

  // A letter that none has: it is put right where it stands.
  const conLetra = '3N1EB31SXSK30O001'
  // The fourteenth character is the letter O where a zero belongs, and a VIN has no O.
  expect(await teclear(conLetra)).toEqual(['', '', '', undefined])
  // The text stays in the field for correction, and the notice says where to look.
  expect([caja.buscador.texto, ultimoAviso()]).toEqual([conLetra, expect.stringContaining('carácter 14')])
  // Not every maker counts the check digit.
  expect(await teclear('WVWZZZ1JZ3W386752')).toEqual(['', 'WVWZZZ1JZ3W386752', '', undefined])
})

test('a VIN belongs to the ticket for which it was scanned, though the next customer is served by then', async () => {
  const { caja } = await abrirMostrador()
  const { busqueda } = caja.piezas
  // Bound before the spy takes its place; otherwise the mock would call itself.
  const identificar = busqueda.loIdentifica.bind(busqueda)
  vi.spyOn(busqueda, 'loIdentifica').mockImplementationOnce(async (texto, codigos) => {
    // Gives way for one turn, so that the next ticket opens while the VIN is still being looked
    // up.
    await new Promise(setImmediate)
    caja.nuevaPestana()
    return identificar(texto, codigos)
  })
  await caja.buscador.escanear('3N1EB31SXSK300001')
  // The ticket has to be held from the start of the scan. Reading the current one after the wait
  // would give the VIN to the second customer.
  expect(caja.pestanas.map(({ vehiculo }) => vehiculo.vin)).toEqual(['3N1EB31SXSK300001', ''])
})

test('a car that was named with its year goes on the ticket by Enter, unless a part was asked for', async () => {
  const { caja, tsuru } = await abrirMostrador()
  // The shop has no part for these yet.
  const cx5 = (anioDesde: number, anioHasta: number) =>
    vehiculoDePrueba({ marca: 'MAZDA', modelo: 'CX-5', anioDesde, anioHasta })
  // Two generations of one model, noted one after the other; only the first is kept, as 2018 lies
  // in 2017 to 2020.
  const [mazda] = [await cx5(2017, 2020), await cx5(2021, 2026)]
  for (const [texto, { idUuid: idVehiculo }, anio] of [
    ['nissan tsuru 2004', tsuru, 2004],
    ['cx5 2018', mazda, 2018],
  ] as const) {
    caja.buscador.escribir(texto)
    // "cx5" is found though the model is written "CX-5".
    await caja.buscador.enviar()
    expect(caja.actual.vehiculo).toMatchObject({ idVehiculo, anio })
    // Each text gets its own ticket, so the second can't pass by what the first left behind.
    caja.nuevaPestana()
  }
  // 2013 lies in neither generation, so the name alone doesn't put a car on the ticket.
  caja.buscador.escribir('cx5 2013')
  await caja.buscador.enviar()
  expect(caja.actual.vehiculo.idVehiculo).toBe('')
  caja.buscador.escribir('balata tsuru 2004')
  // The word for the part turns this into a search, and Enter opens a dialog. It is closed without
  // an answer, so neither vehicle nor line may appear.
  await Promise.all([caja.buscador.enviar(), responder(['dialogo'])])
  expect([caja.actual.vehiculo.idVehiculo, caja.actual.lineas]).toEqual(['', []])
})

test('a car that was named belongs to the ticket on which that was typed, too', async () => {
  const { caja, tsuru } = await abrirMostrador()
  caja.buscador.escribir('nissan tsuru 2004')
  // Left unawaited on purpose: the next ticket opens before Enter is done.
  const buscado = caja.buscador.enviar()
  caja.nuevaPestana()
  await buscado
  expect(caja.pestanas.map(({ vehiculo }) => vehiculo.idVehiculo)).toEqual([tsuru.idUuid, ''])
})

test('a kit whose code looks like a plate is sold', async () => {
  const { caja, articulo } = await abrirMostrador()
  const componentes = [{ id_producto: articulo('Refresco').idUuid, cantidad: 2 }]
  const kit = { id: 'k', nombre: 'Combo', sku: 'KIT-001', precio: 90, componentes }
  // Writes the kit straight into the local store, in the form in which synced rows are kept there.
  await guardarEnEquipo(tx =>
    tx.guardar('sync_hecho', { tabla: 'kits', id: kit.id, json: JSON.stringify(kit), updatedAt: '' }),
  )
  await caja.buscador.escanear('KIT-001')
  // `esCodigo` finds the kit by its SKU before the text is taken for a plate, so there is a line
  // and no plate.
  expect([caja.actual.vehiculo.placa, caja.actual.lineas.length]).toEqual(['', 1])
})

test('the vehicle of an unknown VIN is registered at once', async () => {
  const { caja } = await abrirMostrador()
  caja.buscador.escribir('1M8GDM9AXKP042788')
  const { busqueda } = caja.piezas
  // The suggestion comes some time after the typing. K as the tenth character stands for 2019 or
  // 1989, the later year first, and no noted car settles which.
  await vi.waitFor(() => expect(busqueda.intencion?.altas).toEqual([2019, 1989]))
  // The cashier picks the year. The vehicle is noted, put on the ticket and the search field is
  // emptied in one step.
  await busqueda.altaVehiculoPorVin(1989)
  const { idVehiculo, etiquetaVehiculo, anio, vin } = caja.actual.vehiculo
  expect([anio, vin, caja.buscador.texto]).toEqual([1989, '1M8GDM9AXKP042788', ''])
  // Its number and year are on the ticket beside it.
  expect(etiquetaVehiculo).toBe('POR CONFIRMAR VIN 1989')
  // Maker and model are placeholders until somebody fills them in; the year is part of the model's
  // name.
  expect(obtenerRefacciones().vehiculos.porUuid(idVehiculo)).toMatchObject({
    marca: 'POR CONFIRMAR',
    modelo: 'VIN 1989',
  })
})

test('a part that is looked for after a sale is the next customer’s, not of whoever waits; his, too, it has its deposit once', async () => {
  const { caja, articulo } = await abrirMostrador()
  const alternador = articulo('Alternador Tsuru')
  await caja.piezas.agregar(alternador, 1, { casco: true })
  // The first ticket waits with one alternator and its deposit while a second customer buys and
  // pays.
  caja.nuevaPestana()
  await caja.agregarArticulo(articulo('Refresco'))
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Quantities by ticket, with the part before its deposit.
  const cuantas = () => caja.pestanas.map(({ lineas }) => lineas.map(({ cantidad }) => cantidad))
  await Promise.all([
    caja.buscador.elegir({ articulo: alternador }),
    responder(['pieza', { accion: 'casco' }]),
  ])
  // After a sale the waiting ticket is in front again, but what is looked for next goes to a new
  // one, deposit included.
  expect(cuantas()).toEqual([
    [1, 1],
    [1, 1],
  ])
  expect(ultimoAviso()).toMatch(/^Ticket nuevo/)
  // The notice offers to move it to the waiting ticket. There the lines join as 2 and 2, which
  // shows that the deposit isn't charged a second time.
  await avisos.banner!.accion!.alPresionar()
  expect(cuantas()).toEqual([[2, 2]])
})

test('what a part is known by shows before it is sold; anything else is sold at once', async () => {
  const { caja, articulo, tsuru, jetta } = await abrirMostrador()
  const elegir = async (nombre: string) => {
    const elegido = caja.buscador.elegir({ articulo: articulo(nombre) })
    // Wrapped in an object, because an async function that returns a promise waits for it, and the
    // dialog would then never be answered.
    return { elegido }
  }
  // The soft drink has no record, no vehicles and no equivalents, so it is sold without a dialog;
  // one would block here.
  await (await elegir('Refresco')).elegido
  const { elegido } = await elegir('Alternador Tsuru')
  await responder(['pieza', { accion: 'casco' }])
  await elegido
  const { lineas } = caja.actual
  // 'casco' adds two lines, and the deposit follows its part.
  expect(lineas.map(({ nombreArticulo }) => nombreArticulo)).toEqual([
    'REFRESCO',
    'ALTERNADOR TSURU',
    'DEPÓSITO CASCO: ALTERNADOR TSURU',
  ])
  const marcas = () =>
    ['Alternador Tsuru', 'Refresco'].map(uno => caja.piezas.busqueda.fit.de(articulo(uno)).estado)
  // Without a vehicle there is nothing to compare, so no part has a mark.
  expect(marcas()).toEqual([undefined, undefined])
  caja.piezas.busqueda.elegirVehiculoSugerido(tsuru)
  expect(marcas()).toEqual(['compatible', undefined])
  caja.piezas.busqueda.elegirVehiculoSugerido(jetta)
  // The alternator is noted for the Tsuru only and so counts as another car's. The soft drink is
  // noted for none, and nothing is claimed about it.
  expect(marcas()).toEqual(['ajena', undefined])
  caja.nuevaPestana()
  // The marks follow the current ticket, and the new one has no vehicle.
  expect(marcas()).toEqual([undefined, undefined])
})

test('whoever only had a look at a part goes on among what was found', async () => {
  const { caja, articulo } = await abrirMostrador()
  caja.buscador.escribir('2*alternador')
  const elegido = caja.buscador.elegir({ articulo: articulo('Alternador Tsuru') })
  // The dialog closes without a choice, and PiezasVenta.abrir then gives false.
  await Promise.all([elegido, responder(['pieza'])])
  // The quantity stays in the field as well, so that choosing another result still adds two.
  expect([caja.buscador.texto, caja.actual.lineas]).toEqual(['2*alternador', []])
})

test('whatever comes onto the ticket with none left is told, unless nobody has ever counted it', async () => {
  const { caja, articulo } = await abrirMostrador()
  // Its stock has been 0 from the start, which doesn't prove that it ran out, so the notice is the
  // usual one.
  await caja.buscador.elegir({ articulo: articulo('Balata trasera barata') })
  expect(ultimoAviso()).toMatch(/^Artículo: BALATA TRASERA BARATA agregado a la venta/i)
  await caja.agregarArticulo(articulo('Balata trasera fina'))
  // Sells the only one there was, so that its 0 comes from a sale.
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  const vendida = articulo('Balata trasera fina')
  await caja.buscador.elegir({ articulo: vendida })
  // Polled, as this notice comes after the line is already on the ticket.
  await expect.poll(ultimoAviso).toMatch(/^Agotada: BALATA TRASERA FINA/i)
  // But nobody who has just written it down himself.
  avisos.vaciar()
  // The form hands back the same sold-out article, yet whoever fills it in has just seen the
  // stock, so there is no warning.
  await Promise.all([caja.buscador.crearArticulo(), responder(['formulario-articulo', vendida])])
  expect(ultimoAviso()).toMatch(/^Artículo: BALATA TRASERA FINA agregado a la venta/i)
})

test('a substitute for what ran out is offered to whoever has it on his ticket, and not to the next customer', async () => {
  const { caja } = await abrirMostrador()
  // The scan isn't awaited, so the second ticket opens while it still runs; `enCurso` waits for it
  // afterwards.
  void caja.buscador.escanear('GP1593')
  caja.nuevaPestana()
  await caja.buscador.enCurso
  expect(caja.pestanas.map(({ lineas }) => lineas.length)).toEqual([1, 0])
  await vi.waitUntil(() => ultimoAviso()?.startsWith('Agotada'))
  // Tells whether the offer of the notice holds at this moment. It is asked anew after each change
  // of ticket.
  const seOfrece = avisos.banner!.accion!.mientras!
  expect(seOfrece()).toBe(false)
  caja.cambiarPestana(0)
  expect(seOfrece()).toBe(true)
})

test('the vehicle is that of whoever stands there, and of no other customer', async () => {
  const { caja, tsuru, cliente } = await abrirMostrador()
  const { comprador } = caja.actual
  caja.piezas.busqueda.elegirVehiculoSugerido(tsuru)
  comprador.fijarCliente(cliente('Ana'))
  // Naming the customer after his car was chosen keeps the car, since nobody else had been named.
  expect(caja.actual.vehiculo.idVehiculo).toBe(tsuru.idUuid)
  comprador.fijarCliente(cliente('Beto'))
  // From Ana to Beto the person changes, and her car must not stay on his ticket.
  expect(caja.actual.vehiculo.idVehiculo).toBe('')
})

test('plate and number of a car are not those of the next one', async () => {
  const { caja, tsuru, jetta } = await abrirMostrador()
  const { busqueda } = caja.piezas
  // A plate tells no make, so it may stand alone until a car is chosen.
  await busqueda.identificar('ABC1234')
  // Which car that is may be told afterwards.
  busqueda.elegirVehiculoSugerido(tsuru)
  expect(caja.actual.vehiculo).toMatchObject({ idVehiculo: tsuru.idUuid, placa: 'ABC1234' })
  busqueda.elegirVehiculoSugerido(jetta)
  // The plate came with the Tsuru, and another car can't have the same one.
  expect(caja.actual.vehiculo).toMatchObject({ idVehiculo: jetta.idUuid, placa: '' })
  await busqueda.identificar('1HGCM82633A004352')
  await busqueda.identificar('ABC1234')
  // Number first and plate second describe one car, and both stay.
  expect(caja.actual.vehiculo).toMatchObject({ placa: 'ABC1234', vin: '1HGCM82633A004352' })
  await busqueda.identificar('3N1EB31SXSK300001')
  // Another VIN means another car, so the plate of the one before goes.
  expect(caja.actual.vehiculo).toMatchObject({ placa: '', vin: '3N1EB31SXSK300001' })
  // A car known by its number alone has a make, too.
  busqueda.elegirVehiculoSugerido(jetta)
  await busqueda.identificar('1HGCM82633A004352')
  busqueda.elegirVehiculoSugerido(tsuru)
  // The number was noted before the Tsuru was chosen, and it isn't carried over to it.
  expect(caja.actual.vehiculo).toMatchObject({ idVehiculo: tsuru.idUuid, vin: '' })
})

test('the vehicle is on the paper, and there again when a held ticket goes on', async () => {
  const { caja, articulo, tsuru, ventas } = await abrirMostrador()
  await caja.agregarArticulo(articulo('Refresco'))
  caja.buscador.escribir('tsuru 2004')
  // The query follows the text with a delay, and the year is read from the query when the vehicle
  // is chosen.
  await vi.waitFor(() => expect(caja.buscador.consulta).toBe('tsuru 2004'))
  caja.piezas.busqueda.elegirVehiculoSugerido(tsuru)
  await dejarEnEspera(caja)
  // Holding the ticket leaves an empty one, without the vehicle.
  expect(caja.actual.vehiculo.idVehiculo).toBe('')
  const guardada = await buscar('ServicioVentas').cargarVentaLocal(ventas.todos[0]!.idUuid)
  // The notes carry the vehicle to the paper: the range is that of the noted car, and 2004 is the
  // customer's own year.
  expect(guardada!.notas).toContain('Vehículo: NISSAN TSURU 1992-2017 · Año 2004')
  // Another till prints it again.
  expect(documentoDesdeFilaVentas(filasDeVenta(guardada!)[0]!.campos).notas).toBe(guardada!.notas)
  await ponerDocumento(caja, guardada!, 'continuar')
  // The year comes back with the car, although it was only ever typed into the search field.
  expect(caja.actual.vehiculo).toMatchObject({ idVehiculo: tsuru.idUuid, anio: 2004 })
})

test('what a customer asked for in vain is noted with his vehicle', async () => {
  const { caja, tsuru, jetta } = await abrirMostrador()
  const falta = async (texto: string) => {
    caja.buscador.escribir(texto)
    // `falta` goes by the delayed query; without the wait it would still answer for the text
    // before.
    await vi.waitFor(() => expect(caja.buscador.consulta).toBe(texto))
    return caja.buscador.falta
  }
  // One maker's alternator counts as missing though another alternator is there.
  expect([await falta('alternador'), await falta('alternador valeo'), await falta('cofre')]).toEqual([
    false,
    true,
    true,
  ])
  // There is one, for another car.
  caja.piezas.busqueda.elegirVehiculoSugerido(jetta)
  // The same word that was found before now counts as missing, because the only alternator is
  // known to be for the Tsuru.
  expect(await falta('alternador')).toBe(true)
  caja.piezas.busqueda.elegirVehiculoSugerido(tsuru)
  caja.buscador.escribir('marcha bosch')
  // No wait is needed here: the note takes the text as it is typed, not the query.
  await caja.piezas.registrarVentaPerdida()
  await vi.waitFor(() => expect(obtenerVentasPerdidas().todos).toHaveLength(1))
  expect(obtenerVentasPerdidas().todos[0]).toMatchObject({
    consulta: 'marcha bosch',
    vehiculoResumen: expect.stringContaining('NISSAN TSURU'),
  })
  // Noting a lost sale registers no further vehicle.
  expect(obtenerRefacciones().vehiculos.todos).toHaveLength(2)
  expect(buscar('ControladorVenta').buscador.texto).toBe('')
  // Who has looked at one of those found, and leaves, had asked for it in his own words.
  caja.buscador.escribir('pastillas')
  const [hallada] = await vi.waitUntil(() => caja.buscador.resultados.length && caja.buscador.resultados)
  // The part is passed on with the words that found it, so the note says "pastillas" and not the
  // article's name.
  await Promise.all([caja.buscador.elegir(hallada!), responder(['pieza', { accion: 'perdida' }])])
  expect(obtenerVentasPerdidas().todos.map(({ consulta }) => consulta)).toContain('pastillas')
})

test('a ticket for a car begins with what there is for it, and a sold-out part gives its place to a substitute', async () => {
  const { caja, articulo, tsuru } = await abrirMostrador()
  // Only the car is replaced in a copy; the other fields of the vehicle stay as they are.
  caja.actual.fijarVehiculo({ ...caja.actual.vehiculo, idVehiculo: tsuru.idUuid })
  const ofrecidas = () => caja.piezas.paraVehiculo.map(({ nombre }) => nombre)
  expect(ofrecidas()).toContain('Balata trasera')
  expect(ofrecidas()).not.toContain('Balata trasera Jetta')
  await caja.agregarArticulo(articulo('Balata delantera Brembo'), 2)
  // One line is enough to end the offer, whatever it is for.
  expect(ofrecidas()).toEqual([])
  const otra = articulo('Pastilla de freno económica')
  await Promise.all([
    caja.piezas.cambiarPorSustituto(articulo('Balata delantera Brembo')),
    responder(['sustitutos', otra]),
  ])
  // The substitute takes over the quantity of 2, and the sold-out line is removed only once the
  // new one is on the ticket.
  expect(caja.actual.lineas).toMatchObject([{ idArticulo: otra.idArticulo, cantidad: 2 }])
  // As many as were asked for, also from among the results.
  caja.buscador.escribir('2*brembo')
  await Promise.all([
    caja.piezas.abrirSustitutos(articulo('Balata delantera Brembo')),
    responder(['sustitutos', otra]),
  ])
  // "2*" in the search field adds two more to the line that has 2.
  expect(caja.actual.lineas).toMatchObject([{ cantidad: 4 }])
})

test('all that goes with a part can be had at the till, not only what has room beside the ticket', async () => {
  const { caja, articulo } = await abrirMostrador()
  const nombres = [
    'Balata original',
    'Balata trasera',
    // There is none left.
    'Balata trasera barata',
    'Balata trasera fina',
    'Balata trasera Jetta',
    'Refresco',
  ]
  const relaciones = obtenerListaRelaciones()
  await relaciones.carga
  const alternador = articulo('Alternador Tsuru')
  // Links the alternator with six articles, more than the four that fit beside the ticket.
  for (const nombre of nombres) {
    const enlace = { idProducto: articulo(nombre).idUuid, idGrupo: '', idGrupoInverso: '' }
    await relaciones.guardar(relaciones.fila(alternador.idUuid, enlace))
  }
  await caja.agregarArticulo(alternador)
  // Five of the six are on the shelf, so the sold-out one falls behind the cut.
  expect(caja.piezas.compatibles.map(({ stock }) => stock > 0)).toEqual([true, true, true, true])
  // Counts all of them, sold out or not, before the cut to four.
  expect(caja.piezas.cuantosCompatibles).toBe(6)
  const otro = articulo('Refresco')
  await Promise.all([caja.piezas.abrirCompatibles(), responder(['compatibles-venta', otro])])
  expect(caja.actual.cantidadDe(otro.idArticulo)).toBe(1)
  // The offers belong to the chosen line, so the alternator's has to be chosen again after the
  // soft drink was added.
  caja.lineas.elegir(caja.actual.lineas.find(({ idArticulo }) => idArticulo === alternador.idArticulo)!.clave)
  // What is on the ticket already isn't offered any more: 6 less the soft drink.
  expect(caja.piezas.cuantosCompatibles).toBe(5)
})

// Each row is a line of business and what it is offered; the second links the same articles and
// gets nothing.
test.each([
  // What is sold out comes last.
  ['ferreteria', ['Pegamento PVC', 'Cople PVC']],
  ['abarrotes', []],
])(
  '%s: what was linked to the article of the line is offered where the shop asks for it',
  async (giro, ofrecidos) => {
    const { caja, articulo } = await abrirCaja({
      articulos: [pieza('Tubo PVC', 9), pieza('Pegamento PVC', 9), pieza('Cople PVC', 0)],
    })
    // Sets the modules by the line of business, which is why none are given when the till is
    // opened.
    await buscar('ServicioModulos').aplicarGiro(giro)
    const relaciones = obtenerListaRelaciones()
    await relaciones.carga
    // The sold-out one is linked first, so the expected order can't come from the links alone.
    for (const nombre of ['Cople PVC', 'Pegamento PVC']) {
      const enlace = { idProducto: articulo(nombre).idUuid, idGrupo: '', idGrupoInverso: '' }
      await relaciones.guardar(relaciones.fila(articulo('Tubo PVC').idUuid, enlace))
    }
    await caja.agregarArticulo(articulo('Tubo PVC'))
    // Checks that offers need no vehicle: with the module in use they hang on the chosen line, and
    // without it the list is empty.
    expect(caja.piezas.compatibles.map(({ nombre }) => nombre)).toEqual(ofrecidos)
  },
)
