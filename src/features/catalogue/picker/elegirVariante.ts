import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { precioConIva } from '#business/price/precioConIva'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { obtenerListaVariantes } from '../ListaVariantes'
import { laDicha, ordenarPorLoDicho } from '../search/palabrasTalla'

interface Reparto {
  /** So many pieces still have no size. */
  faltan?: number
  /** UUIDs of the sizes that others of them have: they are offered last. */
  dichas?: readonly (string | undefined)[]
}

/** Which size and colour it is; nothing for a product that has none. What `escrito` names stands first; just one is taken. */
export async function elegirVariante(
  { idUuid, nombre, precioVenta }: Articulo,
  escrito = '',
  { faltan = 1, dichas = [] }: Reparto = {},
): Promise<VarianteProducto | 'cancelada' | undefined> {
  const lista = obtenerListaVariantes()
  await lista.carga
  const suyas = lista.deArticulo(idUuid)
  const dicha = laDicha(suyas, escrito, nombre)
  if (dicha) return dicha
  const variantes = ordenarPorLoDicho(suyas, escrito).toSorted(
    (una, otra) => Number(dichas.includes(una.idUuid)) - Number(dichas.includes(otra.idUuid)),
  )
  if (variantes.length === 0) return undefined
  const elegida = await elegirOpcion(
    `Variante · ${nombre}${faltan > 1 ? ` · faltan ${formatearCantidad(faltan)}` : ''}`,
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
