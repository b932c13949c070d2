/** Who makes an invoice, or gets it. */
export interface PersonaFactura {
  readonly rfc: string
  readonly nombre: string
  readonly regimenFiscal: string
  readonly codigoPostal: string
}

/** What an invoice to the general public stands for: the sales of one month. */
export interface InformacionGlobal {
  readonly mes: number
  readonly anio: number
}
