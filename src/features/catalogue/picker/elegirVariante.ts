import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { precioConIva } from '#business/price/precioConIva'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerListaVariantes } from '../ListaVariantes'
import { ordenarPorLoDicho } from '../search/palabrasTalla'

/** Which size and colour it is; nothing for a product that has none. What `escrito` names stands first. */
export async function elegirVariante(
  { idUuid, nombre, precioVenta }: Articulo,
  escrito = '',
): Promise<VarianteProducto | 'cancelada' | undefined> {
  const lista = obtenerListaVariantes()
  await lista.carga
  const variantes = ordenarPorLoDicho(lista.deArticulo(idUuid), escrito)
  if (variantes.length === 0) return undefined
  const elegida = await elegirOpcion(
    `Variante · ${nombre}`,
    variantes.map(variante => ({
      valor: variante,
      etiqueta: detalleVariante(variante.talla, variante.color) || variante.sku || variante.nombre,
      detalle: [
        `Exist. ${formatearCantidad(variante.stock)}`,
        formatearDinero(precioConIva(variante.precio ?? precioVenta)),
      ].join(' · '),
    })),
  )
  return elegida ?? 'cancelada'
}
