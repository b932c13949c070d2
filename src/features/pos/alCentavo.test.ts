/*
 * Sells a run of random tickets through the till and checks that each amount survives the whole
 * way from screen to second station. One seeded generator first makes the catalogue and then, sale
 * by sale, fills the ticket, picks the payment and charges it. The figures read from the screen
 * just before charging are the yardstick: the stored record, the ticket text, some PDFs and the
 * outgoing rows are compared with them. The rows gathered from all sales are at last written into
 * another till, whose records and tickets have to give the same figures again.
 */
import { expect, it } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { cifrasVistas } from '#business/document/cifrasVistas'
import { cobradoEn } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { ivaPagado } from '#business/document/desglose'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import type { LineaDocumento } from '#business/document/LineaDocumento'
import { baseGravada, importesDeLineas, ivaGuardado } from '#business/document/totales'
import type { ModoRegla } from '#business/price/Promocion'
import { precioSinIva } from '#business/price/precioConIva'
import { guardarCampana } from '#business/price/pruebas'
import { redondear2 } from '#data/database/valores'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { EleccionPago } from '#features/card-terminal/EleccionPago'
import { pdfTicketVenta } from '#features/documents/pdfTicketVenta'
import { leerPdf } from '#features/documents/pruebas'
import { leerBloque } from '#features/printing/pruebas'
import { ticketTexto } from '#features/printing/ticketTexto'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { recibirVentas } from '#features/sales/recibirVentas'
import { documentoDesdeVentaLocal } from '#features/sales/ventaGuardada'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import type { ControladorVenta } from './ControladorVenta'
import { abrirCaja, responder } from './pruebas'

/** `CUANTAS_VENTAS=20000 SEMILLA_VENTAS=7 npx vitest run alCentavo` tries others, and as many as one has time for. */
const CUANTAS = Number(process.env.CUANTAS_VENTAS ?? 25)
/**
 * The number of products and sales drawn before a given sale doesn't depend on how many are asked
 * for, so “sale 12 of” a seed is the same sale in a run of 25 and in one of 20000.
 */
const SEMILLA = Number(process.env.SEMILLA_VENTAS ?? 20261230)
/** How many of them are also drawn as a PDF, which takes longest. */
const CADA_PDF = Math.max(6, Math.round(CUANTAS / 100))

/** Always the same numbers: a sale that fails can be looked at again. */
function crearAzar(semilla: number) {
  // This one number is the whole state. All draws share it, so one draw more or less anywhere
  // changes every sale after it.
  let estado = semilla
  const azar = () => {
    // `Math.imul` keeps the low 32 bits of the product, where a plain multiplication would lose
    // them to rounding, and `>>> 0` makes the result unsigned. What is returned is therefore at
    // least 0 and below 1.
    estado = (Math.imul(estado, 1664525) + 1013904223) >>> 0
    return estado / 2 ** 32
  }
  return {
    // The index stays below the length because a draw never reaches 1. The list must not be empty,
    // or the `!` hides an undefined.
    de: <T>(lista: readonly T[]): T => lista[Math.floor(azar() * lista.length)]!,
    entero: (hasta: number) => Math.floor(azar() * hasta),
    uno: (cada: number) => azar() * cada < 1,
    // Rounds up to whole cents: a draw of 0.50001 with a limit of 60 gives 30.01. Zero comes out
    // only when the draw itself is 0.
    precio: (hasta: number) => Math.ceil(azar() * hasta * 100) / 100,
  }
}
type Azar = ReturnType<typeof crearAzar>

/**
 * Builds the VAT fields of a document whose VAT is a given amount and no longer follows from the
 * rates of its lines. The total has to be the lines plus that very amount.
 */
const ivaJunto = (lineas: readonly LineaDocumento[], ivaMonto: number) => {
  const total = redondear2(suma(importesDeLineas(lineas)) + ivaMonto)
  return ivaGuardado(lineas, { ivaMonto, ivaPorcentaje: 16, descuentoMonto: 0, total })
}

/**
 * Rounds once, after adding: 0.1 + 0.2 is 0.30000000000000004 in binary, and `toBe` would take
 * that for another amount than 0.3.
 */
const suma = (montos: readonly number[]) => redondear2(montos.reduce((total, monto) => total + monto, 0))

async function llenar(azar: Azar, caja: ControladorVenta, articulos: readonly Articulo[]) {
  const { actual: pestana, lineas } = caja
  // One to six rounds. There may be fewer lines than rounds, since the same article can be drawn
  // twice.
  for (let n = 1 + azar.entero(6); n > 0; n--) {
    if (azar.uno(8)) {
      lineas.agregarLineaLibre('Flete', 1 + azar.entero(3), azar.precio(azar.uno(4) ? 150_000 : 300))
      continue
    }
    // A third of the quantities have up to three decimals, from 0.001 to 5, where rounding is
    // hardest. The others are whole, from 1 to 15, and so fall on both sides of the wholesale
    // limit of 6.
    await caja.agregarArticulo(
      azar.de(articulos),
      azar.uno(3) ? (1 + azar.entero(5000)) / 1000 : 1 + azar.entero(15),
    )
    // Typed with VAT or without.
    const precio = azar.precio(500)
    // Changes whatever line is last. That needn't be the article just added, which may have raised
    // the quantity of an earlier line.
    if (azar.uno(6))
      await lineas.cambiarPrecio(lineas.todas.at(-1)!, azar.uno(3) ? precio : precioSinIva(precio))
  }
  // Measured before the VAT may be switched off below. Without any taxed goods there is nothing
  // that a joined VAT amount could belong to.
  const gravado = baseGravada(pestana.lineas)
  if (azar.uno(5)) pestana.cambiarIva(false)
  // Notes with VAT and without it that were joined, before each line had a rate of its own.
  else if (gravado > 0 && azar.uno(6))
    pestana.restaurar({
      ...pestana.instantanea,
      ...ivaJunto(pestana.lineas, redondear2(gravado * azar.de([0.11, 0.04, 0.157]))),
    })
  // Comes last because it is a share of the total, which the prices and the VAT above still
  // change. The field takes text, as if typed.
  if (azar.uno(4))
    pestana.fijarDescuento(redondear2(pestana.totales.total * azar.de([0.03, 0.1, 0.5])).toFixed(2))
}

function pagar(azar: Azar, total: number): FormaPagoElegida {
  const eleccion = new EleccionPago({ total })
  // Pays a part first and then the rest. The form chosen below then applies to that rest, so mixed
  // payments come up too.
  if (total > 2 && azar.uno(3)) {
    eleccion.recibir(String(redondear2(total * azar.de([0.2, 0.5, 0.77]))))
    eleccion.pagarResto()
  }
  if (azar.uno(2)) eleccion.elegir(azar.de(['03', '03D', '04', '28']))
  eleccion.escribirVoucher('1234')
  return eleccion.confirmar()!
}

/** All amounts of a sale, as the till shows them before it is one. */
function enPantalla({ actual: { lineas, totales } }: ControladorVenta) {
  const { subtotal, iva, descuento, total } = totales
  // Subtotal plus VAT minus discount has to be the total to the cent, before anything is stored.
  expect(suma([subtotal, iva, -descuento])).toBe(total)
  const { importes, conIva } = cifrasVistas(lineas, { subtotal, ivaMonto: iva })
  expect(suma(importes)).toBe(conIva ? suma([subtotal, iva]) : subtotal)
  const documento = { items: lineas, subtotal, ivaMonto: iva, ivaPorcentaje: totales.tasaIva, total }
  return {
    importes,
    subtotal,
    iva,
    descuento,
    total,
    pagado: ivaPagado({ ...documento, descuentoMonto: descuento }),
  }
}
type Cifras = ReturnType<typeof enPantalla>

const cifras = (venta: DetalleVenta): Cifras => ({
  importes: cifrasVistas(venta.items, venta).importes,
  subtotal: venta.subtotal,
  iva: venta.ivaMonto,
  descuento: venta.descuentoMonto,
  total: venta.total,
  pagado: ivaPagado(venta),
})

/** What the customer reads: the last amount of each line of the roll, below the heads of its columns. */
function enTicket(venta: DetalleVenta) {
  // Works on the text of the roll. If no line ended in the heading, `findIndex` would give -1 and
  // `slice` would keep just the last line, so the comparison fails rather than passing on nothing.
  const renglones = ticketTexto(venta, buscar('PreferenciasApp')).map(leerBloque)
  const cabeza = renglones.findIndex(renglon => renglon.endsWith('IMPORTE'))
  // On narrow paper an amount may have a line to itself.
  return renglones.slice(cabeza).flatMap(renglon => /(?:^| )(\$[\d.,]+)$/.exec(renglon)?.[1] ?? [])
}

/** With a discount its VAT is that of what is left to pay. */
function totalesImpresos({ subtotal, iva, descuento, total, pagado }: Cifras): number[] {
  // The order is that of the paper. With subtotal 100, VAT 16 and discount 11.60, of which 14.40
  // is the VAT still paid, it gives 116, 11.60, 90, 14.40 and 104.40. In both forms with VAT the
  // amount before tax stands third from the end, which the PDF check relies on.
  if (!iva) return [subtotal, ...(descuento ? [descuento] : []), total]
  if (!descuento) return [subtotal, iva, total]
  return [redondear2(subtotal + iva), descuento, redondear2(total - pagado), pagado, total]
}

const impresas = (pantalla: Cifras) =>
  [...pantalla.importes, ...totalesImpresos(pantalla)].map(monto => formatearDinero(monto))

/**
 * Cash has to stay first: the check of the drawer takes the first of the three.
 */
const partes = (venta: DetalleVenta) =>
  (['EFECTIVO', 'TARJETA', 'TRANSFERENCIA'] as const).map(forma => cobradoEn(venta, forma))

/**
 * Needs the articles as the till knows them, for their ids. Numbers 3 and 7 are exempt from VAT
 * while 4, 8 and 9 carry 16 %, so promotions meet both kinds.
 */
async function crearPromociones(articulos: readonly Articulo[]) {
  const producto = (n: number) => articulos[n]!.idUuid
  const regla = (n: number, modo: ModoRegla, valor: number) => ({
    id: `r${n}`,
    idProducto: producto(n),
    modo,
    valor,
  })
  await guardarCampana('Tres', { reglas: [regla(3, 'precioFijo', 12.35), regla(4, 'porcentaje', 33)] })
  const alcance = 'productos'
  await guardarCampana('Buen Fin', { valor: 7, alcance, idsProductos: [producto(7), producto(8)] })
  await guardarCampana('Menos', { tipo: 'monto', valor: 1.5, alcance, idsProductos: [producto(9)] })
}

it(`${CUANTAS} sales are the same to the cent on screen, in the record, on paper, in the cloud and on another station`, async () => {
  const azar = crearAzar(SEMILLA)
  const articulos = Array.from({ length: 40 }, (_, n) => ({
    nombre: `Articulo ${n}`,
    stock: 1e9,
    precioVenta: n % 4 ? precioSinIva(azar.precio(n % 3 ? 60 : 20_000)) : azar.precio(400),
    tasaIva: (['16', '16', '0', 'exento'] as const)[n % 4],
    ...(n % 5 === 0 && { precioMayoreo: precioSinIva(azar.precio(50)), cantidadMinMayoreo: 6 }),
  }))
  const { caja, articulo, base } = await abrirCaja({ articulos, modulos: { promociones: true } })
  const enLista = articulos.map(({ nombre }) => articulo(nombre))
  await crearPromociones(enLista)

  const hechas: { uuid: string; pantalla: Cifras; cobrado: number[]; ticket: string[] }[] = []
  const nube: CambioFila[] = []
  for (let n = 0; n < CUANTAS; n++) {
    await llenar(azar, caja, enLista)
    const pantalla = enPantalla(caja)
    const pago = pagar(azar, pantalla.total)
    // Charging waits for the answer about the payment, so both have to run side by side. Awaiting
    // the sale first would never end.
    const [venta] = await Promise.all([caja.cobrarVenta(), responder(['forma-de-pago', pago])])
    const uuid = venta!.idUuid
    const caso = `sale ${n} of ${SEMILLA}`

    const [guardada] = await base.consultar('SELECT * FROM venta_local WHERE localId = ?', [uuid])
    const registro = documentoDesdeVentaLocal(guardada!)
    expect(cifras(registro), caso).toEqual(pantalla)
    const cobrado = partes(registro)
    expect(suma(cobrado), caso).toBe(pantalla.total)

    const ticket = enTicket(registro)
    expect(ticket, caso).toEqual(impresas(pantalla))
    // With 25 sales this is each sixth one: 0, 6, 12, 18 and 24.
    if (n % CADA_PDF === 0) {
      const [pagina] = await leerPdf(await pdfTicketVenta(registro, { ancho: 80 }))
      const renglones = pagina!.texto.split('\n')
      expect(renglones, caso).toContain(
        `Subtotal  ${formatearDinero(totalesImpresos(pantalla).at(pantalla.iva ? -3 : 0)!)}`,
      )
      expect(renglones, caso).toContain(`TOTAL  ${formatearDinero(pantalla.total)}`)
    }

    // The newest entry is that of the sale just charged. Its first row is the header, and the
    // others are the lines.
    const [entrada] = await base.consultar('SELECT payloadJson FROM outbox ORDER BY id DESC LIMIT 1')
    const { filas } = JSON.parse(String(entrada!.payloadJson)) as { filas: CambioFila[] }
    const [cabecera, ...detalle] = filas
    expect(cabecera!.campos.total, caso).toBe(pantalla.total)
    // The amounts of the rows carry VAT but not the discount, which is why they add up to subtotal
    // and VAT and not to the total.
    expect(suma(detalle.map(({ campos }) => Number(campos.importe))), caso).toBe(
      suma([pantalla.subtotal, pantalla.iva]),
    )
    nube.push(...filas)
    hechas.push({ uuid, pantalla, cobrado, ticket })
  }
  const cajon = new ServicioCaja()
  await cajon.lectura
  const dia = cajon.resumen(new Date())
  expect([dia.documentos, dia.contado]).toEqual([CUANTAS, suma(hechas.map(({ pantalla }) => pantalla.total))])
  // What the drawer still has to hand over is the cash part alone, the first of the three.
  expect(dia.pendiente).toBe(suma(hechas.map(({ cobrado }) => cobrado[0]!)))

  // The cloud gives rows in the order of their ids.
  nube.sort((a, b) => (a.id < b.id ? -1 : 1))
  // Starts with neither the articles nor the folder of the first till, so what it shows of a sale
  // has to come out of the rows.
  const otra = await abrirCaja()
  // Sorted by id, the lines of a sale may come before its header or in another batch of 5000, and
  // still have to find each other.
  for (let i = 0; i < nube.length; i += 5000)
    await guardarDeNube(nube.slice(i, i + 5000), (tx, filas) =>
      escribirFilas(tx, filas, { ventas: recibirVentas }),
    )
  await otra.ventas.recargar()
  for (const [n, { uuid, pantalla, cobrado, ticket }] of hechas.entries()) {
    const vista = (await buscar('ServicioVentas').cargarVentaLocal(uuid))!
    expect([cifras(vista), partes(vista), enTicket(vista)], `sale ${n} of ${SEMILLA}`).toEqual([
      pantalla,
      cobrado,
      ticket,
    ])
  }
}, 3_600_000)
