import { MATRIZ } from '#data/database/matriz'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { buscar } from '#registry'
import type { LineaIngreso } from './Ingreso'

/** Freight came with them and lies on no shelf. */
export const conExistencia = (lineas: readonly LineaIngreso[]): LineaIngreso[] =>
  lineas.filter(
    ({ idArticulo, esServicio }) => !esServicio && !buscar('ListaArticulos').porUuid(idArticulo)?.esServicio,
  )

/** Of which of these goods there are fewer by now than came, each where it came to. */
export async function yaNoEstan(lineas: readonly LineaIngreso[]): Promise<string[]> {
  const hay = await existenciasPorSucursal(lineas.map(({ idArticulo }) => idArticulo))
  const lugarDe = ({ idArticulo, idSucursal }: LineaIngreso) => `${idArticulo} ${idSucursal || MATRIZ}`
  const llegaron = new Map<string, number>()
  for (const linea of lineas)
    llegaron.set(lugarDe(linea), (llegaron.get(lugarDe(linea)) ?? 0) + linea.cantidad)
  const faltan = lineas.filter(
    linea => hay(linea.idArticulo, linea.idSucursal || MATRIZ) < llegaron.get(lugarDe(linea))!,
  )
  return [...new Set(faltan.map(({ nombre }) => nombre))]
}
