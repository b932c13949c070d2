import { beforeEach, expect, it, vi } from 'vitest'
import { EmpresaActiva } from '#data/settings/EmpresaActiva'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { BaseLocal, exigirBase } from './BaseLocal'
import { RepositorioLocal, type TablaDocumentos } from './RepositorioLocal'

const repositorio = new RepositorioLocal()
let empresa: EmpresaActiva
beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  vaciarRegistro()
  empresa = registrar('EmpresaActiva', new EmpresaActiva())
  await registrar('BaseLocal', new BaseLocal()).abrir()
})

const guardar = (filas: [id: string, json: string, idEmpresa?: number, borrado?: number][]) =>
  exigirBase().transaccion(
    filas.map(([id, json, idEmpresa = null, borrado = 0]) => ({
      sql: "INSERT INTO articulo_cache (localId, json, idEmpresa, pendingDelete, updatedAt) VALUES (?, ?, ?, ?, '')",
      args: [id, json, idEmpresa, borrado],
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
    ['e', '{}', 1, 1],
  ])
  expect(await leidos()).toEqual(['a', 'd'])
  expect(logWarn.mock.calls.map(([{ mensaje }]) => mensaje)).toEqual([
    'Fila ilegible en articulo_cache: 2',
    'Fila ilegible en articulo_cache: 3',
  ])
})

it('reads a long table page by page, each row once', async () => {
  const ids = Array.from({ length: 4100 }, (_, i) => `a${i}`)
  await guardar(ids.map(id => [id, '{}']))
  expect(await leidos()).toEqual(ids)
})

it('shows the rows of the company in force and those without one, which it can adopt', async () => {
  await guardar([
    ['de 1', '{}', 1],
    ['de 2', '{}', 2],
    ['de nadie', '{}'],
  ])
  expect(await leidos()).toHaveLength(3)
  empresa.id = 1
  expect(await leidos()).toEqual(['de 1', 'de nadie'])
  await repositorio.adoptarFilasSinEmpresa(1)
  empresa.id = 2
  expect(await leidos()).toEqual(['de 2'])
})
