import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { ingresarCantidad } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { elegirVariante, type OpcionesVariante } from './elegirVariante'

interface EnTalla {
  readonly variante: VarianteProducto
  readonly cantidad: number
}

/**
 * Of which size or colour some of these pieces are, and how many: a line of 24 shirts may be 10 of one and 14 of another. Back from
 * how many leads to the sizes, and from there to nothing.
 */
export async function repartirEnTallas(
  articulo: Articulo,
  cantidad: number,
  { faltan = false, ...opciones }: Omit<OpcionesVariante, 'faltan'> & { faltan?: boolean } = {},
): Promise<EnTalla | undefined> {
  const de = formatearCantidad(cantidad)
  for (;;) {
    const variante = await elegirVariante(articulo, '', { ...opciones, faltan: faltan ? cantidad : 1 })
    if (!variante || variante === 'cancelada') return undefined
    if (cantidad <= 1) return { variante, cantidad }
    const suyas = await ingresarCantidad({
      titulo: `¿Cuántas son ${detalleVariante(variante.talla, variante.color)}?`,
      subtitulo: `${articulo.nombre}: ${faltan ? `faltan ${de} por repartir` : `de las ${de} de esta línea`}`,
      inicial: cantidad,
      decimales: articulo.permiteDecimales,
      maximo: cantidad,
    })
    if (suyas) return { variante, cantidad: suyas }
  }
}
