import { buscar } from '#registry'
import { type Importe, importesConIva, importesDeLineas, precioPagado, precioVisto } from './totales'

/**
 * What the lines of a document show on screen. A shop whose prices have their VAT in them reads there what the customer
 * hears; any other the prices to which VAT is added below.
 */
export function cifrasVistas(
  lineas: readonly Importe[],
  documento: { readonly subtotal: number; readonly ivaMonto: number },
) {
  const conIva = documento.ivaMonto > 0 && buscar('PreferenciasApp').tecleaPreciosConIva
  const importes = conIva ? importesConIva(lineas, documento) : importesDeLineas(lineas)
  const precios = lineas.map((linea, i) =>
    precioVisto(conIva ? { ...linea, precioUnitario: precioPagado(linea) } : linea, importes[i]),
  )
  return { conIva, importes, precios }
}
