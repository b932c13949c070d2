/*
 * Describes an invoice read back from its XML, as plain read-only data: codes, dates and seals
 * stay text, amounts and quantities are numbers. The lines, the VAT by rate and the stamp hang
 * from the invoice itself, and the stamp is also what the XML writer takes to write a stamped
 * invoice again.
 */
import type { TasaFactura } from './SolicitudTimbrado'

export interface ConceptoLeido {
  readonly claveProdServ: string
  readonly noIdentificacion: string
  readonly cantidad: number
  readonly claveUnidad: string
  readonly unidad: string
  readonly descripcion: string
  readonly valorUnitario: number
  readonly importe: number
  readonly descuento: number
}

/** The seal of the tax authority. */
export interface TimbreLeido {
  readonly uuid: string
  readonly fechaTimbrado: string
  readonly rfcProvCertif: string
  readonly selloCfd: string
  readonly selloSat: string
  readonly noCertificadoSat: string
  readonly version: string
}

/** An invoice as its XML tells it. */
export interface CfdiLeido {
  readonly version: string
  readonly serie: string
  readonly folio: string
  /**
   * Text as in the XML, which has no zone: made into a Date, it would be taken in the zone of the
   * device.
   */
  readonly fecha: string
  readonly formaPago: string
  readonly metodoPago: string
  readonly moneda: string
  readonly tipoDeComprobante: string
  readonly lugarExpedicion: string
  readonly subTotal: number
  readonly total: number
  readonly descuento: number
  readonly noCertificado: string
  readonly exportacion: string
  readonly rfcEmisor: string
  readonly nombreEmisor: string
  readonly regimenFiscalEmisor: string
  readonly rfcReceptor: string
  readonly nombreReceptor: string
  readonly domicilioFiscalReceptor: string
  readonly regimenFiscalReceptor: string
  readonly usoCfdi: string
  readonly totalImpuestosTrasladados: number
  readonly traslados: readonly {
    /**
     * In percent, while the XML has a fraction: 0.160000 there is 16 here.
     */
    readonly tasa: TasaFactura
    readonly base: number
    readonly importe: number
  }[]
  readonly conceptos: readonly ConceptoLeido[]
  /** Nothing on a preview. */
  readonly timbre?: TimbreLeido
}
