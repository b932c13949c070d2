/*
 * Runs whole sales through a till and checks what each line costs, who has to consent to it and
 * what gets stored. Prices are given as the customer pays them and turned into net ones, so the
 * totals can be read as round figures. Actions that open a window run in `Promise.all` together
 * with `responder`, which answers the windows by name and in order; the action would otherwise
 * wait for an answer. Several tests sell more than once at the same till, so their later steps
 * build on the documents and offers of the earlier ones.
 */
import { describe, expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { obtenerPerfilesTaller } from '#business/customer/ListaPerfilesTaller'
import { SIN_PAGO } from '#business/document/FormaPagoElegida'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { ponerLote } from '#business/goods/pruebas'
import { precioSinIva } from '#business/price/precioConIva'
import { guardarCampana } from '#business/price/pruebas'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { obtenerListaKits } from '#features/catalogue/ListaKits'
import { obtenerListaPrecargas } from '#features/catalogue/ListaPrecargas'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { cancelarVenta } from '#features/sales/changes/cancelarVenta'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { ponerDocumento } from '../abrirDocumento'
import { dejarEnEspera } from '../enEspera'
import { instantaneaNueva } from '../InstantaneaVenta'
import { PestanaVenta } from '../PestanaVenta'
import { abrirCaja, responder } from '../pruebas'
import { type LineaAbierta, lineaLibre } from './lineas'

const efectivo = { ...SIN_PAGO, formaPagoSat: '01', tipoCobro: 'EFECTIVO' }
const alContado: [string, unknown][] = [['forma-de-pago', efectivo]]
const modulos = { promociones: true, lotes: true, niveles_precio_cliente: true, variantes: true }
/**
 * Costs 40 without VAT, which is 46.40 with it: a price paid below that is a sale under cost.
 */
const balata = { nombre: 'Balata', precioVenta: precioSinIva(100), precioCompra: 40, stock: 50 }
const clientes = [{ nombreCliente: 'Taller Ruiz' }, { nombreCliente: 'Ana' }]

/**
 * Opens a till at which Taller Ruiz has the workshop's price level and Ana has none. What a test
 * passes in replaces the defaults here, its own `clientes` included, so such a list still has to
 * contain Taller Ruiz.
 */
async function abrir(tienda: Parameters<typeof abrirCaja>[0]) {
  const abierta = await abrirCaja({ modulos, clientes, ...tienda })
  const perfiles = obtenerPerfilesTaller()
  await perfiles.carga
  const taller = abierta.cliente('Taller Ruiz')
  await perfiles.guardar({ ...perfiles.deCliente(taller), nivelPrecio: 'taller' })
  const elegir = async (nombre: string) => {
    await abierta.caja.seleccionarCliente(abierta.cliente(nombre))
    // The trade price depends on the customer's profile, so totals read before it is there could
    // still be the public ones.
    await abierta.caja.actual.comprador.perfilListo
  }
  /** For all articles; none where it is nothing. */
  const promocion = (valor: number) => guardarCampana('Hoy', { valor, apagada: valor === 0 })
  const totales = () => abierta.caja.actual.totales.total
  return { ...abierta, elegir, promocion, totales }
}

it('a trade price comes and goes with its customer, and a typed one stays', async () => {
  const { caja, articulo, elegir, totales } = await abrir({
    articulos: [balata, { ...balata, nombre: 'Disco' }],
  })
  await caja.agregarArticulo(articulo('Balata'))
  await caja.agregarArticulo(articulo('Disco'))
  // 97 lies below the public 100 and above the workshop's 85, so it would show if the typed price
  // gave way to either.
  await caja.lineas.cambiarPrecio(caja.actual.lineas[1]!, precioSinIva(97))
  const vistos = [totales()]
  for (const nombre of ['Taller Ruiz', 'Ana', 'Taller Ruiz']) {
    await elegir(nombre)
    vistos.push(totales())
  }
  // Somebody switches the module while he is at the counter.
  for (const niveles_precio_cliente of [false, true]) {
    await buscar('ServicioModulos').guardar({ niveles_precio_cliente })
    vistos.push(totales())
  }
  caja.actual.comprador.fijarPublicoGeneral()
  // The typed 97 is in every total; the other line goes between 100 and 85, which makes 197 and
  // 182. Switching the module off has the same effect as choosing a customer without a trade
  // price.
  expect([...vistos, totales()]).toEqual([197, 182, 197, 182, 197, 182, 197])
})

describe('a seller', () => {
  it('needs nobody for the shop’s own offer and trade price, and one consent for less', async () => {
    const { caja, articulo, elegir, promocion, ventas } = await abrir({
      rol: 'VENDEDOR',
      articulos: [balata],
    })
    // Below cost: whoever made the offer knew it.
    for (const oferta of [20, 70]) {
      await promocion(oferta)
      await elegir('Taller Ruiz')
      await caja.agregarArticulo(articulo('Balata'))
      // Only the payment is answered here, though 30 is below the cost of 46.40; a request for
      // consent would leave the sale unfinished.
      await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    }
    expect(ventas.todos.map(({ total }) => total).sort()).toEqual([30, 80])

    await caja.agregarArticulo(articulo('Balata'))
    const linea = caja.actual.lineas[0]!
    // The offer of 70 still runs, so 25 goes below the shop's own 30. Consent is given when the
    // price is typed, and charging then asks for nothing but the payment.
    await Promise.all([caja.lineas.cambiarPrecio(linea, precioSinIva(25)), responder(['autorizacion', true])])
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos.map(({ total }) => total)).toContain(25)
  })

  it('reads no cost where he may not even ask to sell below it', async () => {
    const { caja, articulo } = await abrir({
      rol: 'VENDEDOR',
      articulos: [{ ...balata, precioCompra: 120 }],
    })
    buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'lupita', rol: 'VENDEDOR' })
    await caja.agregarArticulo(articulo('Balata'))
    const cobro = caja.cobrarVenta()
    const aviso = await vi.waitUntil(() => navegador.tope?.nombre === 'aviso' && navegador.tope)
    // The pattern allows nothing between the title and the refusal, so a cost written there would
    // make it fail.
    expect(aviso.argumentos).toMatch(/^Vender BALATA bajo costo\n\nNo tienes facultad/)
    // The sale waits for its notice to be closed; awaiting both leaves no promise running into the
    // next test.
    await Promise.all([cobro, responder(['aviso'])])
  })

  it('sells a template for what the shop has set there, and asks before a part of it goes for that', async () => {
    const { caja, articulo, ventas } = await abrir({
      rol: 'VENDEDOR',
      articulos: [balata, { ...balata, nombre: 'Líquido' }],
    })
    const precargas = obtenerListaPrecargas()
    await precargas.carga
    const linea = (nombre: string, cantidad: number, pagado: number) => ({
      idArticulo: articulo(nombre).idArticulo,
      cantidad,
      precioUnitario: precioSinIva(pagado),
      nombreLinea: '',
    })
    const frenos = await precargas.guardar({
      ...precargas.nuevo(),
      nombrePrecarga: 'Frenos',
      items: [linea('Balata', 2, 85), linea('Líquido', 1, 0)],
    })
    await caja.conjuntos.aplicarPrecarga(frenos)
    await caja.conjuntos.aplicarPrecarga(frenos)
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    // Two sets are 4 × 85 + 2 × 100 = 540, and nobody had to consent.
    expect(ventas.todos.map(({ total }) => total)).toEqual([540])

    // What the customer takes beside it costs what it costs, whichever was first.
    await caja.agregarArticulo(articulo('Balata'))
    await caja.conjuntos.aplicarPrecarga(frenos)
    await caja.agregarArticulo(articulo('Balata'))
    // The second loose piece joins the first at 100 and not the two of the template at 85. The
    // total is 2 × 85 + 100 + 2 × 100 = 470.
    expect(caja.lineas.elegida).toMatchObject({ cantidad: 2, precioUnitario: balata.precioVenta })
    await Promise.all([caja.cobrarVenta(), responder(...alContado)])
    expect(ventas.todos.map(({ total }) => total)).toContain(470)
    // Also after another customer was served meanwhile.
    await caja.conjuntos.aplicarPrecarga(frenos)
    await dejarEnEspera(caja)
    const { idUuid } = ventas.todos.find(({ total }) => total === 270)!
    await ponerDocumento(caja, (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!, 'continuar')
    // A line from a stored document starts as `guardado`. The loose piece is added after the
    // template's price has been recognised again, so that it opens a line of its own: 270 + 100 =
    // 370.
    await expect.poll(() => caja.actual.lineas[0]?.precioFijo).toBe('negocio')
    await caja.agregarArticulo(articulo('Balata'))
    expect(caja.actual.totales.total).toBe(370)

    for (const sobra of [2, 1]) caja.lineas.eliminar(caja.actual.lineas[sobra]!)
    // Two Balatas at 85 are left without their Líquido, so the set isn't complete and its price
    // needs consent. Refused, the sale stays open with its line.
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    expect(caja.actual.lineas).toHaveLength(1)
  })

  it.each<[string, (de: Awaited<ReturnType<typeof abrir>>) => unknown]>([
    ['for ten pieces', ({ caja }) => caja.lineas.cambiarCantidad(caja.actual.lineas[0]!, 1)],
    ['for a workshop', ({ elegir }) => elegir('Ana')],
  ])('keeps no price that was allowed %s once that is over', async (para, terminar) => {
    // Ten pieces cost 80 each and the workshop pays 85, so in both cases 86 is no reduction when
    // it is typed.
    const mayoreo = { precioMayoreo: precioSinIva(80), cantidadMinMayoreo: 10 }
    const abierta = await abrir({ rol: 'VENDEDOR', articulos: [{ ...balata, ...mayoreo }] })
    const { caja, articulo, elegir, ventas } = abierta
    const deTaller = para === 'for a workshop'
    if (deTaller) await elegir('Taller Ruiz')
    await caja.agregarArticulo(articulo('Balata'), deTaller ? 1 : 10)
    // No window is answered here: the price has to be accepted without a question.
    expect(await caja.lineas.cambiarPrecio(caja.actual.lineas[0]!, precioSinIva(86))).toBe(true)
    await terminar(abierta)
    // For one piece, or for Ana, the price is 100 again, which turns the 86 into a reduction.
    // Charging has to compare anew and not rely on what was accepted before.
    await Promise.all([caja.cobrarVenta(), responder(['autorizacion', false])])
    // Refusing stores no sale and leaves no window open.
    expect([ventas.todos.length, navegador.pila]).toEqual([0, []])
  })

  it('adds nothing below its price to what somebody owes, and lets stand what was sold so', async () => {
    const mayoreo = { precioMayoreo: precioSinIva(80), cantidadMinMayoreo: 10 }
    const { caja, articulo, elegir, totales } = await abrir({
      rol: 'VENDEDOR',
      articulos: [
        { ...balata, ...mayoreo },
        { ...balata, nombre: 'Disco' },
      ],
      clientes: [{ nombreCliente: 'Taller Ruiz' }, { nombreCliente: 'Ana', creditoCliente: 2000 }],
    })
    // An administrator sells two Discos at 10, so the note already holds a price far below the
    // list when the seller opens it.
    buscar('RolActual').fijarRol('ADMINISTRADOR')
    await elegir('Ana')
    await caja.agregarArticulo(articulo('Disco'), 2)
    await caja.lineas.cambiarPrecio(caja.actual.lineas[0]!, precioSinIva(10))
    await caja.cambiarFormaPago('CREDITO')
    const preguntas = responder(['tipo-de-venta', true], ['comprobante-credito'])
    const [venta] = await Promise.all([caja.cobrarVenta(), preguntas])
    buscar('RolActual').fijarRol('VENDEDOR')
    await ponerDocumento(caja, venta!, 'credito')
    await caja.agregarArticulo(articulo('Balata'), 10)
    const balatas = () => caja.actual.lineas[1]!
    // Allowed without a question, since ten pieces would cost 80 each; with one piece left the
    // list price is 100.
    expect(await caja.lineas.cambiarPrecio(balatas(), precioSinIva(86))).toBe(true)
    caja.lineas.cambiarCantidad(balatas(), 1)
    // Two Discos at 10 and one Balata at 86.
    expect(totales()).toBe(106)
    const guardar = () => caja.cobro.guardarNotaCredito()
    // Refused, saving gives undefined and leaves the note open, so the same change can be saved
    // again on the next line.
    expect(await Promise.all([guardar(), responder(['autorizacion', false])])).toEqual([undefined, undefined])
    const [cambiada] = await Promise.all([guardar(), responder(['autorizacion', true])])
    expect(cambiada).toMatchObject({
      total: 106,
      cambios: [{ que: 'Bajar precio de BALATA. Lista $100.00 → $86.00' }],
    })
  })

  it('needs somebody to sell a kit below what is in it, as he does for any article', async () => {
    const { caja, articulo, ventas } = await abrir({ rol: 'VENDEDOR', articulos: [balata] })
    await obtenerListaKits().carga
    // Two Balatas cost 80 together: the kit at 90 stays above that, the one at 1 falls below.
    const componentes = [{ id_producto: articulo('Balata').idUuid, cantidad: 2 }]
    await guardarEnEquipo(tx => {
      for (const [id, precio] of [
        ['caro', 90],
        ['regalado', 1],
      ]) {
        const json = JSON.stringify({ id, nombre: id, sku: id, precio, componentes })
        tx.guardar('sync_hecho', { tabla: 'kits', id: String(id), json, updatedAt: '' })
      }
    })
    const vender = async (sku: string, ...antes: [string, unknown][]) => {
      await caja.conjuntos.aplicarKit(caja.conjuntos.kitPorSku(sku)!)
      await Promise.all([
        caja.cobrarVenta(),
        responder(...antes, ...(antes[0]?.[1] === false ? [] : alContado)),
      ])
      expect(navegador.pila).toEqual([])
      // A refused kit is still on the document and would be charged together with the next one.
      caja.limpiarDocumento()
      return ventas.todos.length
    }
    expect(await vender('caro')).toBe(1)
    expect(await vender('regalado', ['autorizacion', false])).toBe(1)
    expect(await vender('regalado', ['autorizacion', true])).toBe(2)
  })
})

it('charges what a label of the scale says, and another one of the same with it', async () => {
  const { caja, totales } = await abrir({
    articulos: [{ nombre: 'Queso', precioVenta: precioSinIva(289), plu: 42, stock: 10, tasaIva: '0' }],
  })
  await buscar('PreferenciasApp').cambiar({ configBascula: { etiqueta: { modo: 'precio' } } })
  // The check digit is worked out from the other twelve, as a scanner would deliver the whole
  // code.
  const escanear = (doce: string) => caja.buscador.escanear(doce + digitoControl(doce))
  // The last five digits are the amount, 25.00 here and 50.50 on the next label, and 42 is the
  // article's `plu`.
  await escanear('200004202500')
  expect(totales()).toBe(25)
  await escanear('200004205050')
  expect(caja.actual.lineas).toHaveLength(1)
  // Both amounts survive being joined on one line: the quantity worked out from them has to be
  // fine enough to give 75.50 again.
  expect(totales()).toBe(75.5)
})

it('another size is chosen in the line, for its own price', async () => {
  const { caja, articulo, totales } = await abrir({ articulos: [balata] })
  const comun = { idProducto: articulo('Balata').idUuid, color: '', stock: 0, nombre: '', codigoBarras: '' }
  const lista = obtenerListaVariantes()
  await lista.carga
  // Has no price of its own and so costs the article's 100; the other size brings 130.
  const chica = await lista.guardar({ ...comun, idUuid: nuevoUuid(), talla: 'CH', sku: '' })
  const grande = {
    ...comun,
    idUuid: nuevoUuid(),
    talla: 'G',
    sku: 'B-G',
    precio: precioSinIva(130),
    costo: 60,
  }
  await lista.guardar(grande)
  await caja.agregarArticulo(articulo('Balata'), 2, { variante: chica })
  expect(totales()).toBe(200)
  const [linea] = caja.actual.lineas
  const cambiar = (cual: LineaAbierta, ...respuestas: [string, unknown][]) =>
    Promise.all([caja.lineas.cambiarVariante(cual), responder(...respuestas)])
  // The first answer picks the size, the second says how many of the two pieces change.
  await cambiar(linea!, ['dialogo', grande], ['dialogo', 1])
  // The changed piece keeps the key of the line, and the rest goes on to a new one: 130 + 100 =
  // 230.
  expect(caja.actual.lineas).toMatchObject([
    { clave: linea!.clave, tallaVariante: 'G', sku: 'B-G', costoVariante: 60, cantidad: 1 },
    { tallaVariante: 'CH', cantidad: 1 },
  ])
  expect(totales()).toBe(230)
  // With a single piece there is no question of how many. It joins the line that already has this
  // size, 2 × 130 = 260.
  await cambiar(caja.actual.lineas[1]!, ['dialogo', grande])
  expect(caja.actual.lineas).toMatchObject([{ tallaVariante: 'G', cantidad: 2 }])
  expect(totales()).toBe(260)
  // What was typed for the size before isn't the price of this one.
  caja.limpiarDocumento()
  await caja.agregarArticulo(articulo('Balata'), 1, { variante: chica })
  await caja.lineas.cambiarPrecio(caja.actual.lineas[0]!, precioSinIva(90))
  await cambiar(caja.actual.lineas[0]!, ['dialogo', grande])
  expect(totales()).toBe(130)
})

it('a quote keeps the price that was promised; one that is still today’s follows the quantity', async () => {
  const mayoreo = { precioMayoreo: precioSinIva(80), cantidadMinMayoreo: 10 }
  const { caja, articulo, promocion, totales } = await abrir({ articulos: [{ ...balata, ...mayoreo }] })
  const cotizar = async () => {
    await caja.agregarArticulo(articulo('Balata'), 9)
    return (await caja.cobro.accionCotizar())!
  }
  const continuar = async (cotizacion: Awaited<ReturnType<typeof cotizar>>) => {
    await ponerDocumento(caja, cotizacion, 'continuar')
    // Until the stored price has been compared with today's it is `guardado`, and adding a piece
    // before that would not show which of the two it follows.
    await expect.poll(() => caja.actual.lineas[0]?.precioFijo).not.toBe('guardado')
    caja.lineas.incrementar(caja.actual.lineas[0]!)
    return totales()
  }
  const deHoy = await cotizar()
  await promocion(10)
  const conOferta = await cotizar()
  await promocion(0)
  // The quoted 100 is still today's price, so the tenth piece brings the wholesale price: 10 × 80.
  expect(await continuar(deHoy)).toBe(800)
  caja.limpiarDocumento()
  // The quoted 90 came from an offer that has ended. It stays as promised, 10 × 90, although ten
  // pieces would now cost 80 each.
  expect(await continuar(conOferta)).toBe(900)
})

it('food that was sold without VAT before it had a rate of its own costs the same when there is more of it', async () => {
  const { caja, articulo, totales } = await abrir({
    articulos: [{ nombre: 'Lenteja', precioVenta: 378, stock: 50, tasaIva: '0' }],
  })
  const { idArticulo } = articulo('Lenteja')
  // Carries the article's number but no VAT rate, like a line stored before the article had one.
  const linea = { ...lineaLibre('Lenteja', 3, 378), idArticulo }
  caja.ponerPestana(new PestanaVenta({ ...instantaneaNueva(), aplicaIva: false, lineas: [linea] }))
  await expect.poll(() => caja.actual.lineas[0]?.precioFijo).not.toBe('guardado')
  caja.lineas.incrementar(caja.actual.lineas[0]!)
  // The fourth piece must cost 378 like the three before it; VAT worked into the price anew would
  // change all four.
  expect(totales()).toBe(4 * 378)
})

it('batches are shared out over all of a ticket and the next one, and get back what was theirs', async () => {
  const { caja, articulo } = await abrir({ articulos: [{ ...balata, stock: 12 }] })
  const lotes: Record<string, string> = {}
  for (const [nombre, existencia] of [
    ['a', 4],
    ['b', 8],
  ] as const) {
    // The quantity doubles as the day in January, which makes the batch of 4 the older one, to be
    // used up first.
    const fechaEntrada = new Date(2026, 0, existencia)
    const lote = await ponerLote(articulo('Balata'), existencia, { costoUnitario: 40, fechaEntrada })
    lotes[lote.idUuid] = nombre
  }
  const quedan = () => Object.keys(lotes).map(uuid => obtenerLotes().porUuid(uuid)!.existencia)
  const partes = () => caja.actual.lineas.map(({ idLote = '', cantidad }) => `${cantidad} ${lotes[idLote]}`)
  const cobrar = async () => (await Promise.all([caja.cobrarVenta(), responder(...alContado)]))[0]!

  for (let vez = 0; vez < 6; vez++) await caja.agregarArticulo(articulo('Balata'))
  caja.nuevaPestana()
  await caja.agregarArticulo(articulo('Balata'), 5)
  // Each ticket shares out the batches as if it were alone, so both count on the 4 of the older
  // one until one of them is charged.
  expect(caja.pestanas.map(({ lineas }) => lineas.map(l => `${l.cantidad} ${lotes[l.idLote!]}`))).toEqual([
    ['4 a', '2 b'],
    ['4 a', '1 b'],
  ])
  const segunda = await cobrar()
  // The second ticket is charged first and takes 4 of a and 1 of b.
  expect(quedan()).toEqual([0, 7])
  const primera = await cobrar()
  // Batch a is empty by now, so all six pieces of the first ticket come out of b, 7 - 6 = 1,
  // whatever its lines said before.
  expect([quedan(), articulo('Balata').stock, partes()]).toEqual([[0, 1], 1, []])

  for (const venta of [segunda, primera]) {
    const guardada = (await buscar('ServicioVentas').cargarVentaLocal(venta.idUuid))!
    await cancelarVenta(guardada, {} as Permiso<'acc.ventas.cancelar'>)
  }
  // Each cancelled sale returns what it really took, 4 and 1 for one and 6 of b for the other,
  // which restores both batches and the stock.
  expect([quedan(), articulo('Balata').stock]).toEqual([[4, 8], 12])
})

it('a workshop pays what the part’s own sheet says, and never less than it cost', async () => {
  const { caja, articulo, elegir, totales } = await abrir({
    articulos: [balata, { ...balata, nombre: 'Disco' }],
  })
  const refacciones = obtenerRefacciones()
  // The sheets are loaded first, because the change is made from the article's sheet.
  await refacciones.fichas.carga
  const ponerPrecio = (nombre: string, pagado: number) =>
    registrarOperacion({
      tipo: 'articulo.actualizar',
      descripcion: nombre,
      ...refacciones.cambioFicha(articulo(nombre), { precio_taller: precioSinIva(pagado) }),
    })
  await ponerPrecio('Balata', 73)
  await ponerPrecio('Disco', 30)
  await elegir('Taller Ruiz')
  await caja.agregarArticulo(articulo('Balata'))
  // The sheet's 73 takes the place of the 85 that the workshop's level would give.
  expect(totales()).toBe(73)
  await caja.agregarArticulo(articulo('Disco'))
  // $40 without VAT is what it cost.
  expect(totales()).toBe(73 + 46.4)
})
