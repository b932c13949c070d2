import type { Articulo } from '#business/article/Articulo'
import type { CobroSinVenta } from '#business/drawer/cobroSinVenta'
import { costoCobrado, costoConIva, precioConIva } from '#business/price/precioConIva'
import { preciosBajoCosto } from '#business/price/preciosDesfasados'
import type { PistaSat } from '#business/supplier/datosSat'
import type { VinculoPrecarga } from '#business/supplier/recepcion'
import { redondear2 } from '#data/database/valores'
import { preciosGremio } from '#features/autoparts/tarifasGremio'
import { leerDinero } from '#ui/text/formato'
import type { RenglonMovido } from '../completarRenglones'
import { sumarLineas } from './Ingreso'

export interface RenglonIngreso extends RenglonMovido {
  /** What one costs, as the paper has it: with VAT or without. */
  readonly precio: string
  readonly conIva: boolean
  /** What it is known to cost without VAT, to the ten-thousandth: as long as its price reads so, this counts. */
  readonly neto: number
  readonly iva: number
  readonly nota: string
  /** The last day of goods that don't keep, where their boxes tell it; what was typed, while that is no day. */
  readonly caduca?: string
  /** It gets no labels when the receipt is saved. */
  readonly sinEtiqueta?: boolean
  /** What customers pay for one from now on, VAT included. */
  readonly venta?: number
  /** What the supplier's invoice calls it for the tax authority. */
  readonly sat?: PistaSat
}

export interface DatosIngreso {
  proveedor: string
  aCredito: boolean
  /** Paid with cash out of the drawer. */
  deCaja: boolean
  /** Another till that had paid it, and has that money again: the receipt was cancelled there, and is only typed once more. */
  otraCaja: CobroSinVenta | undefined
  fecha: Date | undefined
  referencia: string
  observaciones: string
  lineas: readonly RenglonIngreso[]
  vinculo: VinculoPrecarga | null
}

/** In cents; screws cost less than one: below a peso up to four decimals stay. */
export function escribirCosto(neto: number, iva: number, conIva: boolean): string {
  const costo = costoCobrado(neto, conIva ? iva : 0)
  return costo >= 1 || redondear2(costo) === costo ? costo.toFixed(2) : String(costo)
}

export const sinTocar = ({ neto, iva, conIva, precio }: RenglonIngreso) =>
  precio === escribirCosto(neto, iva, conIva)

/** What one costs: a price that still reads as it was shown keeps its last decimals. */
export function costoDe(renglon: RenglonIngreso): number {
  const { neto, iva, conIva, precio } = renglon
  return sinTocar(renglon) ? costoCobrado(neto, conIva ? iva : 0) : (leerDinero(precio) ?? 0)
}

/**
 * What one costs with the VAT of its product, and the shelf price that is to pay for it: 0 where it has none yet. Nothing where the cost
 * isn't known.
 */
export function frenteAlPrecio(renglon: RenglonIngreso, articulo: Articulo) {
  const precio = renglon.venta ?? precioConIva(articulo.precioVenta)
  const neto = costoDe(renglon) / (renglon.conIva ? 1 + renglon.iva : 1)
  const costo = costoConIva({ ...articulo, precioCompra: neto })
  // Sizes may have prices of their own.
  return costo > 0 && !renglon.variante ? { costo, precio } : undefined
}

/** The prices for many, for a package or for workshops that no longer pay for it. */
export function otrosBajoCosto(renglon: RenglonIngreso, articulo: Articulo): string[] {
  if (renglon.variante || !costoDe(renglon)) return []
  const neto = costoDe(renglon) / (renglon.conIva ? 1 + renglon.iva : 1)
  return preciosBajoCosto({ ...articulo, precioCompra: neto }, preciosGremio(articulo))
}

/** Costs of one receipt are all typed alike. */
export const conIvaDe = (lineas: readonly RenglonIngreso[]) => lineas[0]?.conIva ?? true

/** As it will be saved. */
export const totalesCaptura = ({ lineas, vinculo }: Pick<DatosIngreso, 'lineas' | 'vinculo'>) =>
  sumarLineas(
    lineas.map(linea => ({ cantidad: linea.cantidad, iva: linea.iva, costo: costoDe(linea) })),
    conIvaDe(lineas),
    vinculo ?? undefined,
  )

/** A line as older programs kept it. */
interface RenglonAnterior extends Omit<RenglonIngreso, 'clave' | 'precio' | 'neto' | 'conIva' | 'iva'> {
  clave: number
  costo: string
  neto?: number
  conIva?: boolean
  iva?: number
}

/**
 * What an older program left half typed. It once didn't say whether its costs have VAT: they had none, or their line told
 * its rate; what was owed beyond them stood with the paper.
 */
export function actualizarBorrador(escrito: Partial<DatosIngreso>): Partial<DatosIngreso> {
  const { porPagar = 1 } = { ...escrito.vinculo } as { porPagar?: number }
  const lineas = escrito.lineas?.map((linea: RenglonIngreso | RenglonAnterior): RenglonIngreso => {
    if (!('costo' in linea)) return linea
    const { costo, iva = porPagar - 1, conIva, ...igual } = linea
    const clave = String(linea.clave)
    if (conIva !== undefined) return { ...igual, clave, conIva, iva, neto: linea.neto ?? 0, precio: costo }
    const neto = (leerDinero(costo) ?? 0) / (linea.iva ? 1 + iva : 1)
    return { ...igual, clave, conIva: false, iva, neto, precio: escribirCosto(neto, iva, false) }
  })
  return lineas ? { ...escrito, lineas } : escrito
}
