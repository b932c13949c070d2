import type { ParteOperacion } from '#data/records/Registros'
import { obtenerListaKits } from '../ListaKits'
import type { UnionArticulos } from '../partesArticulo'

/** Kits with a product that is joined to another one have that one instead: all at once, since a kit may have several. */
export function unirEnKits(uniones: readonly UnionArticulos[]): ParteOperacion[] {
  const lista = obtenerListaKits()
  const unidos = new Map(uniones.map(union => [union.sobra.idArticulo, union]))
  return lista.todos
    .filter(({ items }) => items.some(({ idArticulo }) => unidos.has(idArticulo)))
    .flatMap(kit => {
      const items = kit.items.map(item => {
        const union = unidos.get(item.idArticulo)
        return union
          ? { ...item, idArticulo: union.queda.idArticulo, nombreArticulo: union.datos.nombre }
          : item
      })
      return lista.cambio({ ...kit, items }, kit) ?? []
    })
}
