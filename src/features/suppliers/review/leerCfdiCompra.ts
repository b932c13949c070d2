/*
 * Turns the XML of a Mexican electronic invoice (CFDI) into the same DocumentoCompra that the
 * cloud's reading of a photo ends in. leerCfdiCompra first refuses what is no purchase invoice by
 * throwing CfdiNoSirve, then reads the header and sends the concepts one by one through
 * leerConcepto. Amounts in another currency are multiplied by the invoice's exchange rate, so
 * total, withheld taxes and unit costs share one currency. The lines leave without a product,
 * which reconocer looks for afterwards.
 */
import { leerFechaFlexible, leerRealFlexible, redondear2, textoONulo } from '#data/database/valores'
import { buscarNodos, leerXml, type NodoXml, nombreLocal } from '#ui/files/leerXml'
import type { DocumentoCompra, LineaLeida } from './DocumentoCompra'

/** Its message tells the user why this isn't an invoice for goods. */
export class CfdiNoSirve extends Error {
  override name = 'CfdiNoSirve'
}

/**
 * A type that isn't listed, such as I, passes the check, and so does a missing one.
 */
const OTROS_TIPOS: Record<string, string> = {
  E: 'Ese XML es una nota de crédito, no una factura de compra.',
  P: 'Ese XML es un complemento de pago, no una factura de compra.',
  T: 'Ese XML es una carta de traslado, no una factura de compra.',
  N: 'Ese XML es un recibo de nómina, no una factura de compra.',
}

const IVA = '002'

/** Many invoices tell the unit only by its key. */
const UNIDADES: Record<string, string> = {
  H87: 'pieza',
  XUN: 'pieza',
  EA: 'pieza',
  KGM: 'kilo',
  GRM: 'gramo',
  LTR: 'litro',
  MLT: 'mililitro',
  MTR: 'metro',
  XBX: 'caja',
  XPK: 'paquete',
  XBG: 'bolsa',
  XSA: 'costal',
  XRO: 'rollo',
  XBJ: 'cubeta',
  PR: 'par',
  SET: 'juego',
  KT: 'kit',
  DZN: 'docena',
  MIL: 'millar',
  TNE: 'tonelada',
  E48: 'servicio',
}
/**
 * Compares names without their prefix and looks at direct children only. It takes undefined too,
 * so nested calls end in undefined where a level is missing.
 */
const hijo = (nodo: NodoXml | undefined, nombre: string) =>
  nodo?.hijos.find(uno => nombreLocal(uno.nombre) === nombre)
/**
 * Missing or unreadable counts as 0, so callers can put their own default behind it with ||.
 */
const numero = (nodo: NodoXml, nombre: string) => leerRealFlexible(nodo.atributos[nombre]) ?? 0

/** The price holds the discount and the taxes on the product itself; VAT stays apart, as a rate. */
function leerConcepto(concepto: NodoXml, cambio: number): LineaLeida {
  const { atributos } = concepto
  const clave = atributos.ClaveUnidad?.trim().toUpperCase() ?? ''
  // Never 0, because the unit cost is divided by it.
  const cantidad = numero(concepto, 'Cantidad') || 1
  const traslados = hijo(hijo(concepto, 'Impuestos'), 'Traslados')?.hijos ?? []
  const deIva = traslados.find(({ atributos: a }) => a.Impuesto === IVA)
  const otros = traslados
    .filter(({ atributos: a }) => a.Impuesto !== IVA)
    .reduce((suma, traslado) => suma + numero(traslado, 'Importe'), 0)
  const importe = numero(concepto, 'Importe') || numero(concepto, 'ValorUnitario') * cantidad
  // With 10 boxes, Importe 1000, Descuento 20 and another tax of 78.40, one box costs (1000 - 20 +
  // 78.40) / 10 = 105.84. A rate of 0 may mean zero-rated, untaxed or exempt; only `exento` marks
  // the last.
  return {
    codigo: atributos.NoIdentificacion?.trim() ?? '',
    descripcion: (atributos.Descripcion ?? '').replace(/\s+/g, ' ').trim(),
    cantidad,
    unidad: textoONulo(atributos.Unidad) ?? UNIDADES[clave] ?? clave,
    costoUnitario: Number(
      (((importe - numero(concepto, 'Descuento') + otros) / cantidad) * cambio).toFixed(6),
    ),
    tasaIva: deIva ? numero(deIva, 'TasaOCuota') : 0,
    ...(/^exento$/i.test(deIva?.atributos.TipoFactor ?? '') && { exento: true as const }),
    candidatos: [],
    confianza: 'sin_match',
    factorConversion: 1,
    claveProdServ: textoONulo(atributos.ClaveProdServ),
    claveUnidad: textoONulo(atributos.ClaveUnidad),
  }
}

/** A supplier's invoice as the tax authority has it, read without any help. */
export function leerCfdiCompra(xml: string): DocumentoCompra {
  const comprobante = hijo(leerXml(xml), 'Comprobante')
  if (!comprobante) throw new CfdiNoSirve('Ese XML no es una factura (CFDI).')
  const { atributos } = comprobante
  // Version 3.2 writes the attribute in lower case. Without either one the number is NaN, which
  // isn't below 3.3, so the file goes on to the next check.
  if (Number(atributos.Version ?? atributos.version) < 3.3)
    throw new CfdiNoSirve(
      'Esa factura es de una versión que dejó de usarse en 2017. Agrega sus artículos a mano.',
    )
  const tipo = atributos.TipoDeComprobante?.toUpperCase() ?? ''
  if (OTROS_TIPOS[tipo]) throw new CfdiNoSirve(OTROS_TIPOS[tipo])
  const emisor = hijo(comprobante, 'Emisor')?.atributos
  const moneda = atributos.Moneda ?? 'MXN'
  const cambio = moneda === 'MXN' ? 1 : numero(comprobante, 'TipoCambio') || 1
  // The stamp lies inside Complemento, where hijo wouldn't reach it from here; without one the
  // uuid stays undefined.
  const timbre = buscarNodos(comprobante, 'TimbreFiscalDigital').next().value
  const total = numero(comprobante, 'Total') * cambio
  const locales = buscarNodos(comprobante, 'ImpuestosLocales').next().value
  const impuestos = [hijo(comprobante, 'Impuestos'), locales].flatMap(nodo => nodo ?? [])
  const sumar = (campo: string) => impuestos.reduce((suma, nodo) => suma + numero(nodo, campo), 0) * cambio
  // Positive lowers what is paid, negative raises it: 9.88 withheld and 30.00 of local taxes on
  // top give -20.12.
  const retenido = sumar('TotalImpuestosRetenidos') + sumar('TotaldeRetenciones') - sumar('TotaldeTraslados')
  return {
    nombreMotor: 'XML del CFDI',
    proveedorTexto: emisor?.Nombre?.trim() ?? '',
    rfcEmisor: textoONulo(emisor?.Rfc)?.toUpperCase(),
    folio: textoONulo([atributos.Serie, atributos.Folio].filter(Boolean).join('')),
    uuid: textoONulo(timbre?.atributos.UUID)?.toLowerCase(),
    fecha: leerFechaFlexible(atributos.Fecha),
    preciosIncluyenIva: false,
    aCredito: atributos.MetodoPago?.toUpperCase() === 'PPD',
    total: total || undefined,
    retenido: redondear2(retenido) || undefined,
    lineas: (hijo(comprobante, 'Conceptos')?.hijos ?? [])
      .filter(({ nombre }) => nombreLocal(nombre) === 'Concepto')
      .map(concepto => leerConcepto(concepto, cambio)),
    advertencias:
      moneda === 'MXN' ? [] : [`La factura está en ${moneda}; los costos se pasaron a pesos a ${cambio}.`],
  }
}
