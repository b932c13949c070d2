import { obtenerCampanas } from '#business/price/ListaCampanas'
import { redondear3 } from '#data/database/valores'
import type { ParteOperacion } from '#data/records/Registros'
import { obtenerListaFichasKit } from '../ListaFichasKit'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import type { UnionArticulos } from '../partesArticulo'

type Unidos = ReadonlyMap<number, UnionArticulos>

function enKits(unidos: Unidos): ParteOperacion[] {
  const lista = obtenerListaKits()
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

/** What somebody has typed as the cost of a part goes on being that. */
function enCostosDeKit(uniones: readonly UnionArticulos[]): ParteOperacion[] {
  const lista = obtenerListaFichasKit()
  const unidos = new Map(uniones.map(({ sobra, queda }) => [sobra.idUuid, queda.idUuid]))
  return lista.todos
    .filter(({ costos }) => costos.some(({ articulo }) => unidos.has(articulo)))
    .flatMap(ficha => {
      const costos = ficha.costos.map(uno => ({ ...uno, articulo: unidos.get(uno.articulo) ?? uno.articulo }))
      return lista.cambio({ ...ficha, costos }, ficha) ?? []
    })
}

/** A template has one line of each product: where it had both, that one has the pieces of the other, too. */
function enPrecargas(unidos: Unidos): ParteOperacion[] {
  const lista = obtenerListaPrecargas()
  return lista.todos
    .filter(({ items }) => items.some(({ idArticulo }) => unidos.has(idArticulo)))
    .flatMap(precarga => {
      const lineas = new Map<number, (typeof precarga.items)[number]>()
      for (const item of precarga.items) {
        const idArticulo = unidos.get(item.idArticulo)?.queda.idArticulo ?? item.idArticulo
        const ya = lineas.get(idArticulo)
        const cantidad = redondear3((ya?.cantidad ?? 0) + item.cantidad)
        lineas.set(idArticulo, { ...(ya ?? item), idArticulo, cantidad })
      }
      return lista.cambio({ ...precarga, items: [...lineas.values()] }, precarga) ?? []
    })
}

/** An offer that names the one that stays goes before what it said of the other. */
function enCampanas(uniones: readonly UnionArticulos[]): ParteOperacion[] {
  const lista = obtenerCampanas()
  const unidos = new Map(uniones.map(({ sobra, queda }) => [sobra.idUuid, queda.idUuid]))
  const quedaDe = (uuid: string) => unidos.get(uuid) ?? uuid
  return lista.todos
    .filter(({ idsProductos, reglas }) =>
      [...idsProductos, ...reglas.map(({ idProducto }) => idProducto)].some(uuid => unidos.has(uuid)),
    )
    .flatMap(campana => {
      const con = new Set(campana.reglas.map(({ idProducto }) => idProducto))
      const reglas = campana.reglas.flatMap(regla => {
        const idProducto = quedaDe(regla.idProducto)
        if (idProducto === regla.idProducto) return regla
        if (con.has(idProducto)) return []
        con.add(idProducto)
        return { ...regla, idProducto }
      })
      const idsProductos = [...new Set(campana.idsProductos.map(quedaDe))]
      return lista.cambio({ ...campana, idsProductos, reglas }, campana) ?? []
    })
}

/**
 * Kits, templates and offers with a product that is joined to another one have that one instead: all at once, since one of them may
 * have several.
 */
export function unirEnListas(uniones: readonly UnionArticulos[]): ParteOperacion[] {
  const unidos = new Map(uniones.map(union => [union.sobra.idArticulo, union]))
  return [...enKits(unidos), ...enCostosDeKit(uniones), ...enPrecargas(unidos), ...enCampanas(uniones)]
}
