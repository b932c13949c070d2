/*
 * Turns the XML of an invoice into a flat CfdiLeido. The tree from leerXml is walked by hijo and
 * hijosDe, and atributosDe wraps the attributes of each node in two readers, one for text and one
 * for numbers. These accept a missing node, so an absent part ends as empty texts, zeros or empty
 * lists; only empty XML or a missing Comprobante throws.
 */
import { leerRealFlexible } from '#data/database/valores'
import { buscarNodos, leerXml, type NodoXml, nombreLocal } from '#ui/files/leerXml'
import type { CfdiLeido, ConceptoLeido, TimbreLeido } from './CfdiLeido'

class ErrorCfdi extends Error {}

/** Names in any case: some programs write them so. */
function atributosDe(nodo: NodoXml | undefined) {
  // Keys in lower case match the lookups below, which lower the asked name as well.
  const atributos = new Map(
    Object.entries(nodo?.atributos ?? {}).map(([nombre, valor]) => [nombre.toLowerCase(), valor.trim()]),
  )
  return {
    // With || an attribute that is there but empty takes the default, too.
    texto: (nombre: string, respaldo = '') => atributos.get(nombre.toLowerCase()) || respaldo,
    // Commas are taken for thousands: "1,000.50" gives 1000.5. What is missing becomes 0.
    numero: (nombre: string) =>
      leerRealFlexible(atributos.get(nombre.toLowerCase())?.replaceAll(',', '')) ?? 0,
  }
}

/**
 * Looks at direct children only, by their name without prefix, so "cfdi:Emisor" and "EMISOR" are
 * both found.
 */
const hijo = (nodo: NodoXml | undefined, nombre: string) =>
  nodo?.hijos.find(uno => nombreLocal(uno.nombre).toLowerCase() === nombre.toLowerCase())

const hijosDe = (nodo: NodoXml | undefined, nombre: string) =>
  (nodo?.hijos ?? []).filter(uno => nombreLocal(uno.nombre).toLowerCase() === nombre.toLowerCase())

function leerConcepto(nodo: NodoXml): ConceptoLeido {
  const { texto, numero } = atributosDe(nodo)
  return {
    claveProdServ: texto('ClaveProdServ'),
    noIdentificacion: texto('NoIdentificacion'),
    cantidad: numero('Cantidad'),
    claveUnidad: texto('ClaveUnidad'),
    unidad: texto('Unidad'),
    descripcion: texto('Descripcion'),
    valorUnitario: numero('ValorUnitario'),
    importe: numero('Importe'),
    descuento: numero('Descuento'),
  }
}

function leerTimbre(nodo: NodoXml): TimbreLeido {
  const { texto } = atributosDe(nodo)
  return {
    uuid: texto('UUID'),
    fechaTimbrado: texto('FechaTimbrado'),
    rfcProvCertif: texto('RfcProvCertif'),
    selloCfd: texto('SelloCFD'),
    selloSat: texto('SelloSAT'),
    noCertificadoSat: texto('NoCertificadoSAT'),
    version: texto('Version', '1.1'),
  }
}

function leerTraslado(nodo: NodoXml) {
  const { texto, numero } = atributosDe(nodo)
  // An exempt entry has no rate to read; without this case it would pass for one of 0 %.
  const exento = texto('TipoFactor').toLowerCase() === 'exento'
  // The rate is written as a fraction: 0.160000 becomes 1600, then 16. Rounding before the
  // division keeps float noise out of a value that is compared with whole rates.
  return {
    tasa: exento ? ('exento' as const) : Math.round(numero('TasaOCuota') * 10_000) / 100,
    base: numero('Base'),
    importe: numero('Importe'),
  }
}

/** Reads any invoice: what is missing in it takes its default. */
export function leerCfdiXml(xml: string): CfdiLeido {
  if (!xml.trim()) throw new ErrorCfdi('XML CFDI vacío')
  const comprobante = hijo(leerXml(xml), 'Comprobante')
  if (!comprobante) throw new ErrorCfdi('No se encontró cfdi:Comprobante')
  const { texto, numero } = atributosDe(comprobante)
  const emisor = atributosDe(hijo(comprobante, 'Emisor'))
  const receptor = atributosDe(hijo(comprobante, 'Receptor'))
  // This is the summary of the whole invoice; the Impuestos within each concept are not direct
  // children and stay out.
  const impuestos = hijo(comprobante, 'Impuestos')
  // The stamp lies deeper, within the Complemento, where hijo wouldn't find it. The first one
  // counts, and an invoice not yet stamped gives undefined.
  const timbre = buscarNodos(comprobante, 'TimbreFiscalDigital').next().value
  return {
    version: texto('Version', '4.0'),
    serie: texto('Serie'),
    folio: texto('Folio'),
    fecha: texto('Fecha'),
    formaPago: texto('FormaPago'),
    metodoPago: texto('MetodoPago'),
    moneda: texto('Moneda', 'MXN'),
    tipoDeComprobante: texto('TipoDeComprobante', 'I'),
    lugarExpedicion: texto('LugarExpedicion'),
    subTotal: numero('SubTotal'),
    total: numero('Total'),
    descuento: numero('Descuento'),
    noCertificado: texto('NoCertificado'),
    exportacion: texto('Exportacion', '01'),
    rfcEmisor: emisor.texto('Rfc'),
    nombreEmisor: emisor.texto('Nombre'),
    regimenFiscalEmisor: emisor.texto('RegimenFiscal'),
    rfcReceptor: receptor.texto('Rfc'),
    nombreReceptor: receptor.texto('Nombre'),
    domicilioFiscalReceptor: receptor.texto('DomicilioFiscalReceptor'),
    regimenFiscalReceptor: receptor.texto('RegimenFiscalReceptor'),
    usoCfdi: receptor.texto('UsoCFDI'),
    totalImpuestosTrasladados: atributosDe(impuestos).numero('TotalImpuestosTrasladados'),
    traslados: hijosDe(hijo(impuestos, 'Traslados'), 'Traslado').map(leerTraslado),
    conceptos: hijosDe(hijo(comprobante, 'Conceptos'), 'Concepto').map(leerConcepto),
    timbre: timbre && leerTimbre(timbre),
  }
}
