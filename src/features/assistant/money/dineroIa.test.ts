/*
 * Drives the money chat from plain Spanish sentences to the text of its answers, and checks the
 * reorder projection and the below-cost figures beside it. The first block tests the reading of a
 * question alone, with the clock pinned so that date ranges can be written out. The later tests
 * open a shop with a till, make real sales in it, and compare whole sentences with the sums those
 * sales must give. Services are shared through the registry, and sales, branches and the role
 * build up within a test, so the order of its steps decides which figures are right.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { SIN_PAGO } from '#business/document/FormaPagoElegida'
import { ponerLote } from '#business/goods/pruebas'
import { ListaSucursales } from '#data/settings/ListaSucursales'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { EditorCambio } from '#features/modules/exchanges/EditorCambio'
import { abrirCaja, alContado, articuloDePrueba, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { LineasVendidas } from '#features/sales/LineasVendidas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RelojChecador } from '#features/time-clock/RelojChecador'
import { SIN_PAPELES } from '#features/warehouse/receipts/Ingreso'
import { obtenerIngresos } from '#features/warehouse/receipts/ServicioIngresos'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { claveBorrador } from '#ui/forms/borradores'
import { fechaIso } from '#ui/text/formato'
import { ControladorDineroIa } from './ControladorDineroIa'
import { entenderPregunta } from './entenderPregunta'
import { leerVendidas } from './leerVendidas'
import { preguntasSugeridas } from './preguntasSugeridas'
import { proyectarReorden, textoPedidoReorden } from './proyectarReorden'
import { NO_ENTENDIDA, responderPreguntaLocal } from './responderPreguntaLocal'

describe('what a question means', () => {
  // Months count from zero, so this is noon on 20 May 2026, a day in the second half of its month.
  // Only `Date` is replaced; timers and promises go on as usual.
  beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 4, 20, 12), toFake: ['Date'] }))
  // The shop tests below work with the actual day, so the pinned clock must not outlast this
  // block.
  afterEach(() => void vi.useRealTimers())

  // The range a question gets when it names no days: from the first of the month up to today, not
  // to the month's end. Questions about stock get it even with a year in them, because the periods
  // aren't searched there: "tsuru 2012" keeps its number as part of the name.
  const delMes = '2026-05-01 2026-05-20'
  // A row holds the sentence, its subject, the words left over as a name, and the first and last
  // day. Worth tracing before a change: "el 31" skips May, whose 31st is still to come, and April,
  // which has none, and lands on 31 March. The fortnight is number 4 × 2 + 1 = 9 of the year
  // counted from zero, so it starts on 16 May, and the one before it, 8, is 1 to 15 May. Three
  // months back from the 20th begins on 21 February, which makes three full months with today.
  it.each([
    ['¿Qué es lo que más se vende?', 'masVendido', '', delMes],
    ['¿Qué es lo que menos se vende?', 'menosVendido', '', delMes],
    ['¿Qué combo se vende más?', 'masVendido', 'combo', delMes],
    ['Utilidad del mes', 'utilidad', '', delMes],
    ['¿Cuánto hay por cobrar?', 'porCobrar', '', delMes],
    ['cuánto me debe Juan Pérez', 'porCobrar', 'juan perez', delMes],
    ['¿Cuánto debe la señora Mary?', 'porCobrar', 'mary', delMes],
    ['¿Cuánto le debo a mis proveedores?', 'porPagar', '', delMes],
    ['Stock de filtros de aceite', 'existencia', 'filtros aceite', delMes],
    ['stock de balata tsuru 2012', 'existencia', 'balata tsuru 2012', delMes],
    ['¿Cuánto stock tengo?', 'existencia', '', delMes],
    ['¿Cuántos cuadernos quedan?', 'existencia', 'cuadernos', delMes],
    ['¿Cuántos cortes este mes?', 'vendidas', 'cortes', delMes],
    ['¿Cuánto cobré hoy en salidas?', 'ventas', '', '2026-05-20 2026-05-20'],
    ['cuanto vendi ayer', 'ventas', '', '2026-05-19 2026-05-19'],
    ['ventas de la semana pasada', 'ventas', '', '2026-05-11 2026-05-17'],
    ['ventas de diciembre', 'ventas', '', '2025-12-01 2025-12-31'],
    ['¿Cuánto vendí en los últimos 7 días?', 'ventas', '', '2026-05-14 2026-05-20'],
    ['Gastos de febrero de 2024', 'gastos', '', '2024-02-01 2024-02-29'],
    ['¿Cuántos pedidos hay?', 'pedidos', '', delMes],
    ['¿Qué tengo que pedir?', 'reorden', '', delMes],
    ['¿Cuánta leche pido?', 'reorden', 'leche', delMes],
    ['¿Qué no se ha vendido?', 'menosVendido', '', delMes],
    ['los 10 productos más vendidos', 'masVendido', '', delMes],
    ['¿Qué producto deja más ganancia?', 'masGanancia', '', delMes],
    ['¿Cuánto hay en caja?', 'enCaja', 'caja', delMes],
    ['¿Cuántos clientes tengo?', 'existencia', 'clientes', delMes],
    ['ventas del 5 de enero', 'ventas', '', '2026-01-05 2026-01-05'],
    // That day was a Wednesday.
    ['ventas del miércoles', 'ventas', '', '2026-05-13 2026-05-13'],
    ['ventas entre el 5 y el 12 de mayo', 'ventas', '', '2026-05-05 2026-05-12'],
    ['utilidad del 1 al 15 de diciembre', 'utilidad', '', '2025-12-01 2025-12-15'],
    ['ventas del 1 al 31 de abril', 'ventas', '', '2026-04-01 2026-04-30'],
    ['¿Estoy perdiendo dinero?', 'utilidad', '', delMes],
    ['¿Cuánto dinero tengo invertido?', 'existencia', '', delMes],
    ['¿Qué día vendí más?', 'mejorDia', '', delMes],
    ['¿Qué vendí por debajo del costo?', 'bajoCosto', '', delMes],
    ['¿Quién vino a trabajar?', 'quienVino', '', '2026-05-20 2026-05-20'],
    ['¿Quién vino ayer?', 'quienVino', '', '2026-05-19 2026-05-19'],
    ['¿Cuánto llevo hoy?', 'ventas', '', '2026-05-20 2026-05-20'],
    ['¿Cuánto vendí en diciembre del año pasado?', 'ventas', '', '2025-12-01 2025-12-31'],
    ['gastos de diciembre pasado', 'gastos', '', '2025-12-01 2025-12-31'],
    ['ventas del 24 al 31 de diciembre del año pasado', 'ventas', '', '2025-12-24 2025-12-31'],
    ['ventas del mes de abril', 'ventas', '', '2026-04-01 2026-04-30'],
    ['¿Qué margen tuve en marzo del año 2025?', 'utilidad', '', '2025-03-01 2025-03-31'],
    ['ventas de enero de este año', 'ventas', '', '2026-01-01 2026-01-31'],
    ['ventas de mayo pasado', 'ventas', '', '2025-05-01 2025-05-31'],
    ['¿Cuánto gané el último mes?', 'utilidad', '', '2026-04-01 2026-04-30'],
    ['ventas de la última semana', 'ventas', '', '2026-05-11 2026-05-17'],
    ['ventas del año 2025', 'ventas', '', '2025-01-01 2025-12-31'],
    ['¿Quién vendió más en abril?', 'quienVendio', '', '2026-04-01 2026-04-30'],
    ['¿Quién más vende?', 'quienVendio', '', delMes],
    ['ventas de ayer por vendedor', 'quienVendio', '', '2026-05-19 2026-05-19'],
    ['ventas por empleado', 'quienVendio', '', delMes],
    ['¿Cuánto vendió cada cajera?', 'quienVendio', '', delMes],
    ['ventas por producto', 'masVendido', '', delMes],
    ['utilidad por artículo', 'masGanancia', '', delMes],
    ['ventas por día', 'mejorDia', '', delMes],
    ['¿Cuánto vendí anoche?', 'ventas', '', '2026-05-19 2026-05-19'],
    ['¿Cuánto vendí el 31?', 'ventas', '', '2026-03-31 2026-03-31'],
    ['ventas del 20', 'ventas', '', '2026-05-20 2026-05-20'],
    ['¿Cuánto gané del 28 al 3?', 'utilidad', '', '2026-04-28 2026-05-03'],
    ['¿Cuántas llaves del 10 vendí este mes?', 'ventas', 'llaves 10', delMes],
    ['¿Cuánto IVA cobré este mes?', 'iva', '', delMes],
    ['¿Qué vendí más anoche?', 'masVendido', '', '2026-05-19 2026-05-19'],
    ['¿Cuánto vendí ayer en la noche?', 'ventas', '', '2026-05-19 2026-05-19'],
    ['anoche', 'ventas', '', '2026-05-19 2026-05-19'],
    ['¿Cuánto IVA debo?', 'iva', '', delMes],
    ['¿Cuánto IVA tengo que pagar?', 'iva', '', delMes],
    ['¿Cuánto facturé en diciembre?', 'facturado', '', '2025-12-01 2025-12-31'],
    ['¿Cuánto vendí en efectivo hoy?', 'enEfectivo', '', '2026-05-20 2026-05-20'],
    ['¿Cuánto vendí con tarjeta?', 'conTarjeta', '', delMes],
    ['ventas por transferencia de ayer', 'porTransferencia', '', '2026-05-19 2026-05-19'],
    ['¿Cuánto vendí fiado?', 'aCredito', '', delMes],
    ['¿Cuánto efectivo hay en la caja?', 'enCaja', 'caja', delMes],
    ['¿Cuánto falta en la caja?', 'enCaja', 'caja', delMes],
    ['¿Cuánto efectivo tengo?', 'enCaja', '', delMes],
    ['¿Cuánto vendí en el departamento de abarrotes?', 'ventas', 'abarrotes', delMes],
    ['¿Qué clientes no han pagado?', 'porCobrar', '', delMes],
    ['¿Cuánto compré?', 'compras', '', delMes],
    ['¿Qué está por caducar?', 'caducidades', '', delMes],
    // That day is a Wednesday.
    ['¿Cuánto vendí el fin de semana?', 'ventas', '', '2026-05-16 2026-05-17'],
    ['ventas de la quincena', 'ventas', '', '2026-05-16 2026-05-20'],
    ['ventas de la quincena pasada', 'ventas', '', '2026-05-01 2026-05-15'],
    ['¿Cuánto vendí en los últimos tres meses?', 'ventas', '', '2026-02-21 2026-05-20'],
    ['utilidad de las últimas 2 semanas', 'utilidad', '', '2026-05-07 2026-05-20'],
    ['¿Cuánto vendí hace una semana?', 'ventas', '', '2026-05-11 2026-05-17'],
    ['ventas de hace 3 días', 'ventas', '', '2026-05-17 2026-05-17'],
    ['ventas del primero de enero', 'ventas', '', '2026-01-01 2026-01-01'],
    ['ventas del día', 'ventas', '', '2026-05-20 2026-05-20'],
    ['ventas del día 12', 'ventas', '', '2026-05-12 2026-05-12'],
    ['ventas desde el lunes', 'ventas', '', '2026-05-18 2026-05-20'],
    ['ventas de leche desde marzo', 'ventas', 'leche', '2026-03-01 2026-05-20'],
    ['¿Cómo vamos este mes?', 'ventas', '', delMes],
    ['¿Cómo va el negocio?', 'ventas', '', delMes],
    ['¿Cómo va el día?', 'ventas', '', '2026-05-20 2026-05-20'],
    ['¿Cuántos clientes atendí hoy?', 'ventas', '', '2026-05-20 2026-05-20'],
    ['¿Qué debo comprar?', 'reorden', '', delMes],
    ['¿Qué tengo que comprar para mañana?', 'reorden', '', delMes],
    ['ventas totales', 'ventas', '', delMes],
    ['¿Cuánto debe haber en la caja?', 'enCaja', 'haber caja', delMes],
    ['¿Qué producto me deja más?', 'masGanancia', '', delMes],
    ['¿Estoy ganando?', 'utilidad', '', delMes],
    ['¿Cuánto fiado tengo en la calle?', 'porCobrar', '', delMes],
    ['¿Qué productos no tienen stock?', 'existencia', '', delMes],
    ['¿Cuánto tengo que entregar?', 'enCaja', 'entregar', delMes],
    ['¿Cuánto dinero tengo?', 'enCaja', '', delMes],
    ['¿Cuánto llevo en caja?', 'enCaja', 'caja', delMes],
    ['¿Cuánto me queda libre?', 'utilidad', '', delMes],
    ['¿Cuánta leche me queda?', 'existencia', 'leche', delMes],
    ['¿Cuánto perdí en merma?', 'utilidad', '', delMes],
    ['¿Cuánto fié hoy?', 'aCredito', '', '2026-05-20 2026-05-20'],
    ['¿Cuánto le fié a Juan?', 'porCobrar', 'juan', delMes],
    ['¿Cuánto tengo que pagar?', 'porPagar', '', delMes],
    ['¿Cuántas tarjetas de memoria quedan?', 'existencia', 'tarjetas memoria', delMes],
  ])('%s', (texto, tema, de, dias) => {
    // Spreading `undefined` adds nothing, so a sentence that isn't understood fails at the
    // comparison of the subject below, with a readable difference, instead of throwing here.
    const { desde, hasta, ...pregunta } = { ...entenderPregunta(texto)?.dias, ...entenderPregunta(texto) }
    // `dias` is still inside `pregunta` after the destructuring, so an exact comparison would
    // fail.
    expect(pregunta).toMatchObject({ tema, de })
    // Compared as calendar days in text, so that a time of day carried by either end makes no
    // difference.
    expect(`${fechaIso(desde)} ${fechaIso(hasta)}`).toBe(dias)
  })

  // Days alone lead `entenderPregunta` to read the last earlier question again, with the ones
  // before that as its own history. Subject and name are taken from there, and the days are
  // replaced by the new ones.
  it('takes days alone for the same question about them', () => {
    const antes = ['¿cuánto vendí de leche hoy?', 'hola', '¿cuánto IVA cobré hoy?', '¿y ayer?']
    // `cuantas` says how many of the earlier questions had been asked by then, so one list serves
    // for three moments of the conversation.
    const tema = (texto: string, cuantas: number) => {
      const { tema, de, dias } = entenderPregunta(texto, antes.slice(0, cuantas))!
      return [tema, de, fechaIso(dias.desde)].join(' ')
    }
    expect(tema('¿y ayer?', 1)).toBe('ventas leche 2026-05-19')
    // The last thing said was "hola", which means nothing here. The search doesn't go on to the
    // milk before it but falls back to sales in general; the two spaces are the empty name between
    // subject and date.
    expect(tema('¿y el 31?', 2)).toBe('ventas  2026-03-31')
    // The question before is itself only "¿y ayer?", so the reading goes back one step further and
    // finds the VAT.
    expect(tema('el lunes', 4)).toBe('iva  2026-05-18')
  })

  // These must give nothing rather than a figure for something else. The reasons differ: "hoy que
  // ayer" finds a second period once one is taken, "enero y febrero" still matches the same
  // pattern after the first month is cut out, "merma de leche" names a product where only a total
  // exists, and "Lloverá" has no subject and a word that isn't among the empty ones.
  it.each([
    '¿Lloverá mañana?',
    '¿Cómo va Juan?',
    '¿Cuánto vendí en la mañana?',
    '¿Vendí más hoy que ayer?',
    'ventas de enero y febrero',
    '¿A quién le vendí más?',
    'ventas por departamento',
    '¿Quién vendió leche?',
    '¿Cuánta leche vendí con tarjeta?',
    '¿Cuánto le facturé a Juan?',
    '¿Cuánto falta por facturar?',
    '¿Cuánto gasté en efectivo?',
    '¿Cuánto debo de tarjeta?',
    '¿Cuánto pagué con tarjeta?',
    '¿Cuánto me pagaron hoy de lo fiado?',
    '¿A qué hora vendo más?',
    '¿Vendí más que ayer?',
    '¿Qué mes vendí más?',
    '¿Qué día vendí menos?',
    '¿Cuánto vendo en promedio?',
    'merma de leche',
    'ventas canceladas de hoy',
  ])('%s: nobody guesses', texto => expect(entenderPregunta(texto)).toBeUndefined())
})

/**
 * The goods are chosen so that the answers differ: two kinds of milk for searches by word,
 * cigarettes that cost more than they bring in, and candles with the largest stock. Only one of
 * the two customers owes anything. Prices are before 16 % VAT, so milk at 100 is paid with 116.
 */
async function abrirTienda() {
  const tienda = await abrirCaja({
    articulos: [
      { nombre: 'Leche entera 1 L', sku: 'LEC', precioVenta: 100, precioCompra: 50, stock: 12 },
      { nombre: 'Leche deslactosada', precioVenta: 25, precioCompra: 20, stock: 3 },
      { nombre: 'Cigarros', precioVenta: 10, precioCompra: 30, stock: 1 },
      { nombre: 'Vela', precioVenta: 5, precioCompra: 2, stock: 40 },
    ],
    clientes: [{ aliasCliente: 'Ana López', deudaCliente: 350.5 }, { nombreCliente: 'Luis Cruz' }],
  })
  // Later steps fetch the branches and the sold lines by these names through `buscar`, so they
  // have to be registered before the first question.
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaSucursales', new ListaSucursales())
  registrar('LineasVendidas', new LineasVendidas())
  const vender = async (nombre: string, cantidad: number) => {
    await tienda.caja.agregarArticulo(tienda.articulo(nombre), cantidad)
    // Charging and answering run side by side, because the form of payment is asked for while the
    // sale is being charged. Awaiting the charge first would leave nobody to answer it.
    await Promise.all([tienda.caja.cobrarVenta(), responder(...alContado)])
  }
  return { ...tienda, vender }
}

/**
 * Asks one question after the other, without any history, so a sentence here can't lean on the one
 * before. A plain string need only occur somewhere in the answer, while a pattern with both
 * anchors fixes all of it. The question goes along as the message, to tell which row failed.
 */
async function responde(respuestas: readonly (readonly [pregunta: string, respuesta: string | RegExp])[]) {
  for (const [pregunta, respuesta] of respuestas)
    expect(await responderPreguntaLocal(pregunta), pregunta).toMatch(respuesta)
}

it('each question is answered with its own figure, and what nobody understands is said', async () => {
  const { vender } = await abrirTienda()
  // Together with the next sale this is 2 × 100 + 25 = 225 before tax, 261 with it, and 36 of VAT.
  // The stock of milk goes from 15 to 12.
  await vender('Leche entera 1 L', 2)
  await vender('Leche deslactosada', 1)
  // The suggestions are taken by position, so a new order in `preguntasSugeridas` breaks this
  // test. The empty defaults are there for the type checker.
  const [mas = '', menos = '', utilidad = '', porCobrar = '', leche = ''] = preguntasSugeridas('abarrotes')
  await responde([
    [mas, /^Lo más vendido .*\n• Leche entera 1 L: 2 · \$232\.00\n• Leche deslactosada: 1 · \$29\.00$/],
    [menos, '\n• Vela: 0 · stock 40\n'],
    // 200 − 2 × 50 and 25 − 20.
    [utilidad, 'te quedan $105.00'],
    [porCobrar, /^Por cobrar: \$350\.50 de 1 cliente\.\n• Ana López: debe \$350\.50$/],
    [leche, 'Stock de «leche»: 12 en 2 artículos'],
    ['¿cuánto vendí hoy?', /^Ventas del .*: \$261\.00 en 2 ventas\.$/],
    ['¿cuánto IVA cobré hoy?', /: \$36\.00, de \$261\.00 vendidos\.$/],
    ['¿quién vendió más hoy?', /^Quién vendió más .*:\n• .+: \$261\.00 en 2 ventas$/],
    ['¿cuántas leches vendí este mes?', /^Se vendieron 3 de «leches» .*\$261\.00/],
    ['¿qué deja más ganancia?', /\n• Leche entera 1 L: \$100\.00\n• Leche deslactosada: \$5\.00$/],
    ['stock de unicornios', 'No encontré «unicornios» entre tus productos.'],
    ['cuánto me debe ana', /^• Ana López: debe \$350\.50$/],
    ['¿qué tengo que pedir?', /^Nada por pedir/],
    ['¿lloverá?', NO_ENTENDIDA],
  ])
  // A second active branch changes the form of the stock answer: the same candles are now told
  // branch by branch, with a zero where there are none. That is why it is added only after the
  // questions about a single shop.
  const sucursales = buscar('ListaSucursales')
  await sucursales.guardar(sucursales.nuevo({ nombre: 'Norte', activa: true }))
  await responde([['stock de velas', /^• Vela: Matriz 40 · Norte 0$/]])
  // This role may use the chat and nothing more of the reports. The sales made above are still
  // there, so a missing amount comes from the rights and not from an empty shop.
  buscar('RolActual').fijarPerfil({ ...perfilDeRol('ENCARGADO'), permisos: new Set(['acc.reportes.nl']) })
  // The pattern also runs across line breaks, so one dollar sign anywhere in the answer makes it
  // fail.
  await responde([
    ['utilidad del mes', /^[^$]+$/],
    ['¿cuánto stock tengo?', /^[^$]+$/],
  ])
  // An accountant reads what the whole shop sold, though no single sale of others.
  const permisos = new Set(['acc.reportes.nl', 'acc.reportes.ventas'])
  buscar('RolActual').fijarPerfil({ ...perfilDeRol('ENCARGADO'), permisos })
  await responde([['¿cuánto vendí hoy?', /^Ventas del .*: \$261\.00 en 2 ventas\.$/]])
})

it('says that a profit without any sale comes from exchanges', async () => {
  // Both tools sell for 1000, so the exchange brings in no money. One that cost 400 comes back and
  // one that cost 500 goes out, which leaves −100 of profit on a day with no sale.
  const { articulo } = await abrirCaja({
    modulos: { cambios: true },
    articulos: [
      { nombre: 'Taladro', precioVenta: 1000, precioCompra: 400, stock: 20 },
      { nombre: 'Pulidora', precioVenta: 1000, precioCompra: 500, stock: 20 },
    ],
  })
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaSucursales', new ListaSucursales())
  const editor = new EditorCambio()
  await editor.elegir('entra', articulo('Taladro'))
  await editor.elegir('sale', articulo('Pulidora'))
  // An exchange that wasn't saved would show up further down only as a puzzling zero.
  expect(await editor.f.guardar()).toBeTruthy()
  await responde([
    ['¿cuánto vendí hoy?', /: \$0\.00 en 0 ventas\.$/],
    ['¿cuánto gané hoy?', 'Ganancia bruta -$100.00 (incluye -$100.00 de cambios), menos'],
  ])
})

// The same question is asked at three stages: without kits, "combo" is looked up as a product's
// name; with a kit that nobody bought, the answer is that nothing was sold; once it is sold, it is
// listed.
it('the combo that is sold most is a kit, whatever it is called', async () => {
  const { caja, articulo, vender } = await abrirTienda()
  const combo = preguntasSugeridas('alimentos').at(-1)!
  await responde([[combo, 'No encontré «combo»']])
  await obtenerListaKits().carga
  const [vela, cigarros] = [articulo('Vela').idUuid, articulo('Cigarros').idUuid]
  const componentes = [
    { id_producto: vela, cantidad: 2 },
    { id_producto: cigarros, cantidad: 1 },
  ]
  // Neither name nor code contains "combo", so the match can only come from its being a kit.
  const json = JSON.stringify({ id: 'k1', nombre: 'Antojo', sku: 'ANT-1', precio: 100, componentes })
  // Written straight into the device's table as a synced row, with the kit as JSON text, so no kit
  // editor is needed.
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'kits', id: 'k1', json, updatedAt: '' }))
  // A loose candle must not count as a combo. It does count in the pieces sold: 1 here and 2 in
  // the kit make the 3 expected below.
  await vender('Vela', 1)
  await responde([[combo, /^Nada se vendió/]])
  await caja.buscador.escanear('ANT-1')
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  await responde([[combo, /^Lo más vendido .*\n• ANTOJO: 1 · \$116\.00$/]])
  // What is in it goes, too: it has to be bought again, and doesn't lie there unsold.
  expect([...(await leerVendidas())].sort()).toEqual([[vela, 3] as const, [cigarros, 1] as const].sort())
  const ultimas = await buscar('LineasVendidas').ultimasVentas({ desde: new Date(), hasta: new Date() })
  expect([ultimas.get(vela), ultimas.get(cigarros)]).toEqual(['', ''])
})

it('tells how customers paid, what was invoiced, bought and spoils, and what a department sold', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { lotes: true },
    articulos: [
      { nombre: 'Crema', precioVenta: 100, stock: 9, nombreDepartamento: 'Lácteos', perecedero: true },
      { nombre: 'Martillo', precioVenta: 50, stock: 9, nombreDepartamento: 'Ferretería' },
    ],
  })
  registrar('ListaProveedores', new ListaProveedores())
  registrar('ListaSucursales', new ListaSucursales())
  // One sale in cash and one by card, so that the questions by form of payment have different
  // figures: 116 for the cream and 58 for the hammer, 174 together with 24 of VAT.
  for (const [nombre, respuesta] of [
    ['Crema', alContado],
    ['Martillo', [['forma-de-pago', { ...SIN_PAGO, formaPagoSat: '04', tipoCobro: 'TARJETA_CREDITO' }]]],
  ] as const) {
    await caja.agregarArticulo(articulo(nombre), 1)
    await Promise.all([caja.cobrarVenta(), responder(...(respuesta as typeof alContado))])
  }
  await ponerLote(articulo('Crema'), 3, { caducaEn: new Date() })
  // The cost of 29 already contains the tax because of `conIva`: two pieces are 58, of which 50
  // are goods and 8 are VAT. The purchase total and the VAT answer both rest on this.
  await obtenerIngresos().crearIngreso(
    {
      idProveedor: '',
      ...SIN_PAPELES,
      aCredito: false,
      conIva: true,
      fecha: new Date(),
      lineas: [{ articulo: articulo('Martillo'), cantidad: 2, costo: 29, iva: 0.16, nota: '' }],
    },
    {} as never,
  )
  const cajon = registrar('ServicioCaja', new ServicioCaja())
  // Both expenses share a category but not a concept, so "gasolina" must find 300 by concept and
  // "transporte" 340 by category.
  await cajon.registrarGasto({ monto: 300, categoria: 'Transporte', concepto: 'Gasolina' })
  await cajon.registrarGasto({ monto: 40, categoria: 'Transporte', concepto: 'Taxi' })
  await responde([
    ['¿cuánto gasté en gasolina?', /: \$300\.00\.\n• Gasolina: \$300\.00$/],
    ['¿cuánto pagué a proveedores?', /^Lo que pagas a un proveedor no es un gasto/],
    ['¿cuánto gasté en transporte?', /: \$340\.00\.\n• Transporte: \$340\.00$/],
    ['¿cuánto vendí en efectivo hoy?', /: \$116\.00 en 1 venta\./],
    ['¿cuánto vendí con tarjeta hoy?', /: \$58\.00 en 1 venta\./],
    ['¿cuánto facturé hoy?', /: \$0\.00 en 0 ventas\./],
    ['¿cuánto vendí de ferretería?', /1 de «ferreteria» .*\$58\.00/],
    ['¿cuánto compré hoy?', /^Compraste \$58\.00 .* 1 ingreso/],
    ['¿cuánto IVA debo?', /: \$24\.00, de \$174\.00 vendidos\.\nEn la mercancía que recibiste: \$8\.00/],
    ['¿qué está por caducar?', /\n• Crema: 3 · /],
  ])
})

it('the owner asks in the evening who was here, which day was the best and what was sold at a loss', async () => {
  const { vender } = await abrirTienda()
  // Sold at 10 with a cost of 30, it gives both figures below: 11.60 taken in with VAT, and a loss
  // of 20 reckoned without it.
  await vender('Cigarros', 1)
  const { empleados, checadas } = registrar('RelojChecador', new RelojChecador())
  // Asked before anybody is on the staff list, since the answer for an empty list can't be had
  // later in this test.
  await responde([
    ['¿qué día vendí más?', /: \$11\.60 en 1 venta$/],
    ['¿qué vendí bajo costo?', /\n• CIGARROS: perdiste \$20\.00$/],
    ['¿quién vino hoy?', 'Aún no hay empleados'],
  ])
  const ana = await empleados.guardar(empleados.nuevo({ nombre: 'Ana' }))
  await empleados.guardar(empleados.nuevo({ nombre: 'Luis' }))
  // Only Ana has an entry for today, and no second one, so she is shown without a time of leaving
  // and Luis is named as having no record.
  await checadas.guardar(checadas.nuevo({ idEmpleado: ana.idUuid, horaEquipo: new Date() }))
  await responde([['¿quién vino hoy?', /\n• Ana: llegó .*, sin salida\nSin registro: Luis\.$/]])
})

it('a conversation outlives the program, until somebody empties it', async () => {
  await abrirTienda()
  const chat = new ControladorDineroIa()
  // Too short to be a question: it is dropped without leaving a message.
  await chat.preguntar('ab')
  expect(chat.mensajes).toEqual([])
  // A second press while the first is being answered asks nothing.
  await Promise.all([chat.preguntar('por cobrar'), chat.preguntar('por cobrar')])
  chat.escribir('¿cuánto ven')
  // A new controller stands for a restart of the program: whatever it knows, it has read from
  // storage. The half-typed sentence must come back as well as the messages.
  const despues = new ControladorDineroIa()
  expect(despues.mensajes.map(({ rol }) => rol)).toEqual(['usuario', 'asistente'])
  expect(despues.pregunta).toBe('¿cuánto ven')
  // What the list of pending screens does when somebody discards it there.
  await plataforma().preferencias.quitar(claveBorrador('/reportes-dinero'))
  // The draft is stored apart from the conversation, so throwing it away must leave the messages
  // untouched.
  expect(new ControladorDineroIa()).toMatchObject({ pregunta: '', mensajes: despues.mensajes })
  chat.vaciar()
  // Checked on a fresh controller, since emptying only what is in memory would bring the old
  // messages back at the next start.
  expect(new ControladorDineroIa().vacio).toBe(true)
})

it('a question that was left before its answer has it when somebody comes back', async () => {
  await abrirTienda()
  const chat = new ControladorDineroIa()
  // Deliberately not awaited, so that the screen closes while the answer is still being worked
  // out.
  const pregunta = chat.preguntar('por cobrar')
  chat.alCerrar()
  await pregunta
  const despues = new ControladorDineroIa()
  // Polled, because the answer needn't be there at the moment the new controller is built. Exactly
  // two messages are allowed, so the question must not turn up twice either.
  await expect.poll(() => despues.mensajes.map(({ rol }) => rol)).toEqual(['usuario', 'asistente'])
  expect(despues).toMatchObject({ ocupado: false, mensajes: chat.mensajes.map(({ texto }) => ({ texto })) })
  despues.vaciar()
  despues.alCerrar()
})

// A minimum decides alone: 5 − (−3) = 8 pieces, however many were sold, and 12 in stock against a
// minimum of 10 orders nothing. Without one, the sales count: 60 sold give 28 for two weeks, less
// 2 in stock makes 26. Of 2 sold, 0.933 less 0.5 leaves 0.433, which stays so by the kilo and
// becomes 1 by the piece. What didn't sell and services are left out.
it('orders up to the minimum, or for two weeks of what was sold', () => {
  const articulo = (idUuid: string, campos: object) => articuloDePrueba({ idUuid, sku: '', ...campos })
  const renglones = proyectarReorden(
    [
      articulo('con minimo', { stockMinimo: 5, stock: -3, precioCompra: 10 }),
      articulo('en su minimo', { stockMinimo: 10, stock: 12 }),
      articulo('se vende', { nombre: 'Pan', sku: 'P1', stock: 2, precioCompra: 2.5 }),
      articulo('por kilo', { stock: 0.5, permiteDecimales: true }),
      articulo('por pieza', { stock: 0.5 }),
      articulo('parado', { stock: 0 }),
      articulo('servicio', { stock: -9, stockMinimo: 4, esServicio: true }),
    ],
    new Map([
      ['con minimo', 900],
      ['se vende', 60],
      ['por kilo', 2],
      ['por pieza', 2],
      ['servicio', 60],
    ]),
  )
  expect(
    renglones.map(({ articulo: { idUuid }, cantidad, urgente, costo }) => [idUuid, cantidad, urgente, costo]),
  ).toEqual([
    ['con minimo', 8, true, 80],
    ['se vende', 26, false, 65],
    ['por pieza', 1, false, 0],
    ['por kilo', 0.433, false, 0],
  ])
  // An article without a code is listed by name alone, one with a code has it in front, and only
  // the urgent line is marked.
  expect(textoPedidoReorden(renglones.slice(0, 2))).toContain('\n- Tornillo × 8 (urgente)\n- P1: Pan × 26')
})

it('what went below its cost is found, without VAT, and so is how much each branch sold', async () => {
  const { vender, articulo } = await abrirTienda()
  await vender('Cigarros', 1)
  await vender('Leche entera 1 L', 1)
  // Both ends are taken after the sales and are practically the same instant, yet the sales must
  // be found: the range counts whole days, not moments.
  const hoy = { desde: new Date(), hasta: new Date() }
  const lineas = buscar('LineasVendidas')
  // The list must have exactly this one entry, so the milk, sold above its cost, may not appear.
  // The loss is 30 − 10 = 20; with the VAT counted as income it would come out as 18.40.
  expect(await lineas.bajoCosto(hoy)).toMatchObject([
    { clave: articulo('Cigarros').idUuid, ventas: 1, perdido: 20 },
  ])
  // The cigarettes sold today may be in the same list, so only the presence of the milk is
  // checked, not its place.
  expect(await lineas.porSucursal(hoy)).toContainEqual({
    articulo: articulo('Leche entera 1 L').idUuid,
    sucursal: '',
    cantidad: 1,
  })
})
