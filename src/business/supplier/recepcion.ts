/*
 * What other features hand over to the warehouse. A goods receipt gets it from `#features/suppliers/puertas`:
 * `precargarIngreso` reads a ticket or an invoice, `ingresoDePedido` takes the order that the page's address names,
 * `recepcionDePedido` ticks off what came of it, and `alGuardarIngreso` is told when the receipt is saved. Rows of "compras" for which `esPedido` holds are orders, no receipts.
 */

/** One product that came in, for the goods receipt to show and save. */
export interface LineaAplicadaPrecarga {
  /** The product's number, see `ListaArticulos.porNumero`. */
  readonly idArticulo: number
  /** UUID of the size or colour, where that was ordered. */
  readonly variante?: string
  /** Whole pieces, unless it is weighed or measured. */
  readonly cantidad: number
  /** Of one piece, without VAT; where missing, what the product costs by its record. */
  readonly costoUnitario?: number
  /** The rate of the VAT on it; where missing, that of the product. */
  readonly iva?: number
  /** "12 caja x 24", or empty. */
  readonly nota: string
  readonly claveProdServ?: string
  readonly claveUnidad?: string
}

/** What a supplier calls one of our products. */
export interface AliasArticuloProveedor {
  readonly codigo: string
  readonly descripcion: string
  readonly idArticulo: number
  readonly unidadProveedor?: string
  /** Pieces in one of his units. */
  readonly factorConversion: number
  /** How many of his units the paper has, and what they cost together without VAT: who corrects the pieces changes neither. */
  readonly unidades?: number
  readonly importe?: number
}

/** Where a receipt comes from. It keeps this until it is saved, and then gives it to `alGuardarIngreso` of the suppliers. */
export interface VinculoPrecarga {
  /** UUID of the supplier order. */
  readonly idPedido?: string
  /** The row of "compras" keeps both, as "folio_proveedor" and "uuid_cfdi": by them a second receipt of one paper is seen. */
  readonly folioProveedor?: string
  readonly uuidCfdi?: string
  /** Whose paper it is, for the tax authority. */
  readonly rfcEmisor?: string
  /** What the paper comes to. */
  readonly totalDocumento?: number
  /** By so much that is less than its lines with VAT: taxes withheld. */
  readonly retenido?: number
  readonly alias: readonly AliasArticuloProveedor[]
  /** Under which the photos or papers wait that it was read from. */
  readonly idsDocumentos?: readonly string[]
}

/** What a goods receipt begins with: an order that has arrived, or a ticket or invoice that was read. */
export interface ResultadoRevisionPrecarga {
  /** UUID of the supplier. */
  readonly idProveedor?: string
  readonly referencia: string
  readonly fecha?: Date
  readonly aCredito: boolean
  /** Whether its costs are to be shown with VAT; missing where there is no paper yet. */
  readonly conIva?: boolean
  readonly lineas: readonly LineaAplicadaPrecarga[]
  readonly vinculo: VinculoPrecarga
}
