import type { InformacionGlobal, PersonaFactura } from './PersonaFactura'

/** In percent; goods may also be exempt, which isn't the same as 0 %. */
export type TasaFactura = number | 'exento'

/** One line of an invoice before its amounts are worked out. */
export interface RenglonFactura {
  readonly descripcion: string
  /** The shop's own code for it. */
  readonly noIdentificacion: string
  readonly claveProdServ: string
  readonly claveUnidad: string
  readonly objetoImp: string
  readonly cantidad: number
  /** Without VAT. */
  readonly precioUnitario: number
  readonly tasa: TasaFactura
}

/** One line as the tax authority wants it: amounts in millionths of a peso. */
export interface ConceptoFactura extends RenglonFactura {
  readonly importe: number
  readonly descuento: number
  /** What its VAT is reckoned on. */
  readonly base: number
  /** Nothing where it is exempt or no matter of VAT. */
  readonly iva?: number
}

export interface TrasladoFactura {
  readonly tasa: TasaFactura
  readonly base: number
  readonly importe: number
}

/** The amounts of an invoice. Those of the document are in whole cents. */
export interface ImportesFactura {
  readonly conceptos: readonly ConceptoFactura[]
  readonly subTotal: number
  readonly descuento: number
  /** VAT by rate. */
  readonly traslados: readonly TrasladoFactura[]
  readonly total: number
}

/** All that an invoice says, before anybody has stamped it. */
export interface SolicitudTimbrado extends ImportesFactura {
  readonly serie: string
  readonly folio: string
  readonly fecha: Date
  readonly formaPago: string
  readonly metodoPago: string
  readonly lugarExpedicion: string
  readonly emisor: PersonaFactura
  readonly receptor: PersonaFactura & { readonly usoCfdi: string }
  /** Only for the general public. */
  readonly global?: InformacionGlobal
}
