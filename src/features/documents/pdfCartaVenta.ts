/*
 * Lays out a sale as a letter-size PDF and returns its bytes. The stored sale goes through
 * comoSeLee once, and everything after that reads the result, so the rows, totals and payments
 * agree with each other. Logo and line pictures are awaited first; the body is then a flat list of
 * pieces in printing order, which documento turns into pages with the same strip text at head and
 * foot.
 */
import { textoFormaPago } from '#business/document/cobros'
import { comoSeLee } from '#business/document/comoSeLee'
import { compradorEnPapel, type DetalleVenta, esCredito } from '#business/document/DocumentoVenta'
import { renglonesAnticipo } from '#business/document/EncargoVenta'
import { fechaDocumento } from '#business/document/textosDocumento'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import {
  bloqueParte,
  encabezadoDocumento,
  franjaEncabezadoPagina,
  franjaPiePagina,
  textoFranja,
} from '#business/paper/encabezado'
import { ANCHO_UTIL, documento, HOJA_CARTA } from '#business/paper/motor'
import {
  bloqueTotales,
  type FilaTotal,
  filasDesglose,
  imagenesDePartidas,
  tablaPartidas,
} from '#business/paper/partidas'
import { espacio } from '#business/paper/piezas'
import { cobroEnPapel } from '#features/accounts/traspaso'
import { formatearDinero } from '#ui/text/formato'
import { creditoDeCliente, nota, pagos } from './pdfTicketVenta'

/**
 * TOTAL comes last and is the only row added here that is highlighted; the balance and the credit
 * stand between it and the breakdown.
 */
function totales(venta: DetalleVenta): FilaTotal[] {
  // Left undefined for a sale that isn't on credit, which drops its row below.
  const restante = esCredito(venta) ? creditoDeCliente(venta) : undefined
  // Only a number gets a row: a balance of 0 turns into false and goes, while a remaining credit
  // of 0 is still printed.
  const filas: [string, number | undefined | false][] = [
    ['SALDO PENDIENTE', venta.saldoPendiente > 0 && venta.saldoPendiente],
    ['CREDITO RESTANTE', restante],
  ]
  return [
    ...filasDesglose(venta),
    ...filas.flatMap(([etiqueta, valor]) =>
      typeof valor === 'number' ? [{ etiqueta, valor: formatearDinero(valor) }] : [],
    ),
    { etiqueta: 'TOTAL', valor: formatearDinero(venta.total), destacada: true },
  ]
}

/**
 * Second argument of the totals block, kept apart from the rows above TOTAL.
 */
const pagadoAntes = (venta: DetalleVenta): FilaTotal[] =>
  renglonesAnticipo(venta).map(([etiqueta, valor]) => ({ etiqueta: etiqueta.toUpperCase(), valor }))

/** A sale on a sheet: its lines, what it comes to and, on credit, how the account stands. */
export async function pdfCartaVenta(guardada: DetalleVenta): Promise<Uint8Array> {
  // Read venta from here on, not guardada, or the sheet would mix two readings of one sale.
  const venta = comoSeLee(guardada)
  const [logo, imagenes] = await Promise.all([logoNegocioPdf(), imagenesDePartidas(venta.items)])
  const empresa = datosEmpresaDocumento()
  const { folio } = venta
  const documentoDe = `${esCredito(venta) ? 'Compra a crédito' : 'Venta'} ${folio}`
  const franja = textoFranja(empresa, documentoDe)
  // Optional rows are spread as an empty list when they don't apply, so a sale without a due date
  // leaves no blank line in the header.
  const cuerpo = [
    encabezadoDocumento({
      empresa,
      logo,
      folio,
      titulo: 'COMPROBANTE',
      campos: [
        { etiqueta: 'Fecha', valor: fechaDocumento(venta.fechaDocumento) },
        ...(venta.vence ? [{ etiqueta: 'Vence', valor: fechaDocumento(venta.vence) }] : []),
        { etiqueta: 'Forma pago', valor: textoFormaPago(venta) },
        { etiqueta: 'Estado cobro', valor: cobroEnPapel(venta) },
        { etiqueta: 'Documento', valor: esCredito(venta) ? 'COMPRA A CREDITO' : 'VENTA' },
      ],
    }),
    espacio(12),
    bloqueParte({
      titulo: 'CLIENTE',
      nombre: compradorEnPapel(venta),
      // Never the description: what the cashier writes there is for the shop alone.
      lineas: [],
      acento: true,
    }),
    espacio(10),
    tablaPartidas(venta, { imagenes, ancho: ANCHO_UTIL }),
    espacio(10),
    {
      unbreakable: true,
      columns: [
        { text: '', width: '*' },
        { width: 220, stack: [bloqueTotales(totales(venta), pagadoAntes(venta))] },
      ],
    },
    ...nota(venta),
    ...pagos(venta, { enHoja: true }),
  ]
  return documento(
    HOJA_CARTA,
    { encabezado: franjaEncabezadoPagina(franja), pie: franjaPiePagina(franja), cuerpo },
    { titulo: documentoDe, autor: empresa.nombre },
  )
}
