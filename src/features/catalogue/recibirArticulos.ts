import { isoLocal } from '#data/database/tiempo'
import { textoONulo } from '#data/database/valores'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import { guardarEspejo, type Receptor } from '#data/sync/Bajada'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import type { CambioFila } from '#data/sync/filasPendientes'
import { buscar } from '#registry'
import { type Articulo, articuloACacheJson, leerArticuloCache } from './Articulo'
import { camposDeFicha, conFicha, type Ficha, leerFicha } from './fichaArticulo'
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
    return tx.guardar('articulo_cache', { ...fila, idEmpresa: idEmpresaActiva() })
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
      if (textoONulo(campos.borrado_en) || !textoONulo(campos.nombre)) {
        tx.actualizar('articulo_cache', { pendingDelete: 1, updatedAt: isoLocal() }, { localId: id })
        continue
      }
      const guardado = conocido(tx, id)
      guardar(tx, leerArticuloFila({ ...campos, id }, guardado), guardado)
      if (!guardado) juntarConFicha(tx, id)
    }
  },
}

/** Settings of the business; and, among them, what a product's own row can't carry. */
export const recibirConfiguracion: Receptor = {
  tabla: 'sync_hecho',
  preparar: () => buscar('ListaArticulos').carga,
  recibir(tx, filas) {
    const otras: CambioFila[] = []
    for (const fila of filas) {
      const leida = leerFicha(fila)
      const guardado = leida && conocido(tx, leida.idUuid)
      if (!leida) otras.push(fila)
      else if (!guardado) dejarEnEspera(tx, leida.idUuid, leida.ficha)
      else guardar(tx, conFicha(guardado, leida.ficha), guardado)
    }
    guardarEspejo(tx, otras)
  },
}

/** Under this name a product's data waits for the product. */
const EN_ESPERA = 'ficha_articulo'

/** Much comes at once on a first day: the product may be here already, and the list not know of it yet. */
function dejarEnEspera(tx: Cambios, idUuid: string, ficha: Ficha) {
  const json = articuloACacheJson(conFicha({ ...VACIO, idUuid }, ficha))
  const cambios = JSON.stringify(
    Object.fromEntries(camposDeFicha(ficha).map(campo => [campo, json[campo] ?? null])),
  )
  parchar(tx, idUuid, cambios)
  tx.sql({
    sql: `INSERT OR REPLACE INTO sync_hecho (tabla, id, json, updatedAt) SELECT ?, ?, ?, ?
      WHERE NOT EXISTS (SELECT 1 FROM articulo_cache WHERE localId = ?)`,
    args: [EN_ESPERA, idUuid, cambios, isoLocal(), idUuid],
  })
}

function juntarConFicha(tx: Cambios, idUuid: string) {
  const suya = 'FROM sync_hecho WHERE tabla = ? AND id = ?'
  tx.actualizarCon(
    'articulo_cache',
    `UPDATE articulo_cache SET json = json_patch(json, (SELECT json ${suya}))
      WHERE localId = ? AND EXISTS (SELECT 1 ${suya})`,
    [EN_ESPERA, idUuid, idUuid, EN_ESPERA, idUuid],
  )
  tx.sql({ sql: `DELETE ${suya}`, args: [EN_ESPERA, idUuid] })
}
