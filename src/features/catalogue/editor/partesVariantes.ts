import type { Articulo } from '#business/article/Articulo'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { parteMovida } from '#business/goods/moverMercancia'
import { redondear3 } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { DatosArticulo } from './DatosArticulo'

/** Sizes and colours as they are to be, in the operation that saves the product. */
export function partesVariantes(
  datos: DatosArticulo,
  articulo: Articulo,
  vistas: readonly VarianteProducto[],
): ParteOperacion[] {
  const lista = obtenerListaVariantes()
  const quitadas = vistas.filter(v => !datos.variantes.some(otra => otra.idUuid === v.idUuid))
  // Without one of its own it has that of the product, which others may change without a thought of sizes.
  const alDia = (variante: VarianteProducto): VarianteProducto => ({
    ...variante,
    idProducto: articulo.idUuid,
    costo: datos.mismoCosto ? undefined : variante.costo,
    precio: datos.mismoPrecio ? undefined : variante.precio,
  })
  return [
    ...(quitadas.length ? [lista.baja(quitadas)] : []),
    ...datos.variantes.flatMap(variante => {
      const vista = vistas.find(({ idUuid }) => idUuid === variante.idUuid)
      // What others have done since it was seen stays: one is sold for something else, another is gone.
      if (vista && !lista.porUuid(vista.idUuid)) return []
      return lista.cambio(alDia(variante), vista) ?? []
    }),
  ]
}

interface DeltaVariante {
  variante: VarianteProducto
  delta: number
}

/** How much more or less there is of each size than the user was shown. */
export function deltasVariantes(
  variantes: readonly VarianteProducto[],
  vistas: readonly VarianteProducto[],
): DeltaVariante[] {
  return variantes.flatMap(variante => {
    const antes = vistas.find(({ idUuid }) => idUuid === variante.idUuid)?.stock ?? 0
    const delta = redondear3(variante.stock - antes)
    return delta ? { variante, delta } : []
  })
}

export const moverVariantes = (
  deltas: readonly DeltaVariante[],
  articulo: Articulo,
  documento?: string,
): ParteOperacion[] =>
  deltas.map(({ variante: { idUuid, talla, color, costo }, delta }) =>
    parteMovida(
      [
        {
          articulo: articulo.idUuid,
          variante: idUuid,
          cantidad: delta,
          costo: (costo ?? articulo.precioCompra) || undefined,
        },
      ],
      { documento, motivo: 'CORRECCION', nota: `Existencia de ${detalleVariante(talla, color)}` },
    ),
  )
