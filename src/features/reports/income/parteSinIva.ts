import { ivaPagado } from '#business/document/desglose'
import { IVA_GENERAL } from '#business/document/totales'
import { obtenerLineasVendidas } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'

const SIN_IVA_GENERAL = 1 / (1 + IVA_GENERAL / 100)

/**
 * Of what each of these sales (UUID) charged, the part that isn't VAT. What a customer needn't pay any more costs the shop that
 * part alone: a discount at the till lowers the VAT, too.
 */
export async function parteSinIva(ventas: readonly string[]): Promise<(venta: string) => number> {
  const distintas = [...new Set(ventas)].filter(Boolean)
  const partes = await obtenerLineasVendidas().parteDeIva(distintas)
  for (const venta of distintas) {
    // Joined notes have sold nothing by themselves, and older sales may not have been read.
    const documento = partes.has(venta) ? undefined : await buscar('ServicioVentas').cargarVentaLocal(venta)
    if (documento?.total) partes.set(venta, ivaPagado(documento) / documento.total)
  }
  return venta => (partes.has(venta) ? 1 - partes.get(venta)! : SIN_IVA_GENERAL)
}
