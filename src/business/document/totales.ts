import { redondear2 } from '#data/database/valores'
import { sinRedondeo } from '../price/precioConIva'

export const IVA_GENERAL = 16

interface ImpuestosDocumento {
  readonly aplicaIva: boolean
  /** Percent. */
  readonly tasaIva: number
  /** Where documents with different rates were joined: their VAT as it was, whatever the rate says. */
  readonly ivaFijo?: number
}

export interface TotalesDocumento {
  readonly subtotal: number
  /** The rate in force, in percent; that of a fixed amount follows from what is taxed. Some lines have their own. */
  readonly tasaIva: number
  readonly iva: number
  readonly descuento: number
  readonly total: number
}

export interface Importe {
  readonly cantidad: number
  readonly precioUnitario: number
  readonly tasaIva?: number
}

/**
 * Of a price that was typed with VAT a line keeps six decimals. For 500 pieces at $0.14 that is too few: they would cost
 * $70.01, so it is taken out of the 14 cents once more.
 */
function importeLinea({ cantidad, precioUnitario, tasaIva = IVA_GENERAL }: Importe): number {
  const factor = 1 + tasaIva / 100
  const pagado = precioUnitario * factor
  const enCentavos = sinRedondeo(pagado)
  return cantidad * (enCentavos === pagado ? precioUnitario : enCentavos / factor)
}
const sumar = (montos: readonly number[]) => montos.reduce((suma, monto) => suma + monto, 0)
const sumarLineas = (lineas: readonly Importe[]) => sumar(lineas.map(importeLinea))

/** The half cent of 2.35 kg at $48.50 counts, though a computer has a little less than that. */
const aCentavos = (monto: number) => redondear2(monto + 1e-9)

/** Those on which the document has VAT. */
const gravadas = <L extends Importe>(lineas: readonly L[]) => lineas.filter(({ tasaIva }) => tasaIva !== 0)

/**
 * The amounts in whole cents, so that together they are the total. Each is rounded by itself; the cents that are then
 * missing or too many go to those that rounding changed most.
 */
function repartirCentavos(importes: readonly number[], total: number): number[] {
  const centavos = importes.map(importe => Math.round(redondear2(importe) * 100))
  const sobra = Math.round(total * 100) - centavos.reduce((suma, uno) => suma + uno, 0)
  const paso = Math.sign(sobra)
  const cambio = (i: number) => (importes[i]! * 100 - centavos[i]!) * paso
  const orden = centavos.map((_, i) => i).sort((a, b) => cambio(b) - cambio(a))
  // A total that has nothing to do with its lines leaves more than a cent for each: going round for all of them, a till would stand still.
  const deTodos = Math.trunc(sobra / (orden.length || 1))
  for (const i of orden.slice(0, Math.abs(sobra % orden.length))) centavos[i]! += paso
  return centavos.map(uno => (uno + deTodos) / 100)
}

/** Older documents have a subtotal that lost the half cent of a weighed line. Any other difference is no rounding: whoever made them told none. */
const UN_CENTAVO = 0.011

/** What each line shows, without VAT; together they are the subtotal. */
export function importesDeLineas(lineas: readonly Importe[], subtotal?: number): number[] {
  const suma = aCentavos(sumarLineas(lineas))
  const suyo = subtotal !== undefined && Math.abs(subtotal - suma) < UN_CENTAVO
  return repartirCentavos(lineas.map(importeLinea), suyo ? subtotal : suma)
}

/** What one piece shows beside the amount of its line: where there is only one, both are the same to the cent. */
export const precioVisto = ({ cantidad, precioUnitario }: Importe, importe = precioUnitario): number =>
  cantidad === 1 ? importe : precioUnitario

/** What the customer pays for one piece of it. */
export const precioPagado = ({ precioUnitario, tasaIva = IVA_GENERAL }: Omit<Importe, 'cantidad'>): number =>
  redondear2(precioUnitario * (1 + tasaIva / 100))

/** On how much of it there is VAT, in the figures that its lines show. */
export function baseGravada(lineas: readonly Importe[]): number {
  const importes = importesDeLineas(lineas)
  return redondear2(sumar(importes.filter((_, i) => lineas[i]!.tasaIva !== 0)))
}

/** Rounding each of several documents leaves some cents; more than that is another rate. */
export const CENTAVOS = 0.05

/**
 * A document's VAT is in whole cents. The rate that follows from it would put a cent of the tomatoes on the dearest bottle: $1,250.01
 * beside a shelf that says $1,250.
 */
function tasaSinCentavos(iva: number, gravado: number): number {
  const tasa = gravado ? iva / gravado : 0
  const entera = Math.round(tasa * 100) / 100
  return Math.abs(gravado * entera - iva) <= CENTAVOS ? entera : tasa
}

/** With their VAT: together they are the document before its discount. */
export function importesConIva(
  lineas: readonly Importe[],
  { subtotal, ivaMonto }: { readonly subtotal: number; readonly ivaMonto: number },
): number[] {
  // Those with a rate of their own have that one, the others share what is left.
  const propio = ({ tasaIva = 0 }: Importe) => (ivaMonto > 0 ? tasaIva / 100 : 0)
  const deTodas = lineas.filter(({ tasaIva }) => tasaIva === undefined)
  const resto = ivaMonto - sumar(lineas.map(linea => importeLinea(linea) * propio(linea)))
  const conIva = tasaSinCentavos(resto, sumarLineas(deTodas))
  return repartirCentavos(
    lineas.map(linea => importeLinea(linea) * (1 + (linea.tasaIva === undefined ? conIva : propio(linea)))),
    redondear2(subtotal + ivaMonto),
  )
}

/** What an offer, a level or a typed price took off a line: less than its list price by so much, VAT included. */
export const rebajaDe = (
  { cantidad, precioLista = 0 }: Pick<Importe, 'cantidad'> & { readonly precioLista?: number },
  { tasa, importe }: { readonly tasa: number; readonly importe: number },
): number => Math.max(0, redondear2(redondear2(precioLista * cantidad * (1 + tasa / 100)) - importe))

/** Parts an amount as these are to each other. From the sum up to each, so that the cents of rounding never add up. */
export function repartir(monto: number, pesos: readonly number[]): number[] {
  const todos = sumar(pesos)
  let hasta = 0
  let repartido = 0
  return pesos.map(peso => {
    hasta += peso
    const parte = redondear2((todos ? (hasta * monto) / todos : 0) - repartido)
    repartido = redondear2(repartido + parte)
    return parte
  })
}

interface Pagada extends Importe {
  readonly cascoDe?: number
  readonly parteRebajada?: number
}

/** Of joined notes one may have had a discount: it stays on its own lines, as long as they come to that of the whole. */
function trasSuRebaja(lineas: readonly Pagada[], importes: readonly number[], total: number): number[] {
  const suyos = importes.map((importe, i) => importe * (1 - (lineas[i]!.parteRebajada ?? 0)))
  return Math.abs(sumar(suyos) - total) < CENTAVOS ? suyos : [...importes]
}

/**
 * What was paid for each line; together they are what was charged. A discount is on the goods: who brings his used part gets his
 * whole deposit back, or what there was left to pay of it.
 */
export function importesPagados(
  lineas: readonly Pagada[],
  documento: { readonly subtotal: number; readonly ivaMonto: number; readonly total: number },
): number[] {
  const importes = importesConIva(lineas, documento)
  const rebajados = trasSuRebaja(lineas, importes, documento.total)
  const deDepositos = importes.map((importe, i) => (lineas[i]!.cascoDe ? importe : 0))
  const depositado = Math.min(sumar(deDepositos), documento.total)
  const depositos = repartir(depositado, deDepositos)
  const mercancia = repartir(
    redondear2(documento.total - depositado),
    rebajados.map((importe, i) => (lineas[i]!.cascoDe ? 0 : importe)),
  )
  return lineas.map((_, i) => depositos[i]! + mercancia[i]!)
}

function tasaEnVigor({ aplicaIva, tasaIva, ivaFijo }: ImpuestosDocumento, gravado: number): number {
  if (!aplicaIva) return 0
  if (ivaFijo === undefined || gravado <= 0.009) return tasaIva
  if (Math.abs(ivaFijo - (gravado * tasaIva) / 100) <= CENTAVOS) return tasaIva
  return ivaFijo > 0.009 ? (ivaFijo / gravado) * 100 : 0
}

/**
 * What a document costs, with VAT on those lines that have any, in whole cents, so that its printed figures add up. Screen, stored record, ticket and cloud
 * row all take their figures from here.
 */
export function calcularTotales(
  lineas: readonly Importe[],
  impuestos: ImpuestosDocumento,
  descuento = 0,
): TotalesDocumento {
  const tasaIva = tasaEnVigor(impuestos, sumarLineas(gravadas(lineas)))
  const ivaDe = (linea: Importe) => (importeLinea(linea) * (linea.tasaIva ?? tasaIva)) / 100
  const neto = sumarLineas(lineas)
  const subtotal = aCentavos(neto)
  // Rounded with its VAT: one line alone costs what it costs beside others.
  const deLineas = () => aCentavos(neto + sumar(lineas.map(ivaDe))) - subtotal
  const iva = redondear2(impuestos.aplicaIva ? (impuestos.ivaFijo ?? deLineas()) : 0)
  const rebaja = redondear2(Math.max(descuento, 0))
  return { subtotal, tasaIva, iva, descuento: rebaja, total: redondear2(subtotal + iva - rebaja) }
}

/** The VAT of these lines before it is rounded. That of joined notes is an amount, and no whole rate follows from it. */
export function ivaExacto(
  lineas: readonly Importe[],
  { ivaMonto, ivaPorcentaje }: { readonly ivaMonto: number; readonly ivaPorcentaje: number },
): number {
  const iva = sumar(lineas.map(linea => (importeLinea(linea) * (linea.tasaIva ?? ivaPorcentaje)) / 100))
  return Number.isInteger(ivaPorcentaje) && Math.abs(iva - ivaMonto) < UN_CENTAVO ? iva : ivaMonto
}

/**
 * With which VAT a stored document costs what it says. Where several were joined that may be more or less than its rate gives, be it
 * by a cent: then it stays as it was.
 */
export function ivaGuardado(
  lineas: readonly Importe[],
  documento: {
    readonly ivaMonto: number
    readonly ivaPorcentaje: number
    readonly descuentoMonto: number
    readonly total: number
  },
): ImpuestosDocumento {
  const { ivaMonto, ivaPorcentaje, descuentoMonto, total } = documento
  const conIva = ivaMonto > 0.009
  const impuestos = {
    aplicaIva: conIva || ivaPorcentaje > 0.001,
    tasaIva: ivaPorcentaje > 0.001 ? ivaPorcentaje : IVA_GENERAL,
  }
  const deTasa = calcularTotales(lineas, impuestos, descuentoMonto)
  if (!conIva || deTasa.total === total) return impuestos
  const fijo = { ...impuestos, ivaFijo: redondear2(total + descuentoMonto - deTasa.subtotal) }
  return { ...fijo, tasaIva: calcularTotales(lineas, fijo).tasaIva }
}
