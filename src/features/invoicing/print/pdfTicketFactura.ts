/*
 * Lays an invoice, already read into a CfdiLeido, out as one page for a paper roll and returns the
 * bytes of the PDF. Small helpers turn parts of the invoice into lists of pieces, and the exported
 * function spreads these lists into one array, whose order is the order on paper. Labels and
 * derived texts come from textosCfdi, the seals from sellosCfdi. All figures are those of the
 * invoice; a sale, where one is given, adds no more than a note on how it was paid.
 */
import { normalizarTexto } from '#business/article/textosBusqueda'
import type { DocumentoVenta } from '#business/document/DocumentoVenta'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import {
  type AnchoPapel,
  datosEmpresaDocumento,
  formatoRollo,
  logoNegocioPdf,
  temaTicket,
} from '#business/paper/base'
import { type Pieza, paginaUnica } from '#business/paper/motor'
import { centrado, espacio, renglon } from '#business/paper/piezas'
import { divisor, empresa } from '#business/paper/rollo'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { sellosCfdi } from './sellosCfdi'
import {
  etiquetaFormaPagoPdf,
  etiquetaMetodoPago,
  etiquetaMoneda,
  etiquetaRegimen,
  etiquetaTipoComprobante,
  etiquetaUsoCfdi,
  fechaLegible,
  notaCobroFactura,
  renglonesIva,
  serieFolioCfdi,
  urlVerificacionSat,
} from './textosCfdi'

/**
 * Neither `venta` nor `cancelada` changes a figure: the first may add the payment note, the second
 * a heading.
 */
interface OpcionesTicket {
  ancho: AnchoPapel
  venta?: DocumentoVenta
  cancelada?: boolean
}

const linea = (text: string, fontSize = 8): Pieza => ({ text, fontSize, margin: [0, 0, 0, 2] })

/**
 * Each item is unbreakable, so that description, amount and SAT key stay together. The name of the
 * unit goes before its key, which stands in only where the name is empty.
 */
const conceptos = ({ conceptos }: CfdiLeido): Pieza[] =>
  conceptos.map(uno => ({
    unbreakable: true,
    margin: [0, 0, 0, 4],
    stack: [
      linea(uno.descripcion, 8.5),
      renglon(
        `${formatearCantidad(uno.cantidad)} ${uno.unidad || uno.claveUnidad} × ${formatearDinero(uno.valorUnitario)}`,
        formatearDinero(uno.importe),
        { fontSize: 8 },
      ),
      linea(`Clave SAT ${uno.claveProdServ}`, 6.5),
    ],
  }))

/**
 * A discount is held as a positive number and printed as a negative one: 10 is formatted as -10.
 * Without a discount its line is left out, while subtotal and total are printed even at zero.
 */
function totales(cfdi: CfdiLeido): Pieza[] {
  const { subTotal, descuento, total } = cfdi
  return [
    renglon('Subtotal', formatearDinero(subTotal), { fontSize: 9 }),
    ...(descuento > 0 ? [renglon('Descuento', formatearDinero(-descuento), { fontSize: 9 })] : []),
    ...renglonesIva(cfdi).map(({ etiqueta, importe }) =>
      renglon(etiqueta, formatearDinero(importe), { fontSize: 8 }),
    ),
    espacio(3),
    renglon('TOTAL', formatearDinero(total), { fontSize: 13, bold: true }),
  ]
}

/** A thermal head prints grey as dots. */
const SELLO = { tamano: 6.5, color: 'black' }

/** What shows that the tax authority knows it. */
function timbre(cfdi: CfdiLeido, lado: number): Pieza[] {
  // A preview has no stamp and ends here with one line. What follows can therefore count on the
  // stamp, and no QR code is made without it.
  if (!cfdi.timbre) return [centrado('Sin timbre fiscal', 8)]
  const { uuid, fechaTimbrado, rfcProvCertif, noCertificadoSat } = cfdi.timbre
  return [
    linea(`Folio fiscal: ${uuid}`, 7),
    { qr: urlVerificacionSat(cfdi), fit: lado, eccLevel: 'L', alignment: 'center', margin: [0, 6] },
    linea(`Certificado emisor: ${cfdi.noCertificado}`, 7),
    linea(`Certificado SAT: ${noCertificadoSat}`, 7),
    linea(`Fecha timbrado: ${fechaLegible(fechaTimbrado)}`, 7),
    linea(`RFC PAC: ${rfcProvCertif}`, 7),
    espacio(3),
    ...sellosCfdi(cfdi.timbre, SELLO, SELLO),
    espacio(6),
    centrado('Este documento es una representación impresa de un CFDI', 6.5),
  ]
}

/** An invoice on the roll of the ticket printer, with the code that shows whether it is genuine. */
export async function pdfTicketFactura(
  cfdi: CfdiLeido,
  { ancho, venta, cancelada = false }: OpcionesTicket,
): Promise<Uint8Array> {
  const formato = formatoRollo(ancho)
  // Empty without a sale, and also where the sale has nothing to add; the line is then dropped
  // instead of printed blank.
  const nota = venta ? notaCobroFactura(venta, cfdi.formaPago) : ''
  const encabezado = empresa(await logoNegocioPdf(), formato.escala)
  const { nombre, tieneNombre } = datosEmpresaDocumento()
  // The issuer's name is left out below only if the heading was really printed and shows the same
  // name. Both are normalized before they are compared; any other case prints the name of the
  // invoice.
  const yaSeLee =
    encabezado.length > 0 && tieneNombre && normalizarTexto(nombre) === normalizarTexto(cfdi.nombreEmisor)
  // Optional lines are spread from an empty array, so they leave no gap. The QR code takes 70% of
  // the content width but at most 120: a width of 150 gives 105, one of 200 would give 140 and is
  // held at 120.
  return paginaUnica(
    formato,
    [
      ...encabezado,
      centrado(`FACTURA ${etiquetaTipoComprobante(cfdi.tipoDeComprobante).toUpperCase()}`, 10, true),
      ...(serieFolioCfdi(cfdi) ? [centrado(`Folio ${serieFolioCfdi(cfdi)}`, 13, true)] : []),
      ...(cancelada ? [centrado('CANCELADA', 13, true)] : []),
      espacio(4),
      ...(yaSeLee ? [] : [linea(cfdi.nombreEmisor, 8.5)]),
      linea(`RFC: ${cfdi.rfcEmisor}`),
      linea(`Régimen: ${etiquetaRegimen(cfdi.regimenFiscalEmisor)}`, 7),
      linea(`Expedición C.P. ${cfdi.lugarExpedicion} · ${fechaLegible(cfdi.fecha)}`, 7),
      divisor(),
      linea(`Receptor: ${cfdi.nombreReceptor}`, 8.5),
      linea(`RFC: ${cfdi.rfcReceptor} · C.P. ${cfdi.domicilioFiscalReceptor}`),
      linea(`Régimen: ${etiquetaRegimen(cfdi.regimenFiscalReceptor)}`, 7),
      linea(`Uso: ${etiquetaUsoCfdi(cfdi.usoCfdi)}`, 7),
      divisor(),
      ...conceptos(cfdi),
      divisor(),
      ...totales(cfdi),
      divisor(),
      linea(`Forma de pago: ${etiquetaFormaPagoPdf(cfdi.formaPago)}`),
      ...(nota ? [linea(nota)] : []),
      linea(`Método: ${etiquetaMetodoPago(cfdi.metodoPago)}`),
      linea(`Moneda: ${etiquetaMoneda(cfdi.moneda)}`),
      divisor(),
      ...timbre(cfdi, Math.min(120, formato.contenido * 0.7)),
    ],
    { ...temaTicket(), titulo: `Factura ${serieFolioCfdi(cfdi)}` },
  )
}
