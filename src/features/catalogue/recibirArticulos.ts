import { type Articulo, articuloACacheJson, leerArticuloCache } from '#business/article/Articulo'
import { isoLocal } from '#data/database/tiempo'
import { redondear2, textoONulo } from '#data/database/valores'
import { guardarEspejo, type Receptor } from '#data/sync/Bajada'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscar } from '#registry'
import { camposDeFicha, conFicha, DINERO, type Ficha, fichaVigente, leerFicha } from './fichaArticulo'
import { articuloAFila, leerArticuloFila } from './filaArticulo'

const VACIO = leerArticuloCache({})

/** Products as a transaction leaves them: its rows of two tables may speak of the same one. */
const escritos = new WeakMap<Cambios, Map<string, Articulo>>()

const conocido = (tx: Cambios, id: string): Articulo | undefined =>
  escritos.get(tx)?.get(id) ?? buscar('ListaArticulos').guardado(id)

/** Of a product that is here only what differs is written: the list may not know yet what else was written to it. */
function guardar(tx: Cambios, articulo: Articulo, antes?: Articulo) {
  const { idUuid, idArticulo } = articulo
  escritos.set(tx, (escritos.get(tx) ?? new Map()).set(idUuid, articulo))
  if (tx.callado) buscar('ListaArticulos').anotarCallado(articulo)
  const json = articuloACacheJson(articulo)
  const updatedAt = isoLocal()
  if (!antes) {
    const fila = { localId: idUuid, serverId: idArticulo, json: JSON.stringify(json), updatedAt }
    return tx.guardar('articulo_cache', fila)
  }
  const cambios = diferencias(articuloACacheJson(antes), json)
  if (Object.keys(cambios).length) parchar(tx, idUuid, JSON.stringify(cambios))
}

const parchar = (tx: Cambios, idUuid: string, cambios: string) =>
  tx.actualizarCon(
    'articulo_cache',
    'UPDATE articulo_cache SET json = json_patch(json, ?), updatedAt = ? WHERE localId = ? AND json_valid(json)',
    [cambios, isoLocal(), idUuid],
  )

/** Products that other stations made or changed. What such a row can't carry stays as it is here. */
export const recibirArticulos: Receptor = {
  tabla: 'articulo_cache',
  preparar: () => buscar('ListaArticulos').carga,
  fila(id) {
    const guardado = buscar('ListaArticulos').porUuid(id)
    return guardado && articuloAFila(guardado)
  },
  recibir(tx, filas) {
    for (const { id, campos } of filas) {
      const guardado = conocido(tx, id)
      const eliminado = guardado && !buscar('ListaArticulos').porUuid(id)
      // Another till tells only what it has changed of it: the rest is as it was.
      const fila = eliminado ? { ...articuloAFila(guardado), ...campos } : campos
      const conNombre = textoONulo(fila.nombre) !== undefined
      const seFue = !conNombre || textoONulo(campos.borrado_en) !== undefined
      const deNube = 'actualizado_en' in campos
      // What went before this station heard of it may come back; the cloud would tell all of it then.
      if (conNombre && (guardado || !seFue || !deNube)) {
        const articulo = leerArticuloFila({ ...fila, id }, guardado)
        guardar(tx, articulo, guardado)
        if (!guardado || otroPrecio(guardado, articulo)) juntarConFicha(tx, id)
      }
      if (seFue || (guardado && (deNube || 'borrado_en' in campos))) marcarEliminado(tx, id, seFue ? 1 : 0)
    }
  },
}

const marcarEliminado = (tx: Cambios, localId: string, pendingDelete: 0 | 1) =>
  tx.actualizar(
    'articulo_cache',
    { pendingDelete, updatedAt: isoLocal() },
    { localId, pendingDelete: 1 - pendingDelete },
  )

/** Settings of the business; and, among them, what a product's own row can't carry. */
export const recibirConfiguracion: Receptor = {
  tabla: 'sync_hecho',
  preparar: () => buscar('ListaArticulos').carga,
  recibir(tx, filas) {
    const otras: CambioFila[] = []
    for (const fila of filas) {
      const leida = leerFicha(fila)
      const guardado = leida && conocido(tx, leida.idUuid)
      if (!leida) {
        otras.push(fila)
        continue
      }
      dejarEnEspera(tx, leida.idUuid, leida.ficha)
      if (guardado) guardar(tx, conFicha(guardado, fichaVigente(leida.ficha, guardado)), guardado)
      // Much comes at once on a first day: the product may be here already, and the list not know of it yet.
      juntarConFicha(tx, leida.idUuid)
    }
    guardarEspejo(tx, otras)
  },
}

/** Under this name a product's data waits for the product, and exact amounts for its price. */
const EN_ESPERA = 'ficha_articulo'
const MONTOS = Object.values(DINERO)

function dejarEnEspera(tx: Cambios, idUuid: string, ficha: Ficha) {
  const json = articuloACacheJson(conFicha({ ...VACIO, idUuid }, ficha))
  const campos = Object.fromEntries(camposDeFicha(ficha).map(campo => [campo, json[campo] ?? null]))
  tx.guardar('sync_hecho', {
    tabla: EN_ESPERA,
    id: idUuid,
    json: JSON.stringify(campos),
    updatedAt: isoLocal(),
  })
}

/** What waits joins the product; of its amounts those that fit, and these stay for a price that is still to come. */
function juntarConFicha(tx: Cambios, idUuid: string) {
  const suya = 'FROM sync_hecho WHERE tabla = ? AND id = ?'
  const centavos = (de: string, monto: string) => `ROUND(${de}.json ->> '${monto}', 2)`
  const deOtroPrecio = MONTOS.map(
    m => `iif(a.json ->> '${m}' > 0 AND ${centavos('a', m)} <> ${centavos('f', m)}, '$.${m}', '$.nada')`,
  )
  tx.actualizarCon(
    'articulo_cache',
    `UPDATE articulo_cache SET json = (
       SELECT json_patch(a.json, json_remove(f.json, ${deOtroPrecio}))
       FROM articulo_cache a, sync_hecho f WHERE a.localId = ? AND f.tabla = ? AND f.id = ?)
     WHERE localId = ? AND json_valid(json) AND EXISTS (SELECT 1 ${suya})`,
    [idUuid, EN_ESPERA, idUuid, idUuid, EN_ESPERA, idUuid],
  )
  tx.sql({
    sql: `UPDATE sync_hecho SET json = json_patch('{}', json_object(${MONTOS.map(m => `'${m}', json ->> '${m}'`)}))
      WHERE tabla = ? AND id = ? AND EXISTS (SELECT 1 FROM articulo_cache WHERE localId = ?)`,
    args: [EN_ESPERA, idUuid, idUuid],
  })
}

const otroPrecio = (antes: Articulo, ahora: Articulo) =>
  MONTOS.some(monto => redondear2(antes[monto] ?? 0) !== redondear2(ahora[monto] ?? 0))
