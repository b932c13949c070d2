import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { unidaEn } from '#business/document/notasUnidas'
import { buscar } from '#registry'
import { traerPorFolio } from './traerPorFolio'

/** The sale, however old, that tells what is owed of this one (UUID): where it was joined with others, theirs. */
export async function notaVigente(uuid: string): Promise<ResumenVenta | undefined> {
  const venta = await buscar('ListaVentas').traerUna(uuid)
  if (!venta?.folioUnion.trim()) return venta
  if (!unidaEn(venta)) await traerPorFolio(venta.folioUnion, () => true)
  const unida = unidaEn(venta)
  return unida ? notaVigente(unida) : venta
}
