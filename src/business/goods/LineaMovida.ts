/** What a row tells of goods that move, beside their product and how many they are. */
export interface LineaMovida {
  /** UUID of their size or colour, and of their batch. */
  readonly variante?: string
  readonly lote?: string
  /** UUID of the branch, where it isn't that of this till. */
  readonly sucursal?: string
  /** What a piece cost, without VAT. */
  readonly costo?: number
}

/** Its columns, the same in every table whose rows count for the stock. */
export const columnasMovidas = ({ variante, lote, sucursal, costo }: LineaMovida) => ({
  id_variante: variante || undefined,
  id_lote: lote || undefined,
  id_sucursal: sucursal || undefined,
  costo_unitario: costo,
})
