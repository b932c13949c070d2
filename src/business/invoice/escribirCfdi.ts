/*
 * Turns a finished invoice request into CFDI XML, as one string built from the inside out: small
 * helpers format amounts and texts, `elemento` makes each tag, and `escribirCfdi` puts the parts
 * together. No amount is worked out anew but the sum of VAT; the rest is only formatted, so the
 * request has to add up before it gets here. With seals the same path also writes the certificate,
 * the seal and the stamp.
 */
import type { TimbreLeido } from './CfdiLeido'
import type { ConceptoFactura, SolicitudTimbrado, TasaFactura, TrasladoFactura } from './SolicitudTimbrado'

/**
 * All four or none: they come as one object, so that an invoice is written either sealed or as a
 * preview. They belong to one exact content, since the seal is made over the fields of the
 * invoice.
 */
interface SellosCfdi {
  readonly noCertificado: string
  readonly certificado: string
  readonly sello: string
  readonly timbre: TimbreLeido
}

const SIGNOS: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&apos;',
}

/** "|" separates the fields of the seal, so that no text may have one. */
const escapar = (texto: string) =>
  texto
    .replace(/[\s|\p{Cc}]+/gu, ' ')
    .trim()
    .replace(/[&<>"']/g, signo => SIGNOS[signo]!)

/**
 * Undefined is allowed so that a caller can name an attribute and leave it out by a condition.
 */
type Atributos = Record<string, string | undefined>

/** What is empty is left out. */
function elemento(nombre: string, atributos: Atributos, hijos: readonly string[] = []): string {
  // Only undefined and empty text fall out. "0.00" is text with something in it and is written,
  // which is why callers turn a discount of 0 into undefined themselves.
  const escritos = Object.entries(atributos)
    .filter(([, valor]) => valor)
    .map(([clave, valor]) => ` ${clave}="${escapar(valor!)}"`)
    .join('')
  // Children are markup already and aren't escaped again; an empty one, such as the taxes of a
  // line without VAT, disappears.
  const contenido = hijos.filter(Boolean).join('')
  return contenido ? `<${nombre}${escritos}>${contenido}</${nombre}>` : `<${nombre}${escritos}/>`
}

/**
 * For amounts of the whole document, which come in whole cents: 116 becomes "116.00".
 */
const centavos = (monto: number) => monto.toFixed(2)
/**
 * For lines, which keep millionths, and for rates.
 */
const millonesimas = (monto: number) => monto.toFixed(6)
/**
 * Counts whole characters, so that none outside the basic plane is cut in half. It runs before
 * escaping: "&" counts as one, and no "&amp;" is cut.
 */
const cortar = (texto: string, largo: number) => [...texto.trim()].slice(0, largo).join('')
const dosCifras = (n: number) => String(n).padStart(2, '0')

/** Local time, without a zone. */
export const fechaHoraCfdi = (fecha: Date): string =>
  `${fecha.getFullYear()}-${dosCifras(fecha.getMonth() + 1)}-${dosCifras(fecha.getDate())}T${[fecha.getHours(), fecha.getMinutes(), fecha.getSeconds()].map(dosCifras).join(':')}`

/**
 * Base and amount come as text because lines have six decimals and the document two. A rate of 16
 * is written "0.160000" and 0 as "0.000000", still with its amount; what is exempt has neither
 * rate nor amount.
 */
function traslado(tasa: TasaFactura, base: string, importe: string): string {
  const conTasa =
    tasa === 'exento'
      ? { TipoFactor: 'Exento' }
      : { TipoFactor: 'Tasa', TasaOCuota: millonesimas(tasa / 100), Importe: importe }
  return elemento('cfdi:Traslado', { Base: base, Impuesto: '002', ...conTasa })
}

/**
 * Only "02" gets a block of taxes. An exempt line has no `iva`; the 0 put in its place only feeds
 * the formatting and is never written.
 */
function escribirConcepto(concepto: ConceptoFactura): string {
  const { tasa, base, iva = 0, descuento, objetoImp } = concepto
  const impuestos =
    objetoImp === '02'
      ? elemento('cfdi:Impuestos', {}, [
          elemento('cfdi:Traslados', {}, [traslado(tasa, millonesimas(base), millonesimas(iva))]),
        ])
      : ''
  return elemento(
    'cfdi:Concepto',
    {
      ClaveProdServ: concepto.claveProdServ,
      NoIdentificacion: cortar(concepto.noIdentificacion, 100),
      Cantidad: String(concepto.cantidad),
      ClaveUnidad: concepto.claveUnidad,
      // For people: "H87" tells a customer nothing.
      Unidad: concepto.claveUnidad === 'H87' ? 'Pieza' : undefined,
      Descripcion: cortar(concepto.descripcion, 1000),
      ValorUnitario: millonesimas(concepto.precioUnitario),
      Importe: millonesimas(concepto.importe),
      Descuento: descuento > 0 ? millonesimas(descuento) : undefined,
      ObjetoImp: objetoImp,
    },
    [impuestos],
  )
}

function escribirImpuestos(traslados: readonly TrasladoFactura[]): string {
  if (!traslados.length) return ''
  // Exempt goods are listed with their base but add nothing to the total. With 16.00 at 16 % and
  // an exempt base of 50.00 the total is "16.00"; with exempt goods alone it is left out, not
  // written as 0.
  const conTasa = traslados.filter(({ tasa }) => tasa !== 'exento')
  const total = conTasa.reduce((suma, { importe }) => suma + importe, 0)
  return elemento(
    'cfdi:Impuestos',
    { TotalImpuestosTrasladados: conTasa.length ? centavos(total) : undefined },
    [
      elemento(
        'cfdi:Traslados',
        {},
        traslados.map(({ tasa, base, importe }) => traslado(tasa, centavos(base), centavos(importe))),
      ),
    ],
  )
}

/**
 * The stamp declares its own namespace, as the root knows only those of the invoice.
 */
const escribirTimbre = (timbre: TimbreLeido) =>
  elemento('cfdi:Complemento', {}, [
    elemento('tfd:TimbreFiscalDigital', {
      'xmlns:tfd': 'http://www.sat.gob.mx/TimbreFiscalDigital',
      Version: timbre.version,
      UUID: timbre.uuid,
      FechaTimbrado: timbre.fechaTimbrado,
      RfcProvCertif: timbre.rfcProvCertif,
      SelloCFD: timbre.selloCfd,
      NoCertificadoSAT: timbre.noCertificadoSat,
      SelloSAT: timbre.selloSat,
    }),
  ])

/** An invoice as the tax authority has it (CFDI 4.0); without seals it is a preview. */
export function escribirCfdi(solicitud: SolicitudTimbrado, sellos?: SellosCfdi): string {
  const { emisor, receptor, global } = solicitud
  // The children stand in the order the CFDI schema demands, so they can't be swapped freely.
  // Without `sellos` the three seal attributes are undefined and the complement is empty, and
  // `elemento` drops them all.
  const comprobante = elemento(
    'cfdi:Comprobante',
    {
      'xmlns:cfdi': 'http://www.sat.gob.mx/cfd/4',
      'xmlns:xsi': 'http://www.w3.org/2001/XMLSchema-instance',
      'xsi:schemaLocation':
        'http://www.sat.gob.mx/cfd/4 http://www.sat.gob.mx/sitio_internet/cfd/4/cfdv40.xsd',
      Version: '4.0',
      Serie: cortar(solicitud.serie, 25),
      Folio: cortar(solicitud.folio, 40),
      Fecha: fechaHoraCfdi(solicitud.fecha),
      Sello: sellos?.sello,
      FormaPago: solicitud.formaPago,
      NoCertificado: sellos?.noCertificado,
      Certificado: sellos?.certificado,
      SubTotal: centavos(solicitud.subTotal),
      Descuento: solicitud.descuento > 0 ? centavos(solicitud.descuento) : undefined,
      Moneda: 'MXN',
      Total: centavos(solicitud.total),
      TipoDeComprobante: 'I',
      Exportacion: '01',
      MetodoPago: solicitud.metodoPago,
      LugarExpedicion: solicitud.lugarExpedicion,
    },
    [
      global
        ? elemento('cfdi:InformacionGlobal', {
            Periodicidad: '01',
            Meses: dosCifras(global.mes),
            Año: String(global.anio),
          })
        : '',
      elemento('cfdi:Emisor', {
        Rfc: emisor.rfc,
        Nombre: cortar(emisor.nombre, 254),
        RegimenFiscal: emisor.regimenFiscal,
      }),
      elemento('cfdi:Receptor', {
        Rfc: receptor.rfc,
        Nombre: cortar(receptor.nombre, 254),
        DomicilioFiscalReceptor: receptor.codigoPostal,
        RegimenFiscalReceptor: receptor.regimenFiscal,
        UsoCFDI: receptor.usoCfdi,
      }),
      elemento('cfdi:Conceptos', {}, solicitud.conceptos.map(escribirConcepto)),
      escribirImpuestos(solicitud.traslados),
      sellos ? escribirTimbre(sellos.timbre) : '',
    ],
  )
  // The declaration promises UTF-8, so whoever saves or sends this string has to encode it that
  // way.
  return `<?xml version="1.0" encoding="UTF-8"?>\n${comprobante}`
}
