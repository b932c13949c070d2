/*
 * Draws the receipt of one movement on a sale's account as a single page for the ticket roll.
 * Details of that movement come first, then the history of the movements still in force, then what
 * they add up to and what is still owed. Movements are numbered by their place in venta.abonos, so
 * the number in the details and the one in the history agree. Preferences and customer list are
 * looked up as optional, and the receipt is drawn without them too.
 */
import { type AbonoVenta, efectoEnSaldo, estaAnulado, textoMetodoPago } from '#business/document/AbonoVenta'
import { compradorEnPapel, type DetalleVenta } from '#business/document/DocumentoVenta'
import { importeMovimiento, limpiarNombreArchivo } from '#business/document/textosDocumento'
import { formatoRollo, logoNegocioPdf, temaTicket } from '#business/paper/base'
import { tamanoQueCabe } from '#business/paper/medidas'
import { type Pieza, paginaUnica } from '#business/paper/motor'
import { centrado, espacio, renglon } from '#business/paper/piezas'
import { dato, divisor, empresa } from '#business/paper/rollo'
import { buscarOpcional } from '#registry'
import { fechaCorta, formatearDinero, formatearHora } from '#ui/text/formato'

const GRIS = '#616161'

/**
 * Without a date the placeholder keeps the shape of a day and an hour, so the row isn't left
 * blank.
 */
const fecha = (momento: Date | undefined) =>
  momento ? `${fechaCorta(momento)} ${formatearHora(momento)}` : '--/--/---- --:--'

/**
 * Types without an entry here get the title 'COMPROBANTE DE ABONO'.
 */
const TITULOS: Record<string, string> = {
  LIQUIDACION: 'COMPROBANTE DE LIQUIDACION',
  AJUSTE: 'COMPROBANTE DE AJUSTE',
}

const total = (etiqueta: string, valor: number, bold = false): Pieza => ({
  stack: [renglon(etiqueta, formatearDinero(valor), { fontSize: 8.5, bold })],
  margin: [0, 0, 0, 3],
})

/**
 * The number is handed in because the history leaves out cancelled movements, so a place in that
 * list would be the wrong one. A reason, where there is one, goes on a second line under the type.
 */
function movimiento(abono: AbonoVenta, numero: number): Pieza {
  const motivo = abono.motivoAjuste.trim()
  const importe = importeMovimiento(abono)
  return {
    columns: [
      { text: `#${numero} ${abono.tipoMovimiento}${motivo ? `\n   ${motivo}` : ''}`, width: '*' },
      {
        width: 'auto',
        alignment: 'right',
        stack: [
          // Only an adjustment may go either way.
          { text: abono.tipoMovimiento === 'AJUSTE' ? importe : importe.replace('-', ''), bold: true },
          { text: fecha(abono.fechaAbono), fontSize: 6.5, color: GRIS, noWrap: true },
        ],
      },
    ],
    fontSize: 7.5,
    margin: [0, 0, 0, 4],
  }
}

/**
 * An adjustment returns early with its signed amount and reason; method, terminal folio and card
 * digits are shown for the other types alone.
 */
function datosMovimiento(abono: AbonoVenta): Pieza[] {
  if (abono.tipoMovimiento === 'AJUSTE')
    return [
      dato('Ajuste', importeMovimiento(abono), true),
      ...(abono.motivoAjuste.trim() ? [dato('Motivo', abono.motivoAjuste.trim())] : []),
    ]
  // Money and discount both count as applied: 300 paid with 20 of discount prints 'Total aplicado'
  // as 320. A part that is 0 gets no row, but the sum is printed in any case.
  const { montoAbono, montoDescuento, folioPagoTerminal, last4Terminal } = abono
  const metodo = textoMetodoPago(abono)
  return [
    ...(montoAbono > 0 ? [dato('Abono', formatearDinero(montoAbono))] : []),
    ...(montoDescuento > 0 ? [dato('Descuento', formatearDinero(montoDescuento))] : []),
    dato('Total aplicado', formatearDinero(montoAbono + montoDescuento), true),
    ...(metodo ? [dato('Método', metodo)] : []),
    ...(folioPagoTerminal ? [dato('Folio MP', folioPagoTerminal)] : []),
    ...(last4Terminal ? [dato('Tarjeta', `****${last4Terminal}`)] : []),
  ]
}

/** Nobody is thanked for what was added to his debt, or given back. */
const trajoDinero = (abono: AbonoVenta) =>
  abono.tipoMovimiento !== 'AJUSTE' && abono.montoAbono > 0 && !estaAnulado(abono)

/**
 * The payment's id at the end keeps apart the files of several payments on one sale.
 */
export const nombreComprobante = (venta: DetalleVenta, { idVentaAbono }: AbonoVenta): string =>
  `abono_${limpiarNombreArchivo(venta.folio, venta.idVenta)}_${idVentaAbono}.pdf`

/** The receipt of one payment, with what was paid on the sale until now. */
export async function pdfComprobanteAbono(venta: DetalleVenta, abono: AbonoVenta): Promise<Uint8Array> {
  const logo = await logoNegocioPdf()
  // Cancelled movements count neither in the history nor in the sum. The sum subtracts each effect
  // on the balance, so effects of -300 and +50 give 250 applied.
  const vivos = venta.abonos.filter(otro => !estaAnulado(otro))
  // An adjustment may also have raised what is owed.
  const aplicado = vivos.reduce((suma, otro) => suma - efectoEnSaldo(otro), 0)
  // Matched by idUuid, as the payment handed in need not be the same object as the one in the
  // list. Not found gives -1 + 1 = 0, and the row then shows the type without a number. Cancelled
  // ones keep their place: with the second cancelled, the history reads #1, #3.
  const numero = venta.abonos.findIndex(otro => otro.idUuid === abono.idUuid) + 1
  // 80 mm stands in when there are no preferences or no width in them.
  const rollo = formatoRollo(buscarOpcional('PreferenciasApp')?.impresoraAnchoMm ?? 80)
  // Stays falsy without a customer number, without the list or when the list has no such customer;
  // the row with the customer's whole debt is then left out.
  const cliente = venta.idCliente && buscarOpcional('ListaClientes')?.porNumero(venta.idCliente)
  const titulo = TITULOS[abono.tipoMovimiento] ?? 'COMPROBANTE DE ABONO'
  const cuerpo: Pieza[] = [
    ...empresa(logo, rollo.escala),
    centrado(titulo, tamanoQueCabe([titulo], rollo.contenido * 0.9, 12), true),
    espacio(8),
    dato('Folio venta', venta.folio),
    dato('Cliente', compradorEnPapel(venta)),
    dato('Movimiento', numero > 0 ? `#${numero} · ${abono.tipoMovimiento}` : abono.tipoMovimiento),
    ...datosMovimiento(abono),
    dato('Estado', estaAnulado(abono) ? 'ANULADO' : 'ACTIVO'),
    dato('Fecha', fecha(abono.fechaAbono)),
    ...(abono.nota.trim() ? [dato('Nota', abono.nota.trim())] : []),
    espacio(2),
    divisor(0.8, 4.4),
    { text: 'HISTORIAL DE MOVIMIENTOS', bold: true, fontSize: 8 },
    espacio(4),
    ...vivos.map(otro => movimiento(otro, venta.abonos.indexOf(otro) + 1)),
    ...(vivos.length ? [] : [{ text: 'Sin movimientos activos', fontSize: 8, color: GRIS }]),
    divisor(0.8, 4.4),
    total('Acumulado aplicado', aplicado),
    // What is paid on the tape belongs to no note.
    ...(venta.tipoDocumento === 'CINTA' ? [] : [total('Saldo pendiente nota', venta.saldoPendiente, true)]),
    ...(cliente ? [total('Deuda total cliente', cliente.deudaCliente, true)] : []),
    ...(trajoDinero(abono)
      ? [espacio(10), { ...(centrado('Gracias por su pago', 8, true) as object), color: GRIS } as Pieza]
      : []),
  ]
  // The title is set after the theme is spread, so it wins over one that the theme might bring.
  return paginaUnica(rollo, cuerpo, { ...temaTicket(), titulo: `Abono ${venta.folio}` })
}
