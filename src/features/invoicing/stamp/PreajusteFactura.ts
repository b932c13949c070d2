import type { Cliente } from '#business/customer/Cliente'
import type { ModoIva } from '#business/invoice/ModoIva'

/** What a caller wants chosen already; what is missing the document tells. */
export interface PreajusteFactura {
  readonly metodoPagoSat?: string
  readonly formaPagoSat?: string
  readonly usoCfdi?: string
  readonly modoIva?: ModoIva
}

const suUso = (cliente: Cliente | undefined) => cliente && [cliente.idUuid, cliente.usoCfdiCliente].join()

/** What an invoice is used for is its receiver's affair: another one, or another use in his record, counts instead of what was chosen. */
export const sinUsoAjeno = (
  preajuste: PreajusteFactura | undefined,
  antes: Cliente | undefined,
  ahora: Cliente | undefined,
): PreajusteFactura | undefined =>
  suUso(antes) === suUso(ahora) ? preajuste : { ...preajuste, usoCfdi: undefined }
