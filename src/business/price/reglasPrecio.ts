import { precioConIva, precioSinIva } from './precioConIva'

/** What the price rules read of an article. */
interface PreciosArticulo {
  readonly precioVenta: number
  readonly precioCompra: number
  readonly precioMayoreo?: number
  readonly cantidadMinMayoreo?: number
}

/** The price by quantity: wholesale from its minimum on, else the ordinary one. Nobody pays more for taking more. */
export function precioPorCantidad(articulo: PreciosArticulo, cantidad: number) {
  const { precioVenta, precioMayoreo = 0, cantidadMinMayoreo = 0 } = articulo
  const rebaja = precioMayoreo > 0 && !(precioVenta > 0 && precioMayoreo > precioVenta)
  const mayoreo = rebaja && cantidadMinMayoreo > 0 && cantidadMinMayoreo <= cantidad + 0.0001
  return { precio: mayoreo ? precioMayoreo : Math.max(precioVenta, 0), mayoreo }
}

/** What a customer has agreed with the shop. */
export interface NivelCliente {
  readonly nivelPrecio: string
  readonly descuentoFijoPct: number
}

export interface DescuentosNivel {
  readonly descuentoMecanico: number
  readonly descuentoTaller: number
  readonly descuentoFlotilla: number
}

interface PreciosGremio {
  readonly mecanico?: number
  readonly taller?: number
  readonly mayoreo?: number
}

/** A parts shop's own trade discounts, and the trade prices of the part. */
export interface TarifasGremio {
  readonly descuentos?: DescuentosNivel
  readonly precios?: PreciosGremio
}

interface PrecioNivel {
  readonly precio: number
  readonly nivel: string
  /** The price was raised to the cost. */
  readonly pisoAplicado: boolean
}

/** Discounts of a parts shop that set none of its own, in percent. */
export const DESCUENTOS_USUALES: DescuentosNivel = {
  descuentoMecanico: 10,
  descuentoTaller: 15,
  descuentoFlotilla: 18,
}

/** A trade customer's price, never below cost. */
export function precioPorNivel(
  articulo: PreciosArticulo,
  cliente: NivelCliente | undefined,
  { descuentos = DESCUENTOS_USUALES, precios: gremio = {} }: TarifasGremio = {},
): PrecioNivel {
  const { precioVenta: lista, precioCompra: costo } = articulo
  const nivel = cliente?.nivelPrecio ?? 'publico'
  const fijo = cliente?.descuentoFijoPct ?? 0
  if (nivel === 'publico' && fijo <= 0) return { precio: lista, nivel, pisoAplicado: false }

  const tarifas: Record<string, [precio: number | undefined, porcentaje: number]> = {
    mecanico: [gremio.mecanico, descuentos.descuentoMecanico],
    taller: [gremio.taller, descuentos.descuentoTaller],
    flotilla: [gremio.mayoreo || gremio.taller, descuentos.descuentoFlotilla],
    mayoreo: [gremio.mayoreo, descuentos.descuentoFlotilla],
  }
  const [precioGremio = 0, porcentajeNivel] = tarifas[nivel] ?? [undefined, 0]
  const porcentaje = Math.max(porcentajeNivel, fijo)
  const rebajado = porcentaje > 0 ? lista * (1 - porcentaje / 100) : lista
  const precio = precioGremio > 0 ? precioGremio : rebajado
  const pisoAplicado = costo > 0 && costo > precio
  // In whole cents of what he pays: three parts then come to what their prices add up to.
  const suyo = precioSinIva(precioConIva(pisoAplicado ? costo : precio))
  return { precio: precio === lista && !pisoAplicado ? lista : suyo, nivel, pisoAplicado }
}
