/*
 * Draws an invoice that was read from its XML on a letter-size sheet: heading, both parties,
 * items, payment beside totals, stamp and legend. Small functions turn the CFDI into pieces, and
 * `pdfFactura` puts them in order and hands them to `documento`. Amounts and fiscal data are those
 * of the XML, while logo and trade name come from the business's settings. Whether there is a
 * stamp decides between invoice and preview throughout.
 */
import type { DocumentoVenta } from '#business/document/DocumentoVenta'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import { bloqueParte, encabezadoDocumento, franjaPiePagina } from '#business/paper/encabezado'
import { documento, HOJA_CARTA, type Pieza } from '#business/paper/motor'
import { bloqueTotales, type FilaTotal } from '#business/paper/partidas'
import { codigoQr, colores, espacio, regla, tablaPdf, textoPdf } from '#business/paper/piezas'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { sellosCfdi } from './sellosCfdi'
import {
  etiquetaExportacion,
  etiquetaFormaPagoPdf,
  etiquetaMetodoPago,
  etiquetaMoneda,
  etiquetaRegimen,
  etiquetaTipoComprobante,
  etiquetaUsoCfdi,
  fechaLegible,
  notaCobroFactura,
  PAGINA_VERIFICACION,
  renglonesIva,
  serieFolioCfdi,
  urlVerificacionSat,
} from './textosCfdi'

/**
 * Explains why the heading may show another name than the EMISOR block.
 */
const LEYENDA =
  'Este documento es una representación impresa de un CFDI. La versión electrónica del comprobante es el XML firmado y timbrado conforme a las disposiciones del SAT. El nombre comercial es solo para presentación; la razón social fiscal del emisor es la del XML. Conserve el XML y esta representación para efectos fiscales.'
/**
 * Takes the place of the other legend where there is no stamp, and has to agree with `timbre`,
 * which then draws nothing.
 */
const LEYENDA_PREVIA =
  'DOCUMENTO PREVIO SIN VALIDEZ FISCAL. Sin folio UUID, sellos ni cadena SAT. Solo para que el cliente autorice que sus datos están correctos antes de timbrar.'

/** In points: the 2.75 cm that the tax authority asks for. */
const LADO_QR = 78

/**
 * The legal names stand here as in the XML, whatever trade name the heading shows. The certificate
 * has a line only where there is one, so an unsealed preview shows no empty label.
 */
const partes = (cfdi: CfdiLeido): Pieza => ({
  columns: [
    bloqueParte({
      titulo: 'EMISOR',
      nombre: cfdi.nombreEmisor,
      lineas: [
        `RFC: ${cfdi.rfcEmisor}`,
        `Régimen: ${etiquetaRegimen(cfdi.regimenFiscalEmisor)}`,
        `Lugar de expedición (C.P.): ${cfdi.lugarExpedicion}`,
        ...(cfdi.noCertificado ? [`No. certificado CSD: ${cfdi.noCertificado}`] : []),
      ],
    }),
    bloqueParte({
      titulo: 'RECEPTOR',
      nombre: cfdi.nombreReceptor,
      lineas: [
        `RFC: ${cfdi.rfcReceptor}`,
        `Régimen: ${etiquetaRegimen(cfdi.regimenFiscalReceptor)}`,
        `Domicilio fiscal (C.P.): ${cfdi.domicilioFiscalReceptor}`,
        `Uso CFDI: ${etiquetaUsoCfdi(cfdi.usoCfdi)}`,
      ],
      acento: true,
    }),
  ],
  columnGap: 8,
})

/**
 * The unit in words is preferred, its key fills in where the XML has none. Amounts are before tax:
 * two at $100.00 show $200.00, and the VAT appears in the totals.
 */
const conceptos = ({ conceptos }: CfdiLeido): Pieza =>
  tablaPdf(
    [
      ['CLAVE SAT', 1.1],
      ['Cant.', 0.7, 'right'],
      ['Unidad', 0.8],
      ['Descripción', 3.4],
      ['P. unitario', 1.1, 'right'],
      ['Importe', 1.1, 'right'],
    ],
    conceptos.map(uno => [
      uno.claveProdServ,
      formatearCantidad(uno.cantidad),
      uno.unidad || uno.claveUnidad,
      uno.descripcion,
      formatearDinero(uno.valorUnitario),
      formatearDinero(uno.importe),
    ]),
  )

/**
 * A row without a value is left out with its label, as the payment reference is when no sale was
 * given. The filter is also what makes the `!` on `valor` hold.
 */
const pago = (cfdi: CfdiLeido, nota: string): Pieza => ({
  stack: [
    ['Forma de pago', etiquetaFormaPagoPdf(cfdi.formaPago)],
    ['Referencia de pago', nota],
    ['Método de pago', etiquetaMetodoPago(cfdi.metodoPago)],
    ['Moneda', etiquetaMoneda(cfdi.moneda)],
    ['Tipo', etiquetaTipoComprobante(cfdi.tipoDeComprobante)],
    ['Exportación', etiquetaExportacion(cfdi.exportacion)],
  ]
    .filter(([, valor]) => valor)
    .map(
      ([etiqueta, valor]): Pieza => ({
        text: [{ text: `${etiqueta}: `, bold: true, color: colores().principal }, valor!],
        fontSize: 7.5,
        margin: [0, 0, 0, 2],
      }),
    ),
})

/**
 * Nothing is added up here, so the paper cannot differ from the XML by a rounding. A discount of
 * zero gets no row. The invoice of the tests gives a subtotal of $200.00, VAT of $32.00 and a
 * total of $232.00.
 */
function totales(cfdi: CfdiLeido): FilaTotal[] {
  const { subTotal, descuento, total } = cfdi
  return [
    { etiqueta: 'SUBTOTAL', valor: formatearDinero(subTotal) },
    ...(descuento > 0 ? [{ etiqueta: 'DESCUENTO', valor: formatearDinero(descuento) }] : []),
    ...renglonesIva(cfdi).map(({ etiqueta, importe }) => ({ etiqueta, valor: formatearDinero(importe) })),
    { etiqueta: 'TOTAL', valor: formatearDinero(total), destacada: true },
  ]
}

function timbre(cfdi: CfdiLeido): Pieza[] {
  // An empty list, so that spreading it into the page adds neither rule nor gap.
  if (!cfdi.timbre) return []
  const { uuid, fechaTimbrado, rfcProvCertif, noCertificadoSat } = cfdi.timbre
  // Where this is empty, both the code and the line that names the page are left out, and the text
  // takes the whole width.
  const url = urlVerificacionSat(cfdi)
  // Asked for while drawing, not when the module loads, so that the colours are those in force
  // now.
  const { acento, principal } = colores()
  // The block is unbreakable: code, folio and seals stay together on one page. The code is 78
  // points wide, and 78 / 72 × 2.54 is 2.75 cm; its column has the same width, so that it is not
  // squeezed by the long seals beside it.
  return [
    regla(1.2, acento),
    espacio(5),
    {
      unbreakable: true,
      columns: [
        ...(url ? [{ ...codigoQr(url, LADO_QR), width: LADO_QR }] : []),
        {
          width: '*',
          stack: [
            textoPdf('TIMBRE FISCAL DIGITAL', { tamano: 6.4, negrita: true, color: principal }),
            textoPdf(`Folio fiscal: ${uuid}`, { tamano: 6.6, negrita: true }),
            textoPdf(
              `Fecha timbrado: ${fechaLegible(fechaTimbrado)}  ·  RFC PAC: ${rfcProvCertif}  ·  No. certificado SAT: ${noCertificadoSat}`,
              { tamano: 5.8 },
            ),
            ...(url ? [textoPdf(`Verifícala en ${PAGINA_VERIFICACION}`, { tamano: 5.8 })] : []),
            espacio(3),
            ...sellosCfdi(cfdi.timbre, { tamano: 5.2, color: acento }, { tamano: 4.4 }),
          ],
        },
      ],
      columnGap: 8,
    },
  ]
}

interface OpcionesFactura {
  /** How it was collected stands on the paper, too. */
  venta?: DocumentoVenta
  /**
   * Has to be told by the caller, as a cancellation leaves the XML unchanged.
   */
  cancelada?: boolean
}

/** An invoice on a sheet, from its XML; without a stamp it says on every page that it is a preview. */
export async function pdfFactura(
  cfdi: CfdiLeido,
  { venta, cancelada = false }: OpcionesFactura = {},
): Promise<Uint8Array> {
  const empresa = datosEmpresaDocumento()
  // Stronger than `cancelada`: without a stamp the title and the watermark say PREVIA even if both
  // hold, since what was never stamped cannot be cancelled.
  const esPrevia = !cfdi.timbre
  // The dash stands in the heading, the footer and the document's title where the CFDI has neither
  // series nor folio.
  const folio = serieFolioCfdi(cfdi) || '—'
  // The trade name goes first where the business has one, then the legal name. The footer falls
  // back to the RFC if both are empty.
  const nombre = empresa.tieneNombre ? empresa.nombre : cfdi.nombreEmisor
  // Depends on the sale and on the form of payment in the XML; without a sale it is empty, and
  // `pago` drops its row.
  const nota = venta ? notaCobroFactura(venta, cfdi.formaPago) : ''
  // The RFC in the heading is overwritten with that of the XML, because the settings may have
  // changed since the invoice was made. Payment and totals share an unbreakable block, so that the
  // total does not land on another page than how it was paid.
  return documento(
    HOJA_CARTA,
    {
      pie: franjaPiePagina(`${nombre || cfdi.rfcEmisor}  ·  Factura ${folio}`),
      cuerpo: [
        encabezadoDocumento({
          empresa: { ...empresa, nombre, rfc: cfdi.rfcEmisor },
          logo: await logoNegocioPdf(),
          folio,
          titulo: esPrevia ? 'PREVIA' : cancelada ? 'CANCELADA' : 'FACTURA',
          campos: [
            { etiqueta: 'Fecha', valor: fechaLegible(cfdi.fecha) },
            { etiqueta: 'Versión CFDI', valor: cfdi.version },
          ],
        }),
        espacio(12),
        partes(cfdi),
        espacio(10),
        conceptos(cfdi),
        espacio(10),
        {
          unbreakable: true,
          columns: [
            { width: '*', stack: [pago(cfdi, nota)] },
            { width: 230, stack: [bloqueTotales(totales(cfdi))] },
          ],
          columnGap: 10,
        },
        espacio(6),
        ...timbre(cfdi),
        espacio(8),
        textoPdf(esPrevia ? LEYENDA_PREVIA : LEYENDA, {
          tamano: esPrevia ? 8 : 6.4,
          color: '#616161',
          alineacion: esPrevia ? 'center' : 'justify',
        }),
      ],
    },
    {
      titulo: `${esPrevia ? 'Previa factura' : 'Factura'} ${folio}`,
      autor: cfdi.nombreEmisor,
      marcaAgua: esPrevia ? 'PREVIA' : cancelada ? 'CANCELADA' : undefined,
    },
  )
}
