import { type Articulo, articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import { isoLocal } from '#data/database/tiempo'
import { textoONulo } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import { diferencias } from '#data/sync/diferencias'
import { guardarEspejo } from '#data/sync/espejo'
import type { CambioFila } from '#data/sync/filasPendientes'
import type { Receptor } from '#data/sync/Receptor'
import { buscar } from '#registry'
import {
  CAMPOS_MONTO,
  camposDeFicha,
  conFicha,
  conFila,
  type Ficha,
  leerFicha,
  montosDichos,
} from './fichaArticulo'
import { articuloAFila } from './filaArticulo'

const VACIO = leerArticuloJson({})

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
        guardar(tx, conFila({ ...fila, id }, guardado), guardado)
        if (!guardado || tx.callado) juntarConFicha(tx, id)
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
      if (guardado) guardar(tx, conFicha(guardado, leida.ficha), guardado)
      if (guardado && !tx.callado) {
        tx.sql({ sql: `DELETE ${DE_ESPERA}`, args: [EN_ESPERA, leida.idUuid] })
        continue
      }
      // Much comes at once on a first day: the product may be here already, and the list not know of it yet.
      dejarEnEspera(tx, leida.idUuid, leida.ficha)
      juntarConFicha(tx, leida.idUuid)
    }
    guardarEspejo(tx, otras)
  },
}

/** Under this name a product's data waits for the product. */
const EN_ESPERA = 'ficha_articulo'
const DE_ESPERA = 'FROM sync_hecho WHERE tabla = ? AND id = ?'

function dejarEnEspera(tx: Cambios, idUuid: string, ficha: Ficha) {
  const json = {
    ...articuloACacheJson(conFicha({ ...VACIO, idUuid }, ficha)),
    ...montosDichos(ficha),
  }
  const campos = Object.fromEntries(camposDeFicha(ficha).map(campo => [campo, json[campo] ?? null]))
  tx.guardar('sync_hecho', {
    tabla: EN_ESPERA,
    id: idUuid,
    json: JSON.stringify(campos),
    updatedAt: isoLocal(),
  })
}

/** What waits joins the product; exact amounts that don't fit are kept with it for a price that is still to come. */
function juntarConFicha(tx: Cambios, idUuid: string) {
  const centavos = (monto: string) => `CAST(${monto} * 100 + 0.5 AS INTEGER)`
  // A product's JSON leaves out what is 0; a wholesale price may stand beside its own row alone.
  const suyo = (m: string) => (m === 'precioMayoreo' ? `a.json ->> '${m}'` : `coalesce(a.json ->> '${m}', 0)`)
  const esAjeno = (m: string) => `${centavos(suyo(m))} <> ${centavos(`f.json ->> '${m}'`)}`
  const sobran = CAMPOS_MONTO.map(m => `iif(${esAjeno(m)}, '$.${m}', '$.nada')`)
  const ajenos = CAMPOS_MONTO.map(m => `'${m}', iif(${esAjeno(m)}, f.json ->> '${m}', NULL)`)
  tx.actualizarCon(
    'articulo_cache',
    `UPDATE articulo_cache SET json = (
       SELECT json_patch(json_patch(a.json, json_remove(f.json, ${sobran})), json_object('montosAjenos', json_object(${ajenos})))
       FROM articulo_cache a, sync_hecho f WHERE a.localId = ? AND f.tabla = ? AND f.id = ?)
     WHERE localId = ? AND json_valid(json) AND EXISTS (SELECT 1 ${DE_ESPERA})`,
    [idUuid, EN_ESPERA, idUuid, idUuid, EN_ESPERA, idUuid],
  )
  // While much comes, nobody knows yet which amounts were joined here, and the product's own row may come once more. All else that
  // waited is done with: it may be changed here before that.
  const soloMontos = `json_patch('{}', json_object(${CAMPOS_MONTO.map(m => `'${m}', json ->> '${m}'`)}))`
  const soltar = tx.callado
    ? `UPDATE sync_hecho SET json = ${soloMontos} WHERE tabla = ? AND id = ?`
    : `DELETE ${DE_ESPERA}`
  tx.sql({
    sql: `${soltar} AND EXISTS (SELECT 1 FROM articulo_cache WHERE localId = ?)`,
    args: [EN_ESPERA, idUuid, idUuid],
  })
}
