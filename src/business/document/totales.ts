import { redondear2 } from '#data/database/valores'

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
  /** The rate in force, in percent; that of a fixed amount follows from the subtotal. */
  readonly tasaIva: number
  readonly iva: number
  readonly descuento: number
  readonly total: number
}

type Importe = { readonly cantidad: number; readonly precioUnitario: number }

const importeLinea = ({ cantidad, precioUnitario }: Importe) => cantidad * precioUnitario
const sumarLineas = (lineas: readonly Importe[]) =>
  lineas.reduce((suma, linea) => suma + importeLinea(linea), 0)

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
  for (let i = 0; i < Math.abs(sobra) && orden.length > 0; i++) centavos[orden[i % orden.length]!]! += paso
  return centavos.map(uno => uno / 100)
}

/** What each line shows, without VAT; together they are the subtotal. */
export const importesDeLineas = (lineas: readonly Importe[]): number[] =>
  repartirCentavos(lineas.map(importeLinea), redondear2(sumarLineas(lineas)))

/** What one piece shows beside the amount of its line: where there is only one, both are the same to the cent. */
export const precioVisto = ({ cantidad, precioUnitario }: Importe, importe = precioUnitario): number =>
  cantidad === 1 ? importe : precioUnitario

/** With their VAT: together they are the document before its discount. */
export function importesConIva(
  lineas: readonly Importe[],
  { subtotal, ivaMonto }: { readonly subtotal: number; readonly ivaMonto: number },
): number[] {
  const suma = sumarLineas(lineas)
  const factor = suma > 0 ? (subtotal + ivaMonto) / suma : 1
  return repartirCentavos(
    lineas.map(linea => importeLinea(linea) * factor),
    redondear2(subtotal + ivaMonto),
  )
}

function tasaEnVigor({ aplicaIva, tasaIva, ivaFijo }: ImpuestosDocumento, subtotal: number): number {
  if (!aplicaIva) return 0
  if (ivaFijo === undefined || subtotal <= 0.009) return tasaIva
  return ivaFijo > 0.009 ? (ivaFijo / subtotal) * 100 : 0
}

/**
 * What a document costs, in whole cents, so that its printed figures add up. Screen, stored record, ticket and cloud
 * row all take their figures from here.
 */
export function calcularTotales(
  lineas: readonly Importe[],
  impuestos: ImpuestosDocumento,
  descuento = 0,
): TotalesDocumento {
  const suma = sumarLineas(lineas)
  const tasaIva = tasaEnVigor(impuestos, suma)
  const subtotal = redondear2(suma)
  const iva = redondear2(impuestos.aplicaIva ? (impuestos.ivaFijo ?? (suma * tasaIva) / 100) : 0)
  const rebaja = redondear2(Math.max(descuento, 0))
  return { subtotal, tasaIva, iva, descuento: rebaja, total: redondear2(subtotal + iva - rebaja) }
}
