import type { Renglon } from '#features/catalogue/lines/Renglon'
import { type OpcionesMercancia, preguntarMercancia } from '#features/catalogue/preguntarMercancia'
import type { Renglones } from '#features/catalogue/puertas'

/** A line of a document that moves goods: what it may say of them beside their size. */
export interface RenglonMovido extends Renglon {
  /** Numbers of its pieces. */
  readonly series?: readonly string[]
  /** UUID of the batch that they are of. */
  readonly lote?: string
}

/**
 * What lines must still say of their goods before they are saved, see `preguntarMercancia`. What is answered stands in them. False
 * where somebody went back.
 */
export async function completarRenglones<R extends RenglonMovido>(
  renglones: Renglones<R>,
  opciones?: OpcionesMercancia,
): Promise<boolean> {
  if (!(await renglones.completarVariantes())) return false
  for (const renglon of renglones.todos) {
    const articulo = renglones.articuloDe(renglon)
    if (!articulo) continue
    const sinVariante = !renglones.llevaVariante(renglon)
    const dicho = await preguntarMercancia(articulo, renglon.cantidad, renglon, { ...opciones, sinVariante })
    if (!dicho) return false
    const { variante, lote, series } = dicho
    if (variante !== renglon.variante || lote !== renglon.lote || series?.length)
      renglones.cambiar(renglon, { variante, lote, series } as unknown as Partial<R>)
  }
  return true
}
