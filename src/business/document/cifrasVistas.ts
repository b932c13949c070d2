import { buscarOpcional } from '#registry'
import { type Importe, importesConIva, importesDeLineas, precioPagado, precioVisto } from './totales'

/**
 * What the lines of a document show, on screen and on paper. Where a shop's prices have their VAT in them, they show what the
 * customer hears; any other's show the prices to which VAT is added below, and say so.
 */
export function cifrasVistas(
  lineas: readonly Importe[],
  documento: { readonly subtotal: number; readonly ivaMonto: number },
  // Beside other prices with VAT, theirs have it, too.
  comoSePagan = buscarOpcional('PreferenciasApp')?.tecleaPreciosConIva !== false,
) {
  const gravado = documento.ivaMonto > 0
  const conIva = gravado && comoSePagan
  const importes = conIva ? importesConIva(lineas, documento) : importesDeLineas(lineas, documento.subtotal)
  const precios = lineas.map((linea, i) =>
    precioVisto(conIva ? { ...linea, precioUnitario: precioPagado(linea) } : linea, importes[i]),
  )
  return { conIva, sinIva: gravado && !conIva, importes, precios }
}
