import type { ModoIva } from '#business/invoice/ModoIva'

/** What a caller wants chosen already; what is missing the document tells. */
export interface PreajusteFactura {
  readonly metodoPagoSat?: string
  readonly formaPagoSat?: string
  readonly usoCfdi?: string
  readonly modoIva?: ModoIva
}
