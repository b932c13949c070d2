import type { Articulo } from '#business/article/Articulo'
import type { ParteOperacion } from '#data/records/Registros'
import {
  obtenerGruposCompatibilidad,
  obtenerListaRelaciones,
  type RelacionArticulo,
} from '#features/autoparts/ListaRelaciones'
import { buscar } from '#registry'

/** The stores that tell what goes with what. */
export const listasRelaciones = () => [obtenerListaRelaciones(), obtenerGruposCompatibilidad()]

export const relacionesDe = ({ idUuid }: Articulo): readonly RelacionArticulo[] =>
  idUuid ? obtenerListaRelaciones().relacionesDe(idUuid) : []

/** Whether somebody has linked it to a product that is still there. */
export const estaRelacionado = (articulo: Articulo): boolean =>
  relacionesDe(articulo).some(({ idProducto }) => buscar('ListaArticulos').porUuid(idProducto) !== undefined)

/**
 * For the operation that saves the product: its links as they are to be. Only what the user changed since he saw them is
 * written.
 */
export function partesRelaciones(
  { idUuid }: Articulo,
  ahora: readonly RelacionArticulo[],
  vistas: readonly RelacionArticulo[] = [],
): ParteOperacion[] {
  const lista = obtenerListaRelaciones()
  const fila = (relacion: RelacionArticulo) => lista.fila(idUuid, relacion)
  const otra = (de: readonly RelacionArticulo[], { idProducto }: RelacionArticulo) =>
    de.find(una => una.idProducto === idProducto)
  const sobran = vistas.filter(una => !otra(ahora, una))
  return [
    ...(sobran.length ? [lista.baja(sobran.map(fila))] : []),
    ...ahora.flatMap(relacion => {
      const nueva = fila(relacion)
      const vista = otra(vistas, relacion)
      if (vista?.idGrupo === relacion.idGrupo) return []
      // Somebody else may have taken it away meanwhile.
      return lista.cambio(nueva, vista && lista.porUuid(nueva.idUuid) && fila(vista)) ?? []
    }),
  ]
}

/** Gives a product the links of another one; those that it has itself stay as they are. */
export function partesCopia(destino: Articulo, relaciones: readonly RelacionArticulo[]): ParteOperacion[] {
  const suyas = new Set(
    obtenerListaRelaciones()
      .relacionesDe(destino.idUuid)
      .map(({ idProducto }) => idProducto),
  )
  return partesRelaciones(
    destino,
    relaciones.filter(({ idProducto }) => idProducto !== destino.idUuid && !suyas.has(idProducto)),
  )
}
