import { leerCantidad, leerRealFlexible, leerTexto } from '#data/database/valores'

/** One line of a sale as reports add it up. */
export interface RenglonVendido {
  /** UUID of the product; empty for a free line. */
  readonly articulo: string
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** What the customer paid for it, its share of the ticket's discount taken off. */
  readonly pagado: number
  /** What of that was VAT. */
  readonly iva: number
  /** What the goods had cost, without VAT; nothing where nobody knows. */
  readonly costo?: number
  /** What it would have cost without offer, level or a typed price. */
  readonly deLista: number
  /** What those took off it, before any discount on the whole ticket. */
  readonly rebajado: number
  readonly promocion: string
  readonly lote: string
  /** How many pieces of that batch, where they went out in a kit: that one is counted by itself. */
  readonly piezas?: number
  readonly vendedor: string
  /** Of one that its sale had before it got other lines: the local day on which that sold it. */
  readonly dia?: string
}

/** What a customer brought back, below 0, or got for it instead. */
export interface RenglonDevuelto extends RenglonVendido {
  /** The local day on which he did. */
  readonly dia: string
  /** Where (UUID); empty: at the first branch. */
  readonly sucursal: string
}

export const leerRenglonVendido = (json: Readonly<Record<string, unknown>>): RenglonVendido => ({
  articulo: leerTexto(json.articulo),
  nombre: leerTexto(json.nombre),
  sku: leerTexto(json.sku),
  cantidad: leerCantidad(json.cantidad),
  pagado: leerCantidad(json.pagado),
  iva: leerCantidad(json.iva),
  costo: leerRealFlexible(json.costo),
  deLista: leerCantidad(json.deLista),
  rebajado: leerRealFlexible(json.rebajado) ?? leerCantidad(json.deLista) - leerCantidad(json.pagado),
  promocion: leerTexto(json.promocion),
  lote: leerTexto(json.lote),
  piezas: leerRealFlexible(json.piezas),
  vendedor: leerTexto(json.vendedor),
  ...(typeof json.dia === 'string' && { dia: json.dia }),
})
