/*
 * Sends the rows that this device holds to the cloud again, table by table in the order of
 * `tablasDeSync` and page by page in ascending key order. The place reached lives in `sync_estado`
 * under `CLAVE`, and that entry is also the sign that work is left. Each page is read, sent and,
 * where the cloud rejects rows, queued as operations before the new place is written. The entry is
 * deleted once the last table is through, so a run cut short leaves it for the next one.
 */
import { leerEstado } from '#data/database/estadoSync'
import { leerDocumento } from '#data/database/leerDocumento'
import { leerJson, leerObjeto, leerTexto } from '#data/database/valores'
import { cuentaAunBorrada } from '#data/ledger/asientosDeFilas'
import type { BaseAbierta, FilaSql } from '#platform/BaseSqlite'
import { ceder } from '#platform/ceder'
import type { CambioFila } from './filasPendientes'
import type { NubeSync } from './NubeSync'
import { registrarOperacion } from './operaciones'
import { anotarLugar, CLAVE } from './pedirSubirTodo'
import { type Receptores, receptorDe } from './Receptor'
import { tablasDeSync } from './tablas'

/**
 * Limits the rows read, so a page that is sent can be shorter: `leerFilas` drops some after
 * reading.
 */
const FILAS_POR_ENVIO = 200
/** Of this device, or the cloud's own. */
const SOBRAN = ['id', 'actualizado_en', 'updated_at', 'pendiente_sync']

interface OpcionesSubirTodo {
  base: BaseAbierta
  nube: NubeSync
  receptores: Receptores
  seguir: () => Promise<boolean>
  avanzar: (filas: number) => void
}

export const faltaSubirTodo = async (base: BaseAbierta): Promise<boolean> =>
  (await leerEstado(base, CLAVE)) !== undefined

/** Goes on where it was interrupted. What waits in the queue follows, onto rows that are there again. */
export async function subirTodo(opciones: OpcionesSubirTodo): Promise<void> {
  const { base, nube, seguir, avanzar } = opciones
  const valor = await leerEstado(base, CLAVE)
  if (valor === undefined) return
  const lugar = leerObjeto(leerJson(valor))
  let desde = leerTexto(lugar.id)
  let cuantas = 0
  // A table that isn't in the list gives -1, which becomes 0 and starts from the first;
  // `slice(-1)` would send the last table alone. With 'configuracion' saved, the index is 1 and
  // 'sucursales' is skipped as done.
  for (const tabla of tablasDeSync.slice(Math.max(0, tablasDeSync.indexOf(leerTexto(lugar.tabla))))) {
    for (;;) {
      const { filas, ultima } = await leerFilas(opciones, tabla, desde)
      if (!ultima) break
      // Stopping here leaves the saved place as it was, so the page just read is read again next
      // time.
      if (!(await seguir())) return
      const respuestas = await nube.subir(filas)
      // Answers are matched to rows by position, so `filas` must stay in the order in which it was
      // sent.
      await encolarRechazadas(filas.filter((_, i) => respuestas[i]?.estado === 'rechazado'))
      desde = ultima
      // Written after the sending and the queueing: an interruption before this repeats the page,
      // where the opposite order would skip it.
      await base.transaccion([anotarLugar(tabla, desde)])
      cuantas += filas.length
      avanzar(cuantas)
      await ceder()
    }
    // The last key belongs to the finished table; kept, it would hide the next table's rows with
    // lower keys.
    desde = ''
  }
  await base.ejecutar('DELETE FROM sync_estado WHERE clave = ?', [CLAVE])
}

/** The user gets to see them, as any others that the cloud doesn't take. */
async function encolarRechazadas(filas: readonly CambioFila[]) {
  for (const fila of filas)
    await registrarOperacion({
      tipo: 'nube.recuperar',
      descripcion:
        leerTexto(fila.campos.nombre) || leerTexto(fila.campos.folio) || fila.tabla.replaceAll('_', ' '),
      filas: [fila],
      deAntes: true,
    })
}

/** Rows of a table as the cloud had them, wherever this device keeps them. */
export async function leerFilas(
  { base, receptores }: Pick<OpcionesSubirTodo, 'base' | 'receptores'>,
  tabla: string,
  desde: string,
) {
  const receptor = receptorDe(receptores, tabla)
  await receptor?.preparar?.()
  // `sync_hecho` holds documents of many tables and must be filtered by `tabla`, so a receiver
  // that names it counts as having no table of its own.
  const propia = receptor && receptor.tabla !== 'sync_hecho' ? receptor.tabla : undefined
  const clave = receptor?.fila ? 'localId' : 'id'
  const leidas = await base.consultar<FilaSql>(
    propia
      ? `SELECT ${clave} clave, * FROM ${propia} WHERE ${clave} > ? ORDER BY ${clave} LIMIT ${FILAS_POR_ENVIO}`
      : `SELECT id clave, json FROM sync_hecho
         WHERE tabla = ? AND id > ? ${cuentaAunBorrada(tabla) ? '' : 'AND borradoEn IS NULL'} ORDER BY id LIMIT ${FILAS_POR_ENVIO}`,
    propia ? [desde] : [tabla, desde],
  )
  const filas = leidas.flatMap(({ clave, ...columnas }): CambioFila | [] => {
    const id = leerTexto(clave)
    const campos = propia ? (receptor!.fila?.(id) ?? columnas) : leerDocumento(tabla, id, columnas.json)
    // A row is dropped when its document can't be read, or when the receiver builds rows itself
    // and gives none for this id.
    if (!campos || (receptor?.fila && !receptor.fila(id))) return []
    return {
      tabla,
      id,
      campos: Object.fromEntries(Object.entries(campos).filter(([c]) => !SOBRAN.includes(c))),
    }
  })
  // Taken from the rows read, not from those kept: if 200 are read and 3 dropped, 197 go out and
  // the next page still starts after the 200th. A page with every row dropped therefore doesn't
  // end the table; only an empty read does.
  return { filas, ultima: leidas.length ? leerTexto(leidas.at(-1)!.clave) : undefined }
}
