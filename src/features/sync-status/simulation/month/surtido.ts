import type { Articulo } from '#business/article/Articulo'

/** What a customer pays for any piece, and what it costs the shop, with and without VAT. */
export const PAGA = 116
export const COMPRA = 11.6
export const CUESTA = 10
/** Where somebody got a discount. */
export const REBAJADA = 104.4
/** What somebody owes each week. */
export const RENTA = 50
/** What somebody leaves for a crate. */
export const DEPOSITO = 25

interface DeClase {
  readonly tallas: readonly string[]
  readonly de?: Partial<Articulo>
}

/** One of each kind of goods. */
const SURTIDO = {
  CLAVO: { tallas: [''] },
  PLAYERA: { tallas: ['M', 'G'] },
  CREMA: { tallas: [''], de: { perecedero: true } },
  TALADRO: { tallas: [''], de: { controlaSerie: true } },
  // Sold in sets.
  BROCA: { tallas: ['8 MM', '10 MM'] },
}
export type Clase = keyof typeof SURTIDO
export const CLASES: Record<Clase, DeClase> = SURTIDO
export const TODAS = Object.keys(SURTIDO) as Clase[]

export const SIN_TALLA = TODAS.filter(clase => !CLASES[clase].tallas[0])

export const CLIENTES = ['ANA', 'BETO'] as const
export type Cliente = (typeof CLIENTES)[number]

export const PROVEEDORES = ['SURTIDORA', 'DON CHON'] as const
export type Proveedor = (typeof PROVEEDORES)[number]
