/*
 * Runs the document reader against a real database opened anew for each test. Rows are written
 * with plain SQL, so broken JSON can get in, and read back through the same generator of pages
 * that the app uses.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { BaseLocal, exigirBase } from './BaseLocal'
import { RepositorioLocal, type TablaDocumentos } from './RepositorioLocal'

const repositorio = new RepositorioLocal()
beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  // Also drops the `ConsolaSistema` that a former test registered.
  vaciarRegistro()
  await registrar('BaseLocal', new BaseLocal()).abrir()
})

const guardar = (filas: [id: string, json: string, borrado?: number][]) =>
  exigirBase().transaccion(
    filas.map(([id, json, borrado = 0]) => ({
      sql: "INSERT INTO articulo_cache (localId, json, pendingDelete, updatedAt) VALUES (?, ?, ?, '')",
      args: [id, json, borrado],
    })),
  )

async function leidos(tabla: TablaDocumentos = 'articulo_cache') {
  const ids: string[] = []
  for await (const pagina of repositorio.documentos(tabla)) ids.push(...pagina.map(f => f.localId))
  return ids
}

it('skips an unreadable row, logs it, and reads the rest', async () => {
  const logWarn = vi.fn()
  registrar('ConsolaSistema', { logWarn } as never)
  await guardar([
    ['a', '{"nombre":"A"}'],
    ['b', '{"nom'],
    ['c', '[1]'],
    ['d', '{}'],
    ['e', '{}', 1],
  ])
  expect(await leidos()).toEqual(['a', 'd'])
  // The numbers are rowids, not ids: b went in second, c third. Row e is left out by the SQL, so
  // nothing is logged for it.
  expect(logWarn.mock.calls.map(([{ mensaje }]) => mensaje)).toEqual([
    'Fila ilegible en articulo_cache: 2',
    'Fila ilegible en articulo_cache: 3',
  ])
})

it('reads a long table page by page, each row once', async () => {
  const ids = Array.from({ length: 4100 }, (_, i) => `a${i}`)
  await guardar(ids.map(id => [id, '{}']))
  // Pages follow the rowid, thus the order of insertion; sorted by id, a10 would come before a2.
  expect(await leidos()).toEqual(ids)
})
