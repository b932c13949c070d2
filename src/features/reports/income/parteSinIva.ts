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
  // Joined notes have sold nothing by themselves, and older sales may not have been read.
  const faltan = distintas.filter(venta => !partes.has(venta))
  if (faltan.length) await buscar('ListaVentas').traer(faltan)
  const leer = async (venta: string) => {
    const documento = await buscar('ServicioVentas').cargarVentaLocal(venta)
    if (documento?.total) partes.set(venta, ivaPagado(documento) / documento.total)
  }
  await Promise.all(faltan.map(leer))
  return venta => (partes.has(venta) ? 1 - partes.get(venta)! : SIN_IVA_GENERAL)
}
