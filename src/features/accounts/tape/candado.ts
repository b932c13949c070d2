import { estaCancelada, folioCfdiTexto, type ResumenVenta } from '#business/document/DocumentoVenta'
import { tieneFactura } from '#business/invoice/tieneFactura'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { buscar } from '#registry'
import type { RenglonCinta } from './RenglonCinta'

type ConFactura = Pick<RenglonCinta, 'factura'>

/** What keeps a line as it is: an invoice that says so, or a document that waits for its invoice. */
export interface Candado {
  readonly facturado: boolean
  /** The document; nothing while it is on its way here. */
  readonly venta?: ResumenVenta
}

/** Nothing for a line that may be changed. With a cancelled invoice it is as free as without one. */
export function candadoDe({ factura }: ConFactura): Candado | undefined {
  if (!factura) return undefined
  const venta = buscar('ListaVentas').porUuid(factura)
  if (!venta) return { facturado: false }
  if (estaCancelada(venta)) return undefined
  const conFolio = venta.uuidCfdi.trim() !== ''
  return conFolio && !tieneFactura(venta) ? undefined : { facturado: conFolio, venta }
}

const folioDe = ({ facturado, venta }: Candado) =>
  (facturado && venta && folioCfdiTexto(venta)) || (venta?.folio ?? '')

/** " (F-15)", or the document that waits for its invoice; empty for a line on neither. */
export function enQueFactura(renglon: ConFactura): string {
  const candado = candadoDe(renglon)
  const folio = candado && folioDe(candado)
  return folio ? ` (${candado.facturado ? 'F-' : 'doc. '}${folio})` : ''
}

/** "Factura F-15", or the document that waits for its invoice. */
export const nombreCandado = (candado: Candado): string =>
  `${candado.facturado ? 'Factura F-' : 'Documento '}${folioDe(candado)}`

export function textoCandado(candado: Candado): string {
  if (!candado.venta) return 'Renglón en un documento que aún no llega a este equipo'
  return candado.facturado
    ? `Renglón facturado en F-${folioDe(candado)}; cancela el CFDI para modificarlo`
    : `Renglón reservado en el documento ${folioDe(candado)} sin timbrar; libéralo o timbra para continuar`
}

/** Whoever changes what stands on an invoice would owe something else than it says. */
export async function exigirLibres(renglones: readonly ConFactura[]): Promise<void> {
  const facturas = renglones.flatMap(({ factura }) => factura || [])
  if (facturas.length) await buscar('ListaVentas').traer(facturas)
  for (const renglon of renglones) {
    const candado = candadoDe(renglon)
    if (candado) throw new ErrorExplicado(textoCandado(candado))
  }
}
