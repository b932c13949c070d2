/*
 * Turns the codes and raw values of an invoice into the texts that are printed on it. Codes go
 * through two kinds of lookup, one over the small tables here and one over the shared SAT
 * catalogues, and both give an unknown code back instead of failing. The remaining functions
 * derive VAT lines, folio, dates, the verification address, the stamp's string and the payment
 * note. Nothing here keeps state, and an empty result tells the caller that there is nothing to
 * print.
 */
import type { DocumentoVenta } from '#business/document/DocumentoVenta'
import type { CfdiLeido, TimbreLeido } from '#business/invoice/CfdiLeido'
import { type ClaveSat, regimenesFiscales, usosCfdi } from '#business/sat/CatalogosSat'
import { fechaCorta, formatearDinero, formatearHoraMinutos } from '#ui/text/formato'

/** Where anybody can see whether an invoice is genuine. */
const VERIFICACION = 'https://verificacfdi.facturaelectronica.sat.gob.mx/default.aspx'
/** For who types it in. */
export const PAGINA_VERIFICACION = new URL(VERIFICACION).host

/**
 * The codes are texts, not numbers: the leading zero is part of the key.
 */
const FORMAS: Readonly<Record<string, string>> = {
  '01': 'Efectivo',
  '02': 'Cheque nominativo',
  '03': 'Transferencia electrónica de fondos (incluye SPEI)',
  '04': 'Tarjeta de crédito',
  '28': 'Tarjeta de débito',
  '99': 'Por definir',
}
const METODOS: Readonly<Record<string, string>> = {
  PUE: 'Pago en una sola exhibición (PUE)',
  PPD: 'Pago en parcialidades o diferido (PPD)',
}
const MONEDAS: Readonly<Record<string, string>> = {
  MXN: 'Peso Mexicano (MXN)',
  USD: 'Dólar estadounidense (USD)',
  EUR: 'Euro (EUR)',
}
const TIPOS: Readonly<Record<string, string>> = {
  I: 'Ingreso (I)',
  E: 'Egreso (E)',
  T: 'Traslado (T)',
  N: 'Nómina (N)',
  P: 'Pago (P)',
}

const EXPORTACION: Readonly<Record<string, string>> = {
  '01': '01 - No aplica',
  '02': '02 - Definitiva',
  '03': '03 - Temporal',
}

/**
 * Builds a lookup for one table. Case doesn't matter, but blanks do: "pue" finds its text, and a
 * code that isn't in the table comes back just as it was given.
 */
const en = (textos: Readonly<Record<string, string>>) => (clave: string) =>
  textos[clave.toUpperCase()] ?? clave

export const etiquetaFormaPagoPdf = en(FORMAS)
export const etiquetaMetodoPago = en(METODOS)
export const etiquetaExportacion = en(EXPORTACION)
export const etiquetaMoneda = en(MONEDAS)
export const etiquetaTipoComprobante = en(TIPOS)

/**
 * Unlike `en` it trims the key and puts it before the description, so " g03 " is looked up as
 * "G03". An unknown key is returned trimmed in its own case, a blank one as "Sin definir".
 */
const deCatalogo = (catalogo: readonly ClaveSat[]) => (clave: string) => {
  const hallada = catalogo.find(una => una.clave === clave.trim().toUpperCase())
  return hallada ? `${hallada.clave} - ${hallada.descripcion}` : clave.trim() || 'Sin definir'
}
export const etiquetaRegimen = deCatalogo(regimenesFiscales)
export const etiquetaUsoCfdi = deCatalogo(usosCfdi)

/** Its VAT, rate by rate; in one sum where the XML of another program doesn't part it. */
export function renglonesIva({ traslados, totalImpuestosTrasladados: total }: CfdiLeido) {
  const conIva = traslados.filter(({ importe }) => importe > 0)
  // The single sum stands in only when no transfer carries tax. With no tax at all the list is
  // empty and no VAT line is printed.
  if (!conIva.length && total > 0) return [{ etiqueta: 'IVA', importe: total }]
  // A rate of 16 on a base of 100 reads "IVA 16% sobre" and the formatted 100; without a base the
  // label ends after the rate.
  return conIva.map(({ tasa, base, importe }) => ({
    etiqueta: base > 0 ? `IVA ${tasa}% sobre ${formatearDinero(base)}` : `IVA ${tasa}%`,
    importe,
  }))
}

/**
 * Series "A" and folio "15" give "A-15", a folio alone "15", and neither gives an empty text, by
 * which callers decide whether to print it.
 */
export const serieFolioCfdi = ({ serie, folio }: CfdiLeido): string =>
  [serie, folio].filter(Boolean).join('-')

/** "2026-12-31T18:05:09" as people write it; it has no zone. */
export function fechaLegible(texto: string): string {
  // A date and time without a zone is read as local time and taken apart by local getters, so the
  // clock reading stays as written whatever the zone of the device. A text that is no date is
  // returned untouched.
  const fecha = new Date(texto)
  if (Number.isNaN(fecha.getTime())) return texto
  return `${fechaCorta(fecha)} ${formatearHoraMinutos(fecha.getHours(), fecha.getMinutes(), fecha.getSeconds())}`
}

/** What the QR code leads to; nothing for a preview. */
export function urlVerificacionSat({ timbre, rfcEmisor, rfcReceptor, total }: CfdiLeido): string {
  if (!timbre?.uuid) return ''
  const parte = encodeURIComponent
  // The total has six decimals, 116 becoming 116.000000, and `fe` is the last eight characters of
  // the issuer's seal. These are encoded because a base64 seal can hold "+", "/" and "=", which
  // mean something else in a query.
  return `${VERIFICACION}?id=${parte(timbre.uuid)}&re=${parte(rfcEmisor)}&rr=${parte(rfcReceptor)}&tt=${total.toFixed(6)}&fe=${parte(timbre.selloCfd.slice(-8))}`
}

/**
 * The date goes in raw, not through `fechaLegible`: the string has to repeat the stamp's values
 * character for character.
 */
export const cadenaOriginalTimbre = (timbre: TimbreLeido): string =>
  `||${[timbre.version, timbre.uuid, timbre.fechaTimbrado, timbre.rfcProvCertif, timbre.selloCfd, timbre.noCertificadoSat].join('|')}||`

type Cobro = Pick<DocumentoVenta, 'folioPago' | 'terminacionTarjeta' | 'tipoCobro'>

/** How a sale was collected: the card's last digits, or the reference of a transfer. */
export function notaCobroFactura(
  { folioPago, terminacionTarjeta, tipoCobro }: Cobro,
  formaPago: string,
): string {
  const forma = formaPago.trim()
  // Masking is dropped: "**** 1234" leaves "1234". A card payment without digits gets no note,
  // since the transfer branch below asks for "03".
  const digitos = terminacionTarjeta.replace(/\D/g, '')
  if ((forma === '04' || forma === '28') && digitos)
    return `Tarjeta de ${forma === '04' ? 'crédito' : 'débito'} terminación ${digitos}`
  const referencia = folioPago.trim().slice(0, 40)
  if (forma !== '03' || !referencia) return ''
  return `${tipoCobro.trim().toUpperCase() === 'DEPOSITO' ? 'Depósito' : 'Transferencia'} ref. ${referencia}`
}
