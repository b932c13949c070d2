/** What other features may ask of the consignments. */
import { obtenerLotes } from '#business/goods/ListaLotes'
import { redondear2 } from '#data/database/valores'
import { type DiasVendidos, obtenerLineasVendidas, utilidadDe } from '#features/sales/LineasVendidas'

/** What the shop earned in these days by goods that aren't its own: it is in the profit on sales already. */
export async function comisionesDeConsignacion(dias: DiasVendidos): Promise<number> {
  const lotes = obtenerLotes()
  await lotes.carga
  if (!lotes.todos.some(({ idConsignacion }) => idConsignacion)) return 0
  const sumas = await obtenerLineasVendidas().sumarNeto(dias, 'lote')
  const suyas = sumas.filter(({ clave }) => lotes.porUuid(clave)?.idConsignacion)
  return redondear2(suyas.reduce((suma, una) => suma + utilidadDe(una), 0))
}
