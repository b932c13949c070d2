import { detalleVariante } from '#business/article/VarianteProducto'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { elegirVariante } from '#features/catalogue/picker/elegirVariante'
import { type OpcionesMercancia, preguntarMercancia } from '#features/catalogue/preguntarMercancia'
import type { Renglones } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { ingresarCantidad } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'

/** A line of a document that moves goods: what it may say of them beside their size. */
export interface RenglonMovido extends Renglon {
  /** Numbers of its pieces. */
  readonly series?: readonly string[]
  /** UUID of the batch that they are of. */
  readonly lote?: string
}

/** Of which size or colour those are that don't say it: some of them, and then the others. False where somebody went back. */
async function repartirEnTallas<R extends RenglonMovido>(renglones: Renglones<R>): Promise<boolean> {
  if (moduloEnUso('variantes')) await obtenerListaVariantes().carga
  for (;;) {
    const renglon = renglones.todos.find(uno => !uno.variante && renglones.llevaVariante(uno))
    const articulo = renglon && renglones.articuloDe(renglon)
    if (!articulo) return true
    const talla = await elegirVariante(articulo)
    if (!talla || talla === 'cancelada') return false
    const cuantas =
      renglon.cantidad > 1
        ? await ingresarCantidad({
            titulo: `¿Cuántas son ${detalleVariante(talla.talla, talla.color)}?`,
            subtitulo: `${articulo.nombre}: faltan ${formatearCantidad(renglon.cantidad)} por repartir`,
            inicial: renglon.cantidad,
            decimales: articulo.permiteDecimales,
          })
        : renglon.cantidad
    if (!cuantas) return false
    const suyas = Math.min(cuantas, renglon.cantidad)
    renglones.partir(renglon, suyas, { variante: talla.idUuid } as Partial<R>)
  }
}

/**
 * What lines must still say of their goods before they are saved, see `preguntarMercancia`. What is answered stands in them. False
 * where somebody went back.
 */
export async function completarRenglones<R extends RenglonMovido>(
  renglones: Renglones<R>,
  opciones?: OpcionesMercancia,
): Promise<boolean> {
  if (!(await repartirEnTallas(renglones))) return false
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
