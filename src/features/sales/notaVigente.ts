import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { buscarLocalId } from '#data/database/ids'
import { buscar } from '#registry'
import { traerPorFolio } from './traerPorFolio'

/** The sale, however old, that tells what is owed of this one (UUID): where it was joined with others, theirs. */
export async function notaVigente(uuid: string): Promise<ResumenVenta | undefined> {
  const ventas = buscar('ListaVentas')
  const venta = await ventas.traerUna(uuid)
  if (!venta?.folioUnion.trim()) return venta
  const { idVentaUnion, folioUnion } = venta
  const suya = idVentaUnion ? buscarLocalId('venta', idVentaUnion) : undefined
  if (!suya) await traerPorFolio(folioUnion, () => true)
  const unida = suya ?? ventas.porCodigo(folioUnion)?.idUuid
  return unida ? notaVigente(unida) : venta
}
