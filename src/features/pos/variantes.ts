/*
 * Has one of an article's variants chosen, and tells a question left without a choice from a
 * product that has no variants.
 */
import type { Articulo } from '#features/catalogue/Articulo'
import { listarVariantes } from '#features/catalogue/listarVariantes'
import type { VarianteProducto } from '#features/catalogue/VarianteProducto'
import { elegirVariante } from './preguntas'

/** Which one is sold; nothing for a product without variants. */
export async function elegirVarianteParaVenta({
  idUuid,
  nombre,
}: Articulo): Promise<VarianteProducto | 'cancelada' | undefined> {
  // Only the variant's id is trimmed and lowercased, so `idUuid` has to come in that form already.
  const variantes = listarVariantes().filter(variante => variante.idProducto.trim().toLowerCase() === idUuid)
  if (variantes.length === 0) return undefined
  return (await elegirVariante(nombre, variantes)) ?? 'cancelada'
}
