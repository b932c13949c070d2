/*
 * Turns one sale into the PDF bytes of its ticket. The sale first goes through comoSeLee, and each
 * section builder then makes its own array of layout pieces from that result, empty where a
 * section has nothing to print. pdfTicketVenta spreads these arrays into one body in printing
 * order and hands it to the paper engine. The builders keep no shared state beyond the constants
 * here; widths, scale and pictures reach them as arguments.
 */
import { creditoRestante } from '#business/customer/Cliente'
import { type AbonoVenta, estaAnulado } from '#business/document/AbonoVenta'
import { cifrasVistas } from '#business/document/cifrasVistas'
import { cobradoAlVender, pagosDespues, textoFormaPago } from '#business/document/cobros'
import { comoSeLee } from '#business/document/comoSeLee'
import {
  compradorEnPapel,
  type DetalleVenta,
  esCredito,
  estaCancelada,
} from '#business/document/DocumentoVenta'
import { desgloseDocumento } from '#business/document/desglose'
import { anticipoDe, renglonesAnticipo } from '#business/document/EncargoVenta'
import { resumenEnvasesCliente } from '#business/document/envases'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { leerPieCotizacion, tienePie } from '#business/document/PieCotizacion'
import {
  detallesMovimiento,
  faltaIva,
  fechaDocumento,
  fechaHoraDocumento,
  importeMovimiento,
  lineaMovimiento,
  nombreLineaConDetalle,
  notaCoberturaFactura,
  renglonesCambio,
} from '#business/document/textosDocumento'
import { type AnchoPapel, formatoRollo, logoNegocioPdf, temaTicket } from '#business/paper/base'
import type { ImagenPdf } from '#business/paper/imagenes'
import { tamanoQueCabe } from '#business/paper/medidas'
import { documento as documentoPdf, type Pieza, paginaUnica } from '#business/paper/motor'
import { listaIncluye } from '#business/paper/partidas'
import { anchosPorPeso, caja, centrado, colores, espacio, PIZARRA, renglon } from '#business/paper/piezas'
import { divisor, empresa } from '#business/paper/rollo'
import { lugarDe } from '#data/settings/sucursalParaOperar'
import { cobroEnPapel } from '#features/accounts/traspaso'
import { buscarOpcional } from '#registry'
import { cantidadPesada, formatearDinero } from '#ui/text/formato'
import { fotosDePartidas } from './fotosDePartidas'

interface OpcionesTicket {
  /** Of the printer, where missing. */
  ancho?: AnchoPapel
  /**
   * Also decides the paper: with pictures the ticket is split into pages, without them it is one
   * long page.
   */
  conImagenes?: boolean
}

const NEGRO = 'black'
const GRIS = '#616161'
const GRIS_CODIGO = '#424242'
/** Pale enough to stay white on a thermal printer at its darkest, where a darker one would swallow its text. */
const BANDA = '#E8E8E8'

/** Between the parts of it and the line that parts them. */
const AIRE = 8

/** How much more the customer may buy on credit; nothing where that isn't known. */
export function creditoDeCliente({ idCliente }: DetalleVenta): number | undefined {
  // A sale with no customer number, a registry without the customer list and a number that isn't
  // in it all end as undefined.
  const cliente = idCliente && buscarOpcional('ListaClientes')?.porNumero(idCliente)
  // A negative remainder reads as 0, so the ticket never shows negative credit.
  return cliente ? Math.max(0, creditoRestante(cliente)) : undefined
}

function titulo(venta: DetalleVenta): Pieza[] {
  if (!esCredito(venta)) return [centrado(`TICKET ${venta.tipoDocumento}`, 14, true)]
  const restante = creditoDeCliente(venta)
  // Zero and undefined differ here: a customer with nothing left still gets the line with a zero
  // amount, and the line is dropped only where the credit isn't known. A truthiness test would
  // lose the first case.
  return [
    centrado('COMPROBANTE', 14, true),
    centrado('COMPRA A CREDITO', 13, true),
    ...(restante === undefined
      ? []
      : [espacio(4), centrado(`CREDITO RESTANTE: ${formatearDinero(restante)}`, 11, true)]),
  ]
}

/** Never the description: what the cashier writes there is for the shop alone. */
function campos(venta: DetalleVenta, escala: number): Pieza[] {
  const sucursal = lugarDe(venta.idSucursal)
  const valores = [
    ['Folio', venta.folio],
    ...(sucursal ? [['Sucursal', sucursal] as const] : []),
    ['Cliente', compradorEnPapel(venta)],
    ['Forma pago', textoFormaPago(venta)],
    ['Estado cobro', cobroEnPapel(venta)],
    ['Fecha', fechaHoraDocumento(venta.fechaDocumento)],
    ...(venta.vence ? [['Vence', fechaDocumento(venta.vence)] as const] : []),
  ] as const
  // The label column grows with the roll's scale and the value takes the rest, so a long customer
  // name wraps beside its label.
  return valores.map(([etiqueta, valor]) => ({
    columns: [
      { text: `${etiqueta}:`, bold: true, width: 92 * escala },
      { text: valor, width: '*' },
    ],
    fontSize: 8,
    margin: [0, 0, 0, 3],
  }))
}

/**
 * Relative widths of code, quantity, unit price and amount, not points. They add up to 210, so the
 * code gets 60/210 of the row.
 */
const PESOS = [60, 34, 58, 58]

function partidas(venta: DetalleVenta, fotos: ReadonlyMap<number, ImagenPdf>, ancho: number): Pieza[] {
  // The room for text in a column: its share of the row less 4, which covers the padding of 1 on
  // both sides and leaves some slack. With a width of 210 the code column gives 60 - 4 = 56.
  const anchoDe = (peso: number) => (ancho * peso) / PESOS.reduce((a, b) => a + b) - 4
  // Unit price and amount both weigh 58, so one width serves to measure both. Give them different
  // weights and each needs its own.
  const columna = anchoDe(PESOS[2]!)
  const { items: lineas } = venta
  // Both arrays are read by the position of the line, so they must keep the order of the items.
  const { precios, importes: montos, sinIva } = cifrasVistas(lineas, venta)
  const unitarios = precios.map(precio => formatearDinero(precio))
  const importes = montos.map(importe => formatearDinero(importe))
  // A broken amount is soon misread.
  const tamanoImporte = tamanoQueCabe(importes, columna, 9)
  // One size for the whole column, so the rows look alike. The limit passed is 8 or the size of
  // the amounts, whichever is less: amounts at 9 give a limit of 8, amounts at 7 give 7.
  const tamanoUnitario = tamanoQueCabe(unitarios, columna, Math.min(8, tamanoImporte))
  // The header and each item are separate tables of one row. They line up only because they all
  // share these weights and this padding at the sides.
  const fila = (celdas: [Pieza, Pieza, Pieza, Pieza], vertical: number): Pieza => ({
    table: { widths: anchosPorPeso(PESOS), body: [celdas] },
    layout: {
      hLineWidth: () => 0,
      vLineWidth: () => 0,
      paddingLeft: () => 1,
      paddingRight: () => 1,
      paddingTop: () => vertical,
      paddingBottom: () => vertical,
    },
  })
  const encabezado = (text: string, alignment: 'left' | 'center' | 'right'): Pieza => ({
    text,
    alignment,
    fontSize: 6.5,
    bold: true,
    fillColor: BANDA,
  })
  const articulo = (linea: LineaDocumento, i: number): Pieza => {
    // Pictures are keyed by the position in the items, not by product, so the map must come from
    // the same list in the same order.
    const foto = fotos.get(i)
    const codigo = codigoDeLinea(linea)
    // Measured from 8 downwards. A code that fits at 7 stays in its column at 7; one that would
    // need 6 goes above the row at 8, and its cell stays empty so that the other columns keep
    // their place.
    const tamanoCodigo = tamanoQueCabe([codigo], anchoDe(PESOS[0]!), 8)
    // On a narrow ticket a barcode has a line of its own: half of it is no code.
    const cabe = tamanoCodigo >= 6.5
    const cantidad = cantidadPesada(linea.cantidad)
    // Keeps the picture, name and figures of an item together where the ticket is split into
    // pages.
    return {
      unbreakable: true,
      stack: [
        caja(
          [
            ...(foto ? [{ image: foto, fit: [48, 48], margin: [3, 3, 3, 6] } as Pieza] : []),
            { text: nombreLineaConDetalle(linea), fontSize: 9 },
            ...listaIncluye(linea, { tamano: 8, color: NEGRO }),
            ...(cabe ? [] : [{ text: codigo, fontSize: 8, color: GRIS_CODIGO }]),
            fila(
              [
                { text: cabe ? codigo : '', fontSize: cabe ? tamanoCodigo : 8, color: GRIS_CODIGO },
                {
                  text: cantidad,
                  // "12.375" in two lines is 12.37.
                  fontSize: tamanoQueCabe([cantidad], anchoDe(PESOS[1]!), 9),
                  alignment: 'center',
                },
                { text: unitarios[i]!, fontSize: tamanoUnitario, alignment: 'right' },
                { text: importes[i]!, fontSize: tamanoImporte, bold: true, alignment: 'right' },
              ],
              1,
            ),
          ],
          {
            margen: [0, 4, 0, 3],
            borde: { grosor: 0.5, color: '#424242', lados: [false, false, false, i < lineas.length - 1] },
          },
        ),
      ],
    }
  }
  return [
    fila(
      [
        encabezado('SKU', 'left'),
        encabezado('CANT', 'center'),
        encabezado(sinIva ? 'P.UNIT. S/IVA' : 'P. UNIT.', 'right'),
        encabezado(sinIva ? 'IMP. S/IVA' : 'IMPORTE', 'right'),
      ],
      3,
    ),
    ...lineas.map(articulo),
  ]
}

/**
 * The rows of the breakdown hold numbers and are formatted here, while those of the advance and
 * the change already come as text. They stand below the total because they tell how it was
 * settled.
 */
function totales(venta: DetalleVenta): Pieza[] {
  return [
    ...desgloseDocumento(venta).map(([etiqueta, monto]) =>
      renglon(etiqueta, formatearDinero(monto), { fontSize: 10 }),
    ),
    ...(faltaIva(venta) ? [espacio(4), { text: 'PRECIOS SIN IVA', bold: true, fontSize: 10 } as Pieza] : []),
    espacio(6),
    renglon('TOTAL', formatearDinero(venta.total), { bold: true, fontSize: 14 }),
    ...[...renglonesAnticipo(venta), ...renglonesCambio(venta)].map(([etiqueta, importe]) =>
      renglon(etiqueta, importe, { fontSize: 10 }),
    ),
  ]
}

interface OpcionesPagos {
  /** Larger there, and without what only the shop looks up: the terminal's folio, a balance that no payment explains. */
  enHoja?: boolean
}

const escalaPagos = ({ enHoja }: OpcionesPagos) => (enHoja ? 1.1 : 1)

/**
 * Takes the position after sorting, from 0, and prints it from 1. A cancelled payment stays in the
 * list with its amount struck through, so the numbering has no gaps.
 */
function movimiento(abono: AbonoVenta, i: number, opciones: OpcionesPagos): Pieza {
  const escala = escalaPagos(opciones)
  const conTerminal = !opciones.enHoja
  return {
    margin: [0, 3, 0, 0],
    stack: [
      {
        columns: [
          // The time stays on one line.
          {
            text: lineaMovimiento(abono, i + 1, { conTerminal }).replace(/ ([ap]\.) m\./, '\u00A0$1\u00A0m.'),
            width: '*',
          },
          {
            text: importeMovimiento(abono),
            width: 'auto',
            noWrap: true,
            bold: true,
            decoration: estaAnulado(abono) ? 'lineThrough' : undefined,
          },
        ],
        columnGap: 6,
        fontSize: 8 * escala,
      },
      ...detallesMovimiento(abono).map(
        (text): Pieza => ({ text, fontSize: 7.5 * escala, color: GRIS, margin: [4, 1, 0, 0] }),
      ),
    ],
  }
}

/** What was paid on the sale, and what is left to pay. */
export function pagos(venta: DetalleVenta, opciones: OpcionesPagos = {}): Pieza[] {
  const escala = escalaPagos(opciones)
  const { total, saldoPendiente } = venta
  const abonos = pagosDespues(venta)
  // A sale that isn't on credit and has no later payments gets no history at all; one on credit
  // gets it even when empty, since its balance matters.
  if (abonos.length === 0 && !esCredito(venta)) return []
  // A payment without a date counts as made now, which puts it after those already dated in the
  // past.
  const hora = ({ fechaAbono }: AbonoVenta) => fechaAbono?.getTime() ?? Date.now()
  const anticipo = anticipoDe(venta)
  const alComprar = cobradoAlVender(venta)
  // A cancelled sale is owed no longer, and nobody has paid it.
  const aplicado = estaCancelada(venta) ? 0 : total - anticipo - alComprar - saldoPendiente
  // The applied amount is what the balance implies, not the sum of the payments listed: a total of
  // 1000 with an advance of 200, 300 paid at the sale and 400 pending leaves 100. Differences up
  // to 0.009 are rounding noise and print nothing; the absolute value lets a negative one through
  // as well.
  const hayAplicado = Math.abs(aplicado) > 0.009
  const chico = { fontSize: 8 * escala }
  return [
    espacio(8),
    {
      text: 'HISTORIAL DE PAGOS / MOVIMIENTOS',
      fontSize: 9 * escala,
      bold: true,
      color: opciones.enHoja ? colores().principal : NEGRO,
    },
    espacio(4),
    ...abonos.toSorted((a, b) => hora(a) - hora(b)).map((abono, i) => movimiento(abono, i, opciones)),
    ...(abonos.length === 0 ? [{ text: 'Sin movimientos registrados', fontSize: 8, color: GRIS }] : []),
    ...(abonos.length === 0 && hayAplicado && !opciones.enHoja
      ? [
          {
            text: `Hay diferencia de saldo sin detalle de movimiento (${formatearDinero(Math.abs(aplicado))}).`,
            fontSize: 7.5,
            color: GRIS,
            margin: [0, 2, 0, 0],
          } as Pieza,
        ]
      : []),
    divisor(0.6, AIRE),
    renglon('Total nota', formatearDinero(total), chico),
    ...(anticipo ? [renglon('Anticipo', formatearDinero(anticipo), chico)] : []),
    ...(alComprar > 0.009 ? [renglon('Pagado al comprar', formatearDinero(alComprar), chico)] : []),
    ...(hayAplicado ? [renglon('Aplicado (abonos/ajustes)', formatearDinero(aplicado), chico)] : []),
    renglon('Saldo pendiente', formatearDinero(saldoPendiente), { fontSize: 9 * escala, bold: true }),
  ]
}

/** The footer that the notes carry, as far as a ticket prints it. */
function bloquePieTicket({ notas, tipoDocumento }: DetalleVenta): Pieza[] {
  // Two ways to no footer: the notes carry none, or they carry one that is switched off.
  if (!tienePie(notas)) return []
  const { incluirPie, factura, advertencia, lineas } = leerPieCotizacion(notas)
  if (!incluirPie) return []
  // On a sale only the invoice text is printed; other document types add the warning and the
  // conditions.
  const esVenta = tipoDocumento.trim().toUpperCase() === 'VENTA'
  // An empty text gives no pieces, so no empty frame is drawn and no gap is left.
  const marco = (text: string, color: string, borde: string, bold = false): Pieza[] =>
    text
      ? [
          caja([{ text, fontSize: 8, color, bold }], {
            margen: [5, 5, 5, 5],
            borde: { grosor: 0.7, color: borde },
          }),
          espacio(5),
        ]
      : []
  const condicion = (text: string): Pieza[] => [
    caja([{ text, fontSize: 8, color: '#1565C0' }], {
      margen: [5, 2, 2, 2],
      borde: { grosor: 3, color: '#1976D2', lados: [true, false, false, false] },
    }),
    espacio(3),
  ]
  const piezas = [
    ...marco(factura, NEGRO, '#424242', true),
    ...(esVenta ? [] : [...marco(advertencia, '#B71C1C', '#C62828'), ...lineas.flatMap(condicion)]),
  ]
  // The divider comes only with something below it.
  return piezas.length ? [divisor(1, AIRE), ...piezas] : []
}

export function nota(venta: DetalleVenta): Pieza[] {
  const cobertura = notaCoberturaFactura(venta)
  if (!cobertura) return []
  const borde = { grosor: 0.8, color: NEGRO }
  return [espacio(6), caja([{ text: `NOTA: ${cobertura}`, fontSize: 8.5 }], { margen: [5, 5, 5, 5], borde })]
}

/** The ticket of a sale, as wide as the roll and as long as it takes. */
export async function pdfTicketVenta(
  guardada: DetalleVenta,
  { ancho, conImagenes = false }: OpcionesTicket = {},
): Promise<Uint8Array> {
  // From here on use this one, not the stored sale, or the sections could disagree with each
  // other.
  const venta = comoSeLee(guardada)
  // The width asked for wins, then the printer's from the preferences, then 80 mm.
  const rollo = formatoRollo(ancho ?? buscarOpcional('PreferenciasApp')?.impresoraAnchoMm ?? 80)
  // These don't depend on each other and load together; if one fails, the whole ticket does.
  // pdfDeDocumento then tries once more without pictures, if it had asked for them.
  const [logo, envases, fotos] = await Promise.all([
    logoNegocioPdf(),
    resumenEnvasesCliente(venta.idCliente),
    fotosDePartidas(conImagenes ? venta.items : []),
  ])
  // These notes are printed last, apart from the footer that bloquePieTicket takes from the same
  // field.
  const { notas } = leerPieCotizacion(venta.notas)
  const cuerpo = [
    ...empresa(logo, rollo.escala),
    ...titulo(venta),
    espacio(4),
    ...campos(venta, rollo.escala),
    divisor(1, AIRE),
    ...partidas(venta, fotos, rollo.contenido),
    divisor(1, AIRE),
    { unbreakable: true, stack: totales(venta) },
    ...(envases ? [espacio(4), { text: `Envases: ${envases}`, fontSize: 8.5 }] : []),
    ...nota(venta),
    ...pagos(venta),
    ...bloquePieTicket(venta),
    ...(notas ? [espacio(8), { text: `Notas: ${notas}`, fontSize: 9, color: PIZARRA }] : []),
  ]
  // Pictures make it long: those tickets are for reading, on pages.
  return conImagenes
    ? documentoPdf(rollo, { cuerpo }, temaTicket())
    : paginaUnica(rollo, cuerpo, temaTicket())
}
