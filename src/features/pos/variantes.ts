import { leerTexto } from '#data/database/valores'
import type { Articulo } from '#features/catalogue/Articulo'
import { leerVariante, type VarianteProducto } from '#features/catalogue/VarianteProducto'
import { plataforma } from '#platform/Plataforma'
import { elegirVariante } from './preguntas'

/** The sizes and colours of a product, as the synchronisation keeps them. */
function variantesDe(idUuid: string): VarianteProducto[] {
  const texto = plataforma().preferencias.leer('veltrano_sync_filas_producto_variantes')
  let filas: unknown
  try {
    filas = JSON.parse(leerTexto(texto))
  } catch {
    return []
  }
  return (Array.isArray(filas) ? filas : [])
    .filter(fila => fila && typeof fila === 'object' && !leerTexto(fila.borrado_en).trim())
    .map(leerVariante)
    .filter(variante => variante.idProducto.trim().toLowerCase() === idUuid)
}

/** Which one is sold; nothing for a product without variants. */
export async function elegirVarianteParaVenta(
  articulo: Articulo,
): Promise<VarianteProducto | 'cancelada' | undefined> {
  const variantes = variantesDe(articulo.idUuid)
  if (variantes.length === 0) return undefined
  return (await elegirVariante(articulo.nombre, variantes)) ?? 'cancelada'
}
