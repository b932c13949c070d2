/*
 * Checks which rows of equal products are deleted, how two products are compared, and that a file
 * is put right a single time. The first two tests hand made-up rows and codes to plain functions
 * and need no database. The last one fills a file through the test platform, lets `BaseLocal` open
 * that same file twice, and reads after each opening which rows are left. The platform is
 * installed before `BaseLocal` is made, so both work on the same files.
 */
import { expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { nombreArchivoBase } from './archivosBase'
import { BaseLocal, exigirBase } from './BaseLocal'
import { type CandidatoDuplicado, claveDuplicado, elegirDuplicadosABorrar } from './duplicados'
import { esquema } from './esquema'

/**
 * Both have the form of a UUID and differ in the last digit alone, so U1 sorts before U2. Ids such
 * as 'a' in the tests below stand for rows without a UUID.
 */
const [U1, U2] = ['00000000-0000-4000-8000-000000000001', '00000000-0000-4000-8000-000000000002'] as const
/**
 * With the defaults two rows tie in everything but their id, so each case below sets just the
 * field it is about.
 */
const fila = (localId: string, dirty = 0, updatedAt = '2025', serverId: number | null = null) =>
  ({ localId, dirty, updatedAt, serverId }) as CandidatoDuplicado

// Each case holds its name, one group of equal products and the ids that must go. In the first one
// U1 wins by its UUID although 'a' is newer, so 'a' and 'b' go. In the fifth one two of three rows
// have unsent changes: both stay, and the clean U1 goes even with its UUID, as no clean row is
// needed then.
it.each<[string, CandidatoDuplicado[], string[]]>([
  ['the one with a UUID stays', [fila('a', 0, '2026'), fila(U1), fila('b')], ['b', 'a']],
  ['then the latest', [fila(U1), fila(U2, 0, '2026')], [U1]],
  ['then one that the cloud knows', [fila(U1), fila(U2, 0, '2025', 7)], [U1]],
  ['then the smaller id', [fila(U2), fila(U1)], [U2]],
  ['unsent changes stay, all of them', [fila('a', 1), fila(U1), fila('b', 1)], [U1]],
  ['a single one stays', [fila('a')], []],
])('of equal products %s', (_, grupo, sobran) => {
  // Both sides are sorted because the order of deletion means nothing; the candidates come out by
  // preference, not by id.
  expect(elegirDuplicadosABorrar([grupo]).sort()).toEqual(sobran.sort())
})

it('compares products by SKU, else by barcode', () => {
  // The barcode is the first argument and the SKU the second. ' ab ' is trimmed and put in
  // capitals and beats the barcode '750'; an empty SKU gives way to the barcode, which may be a
  // number; a SKU of blanks and no barcode give the empty key, which puts a product in no group.
  expect([claveDuplicado('750', ' ab '), claveDuplicado(750, ''), claveDuplicado(null, ' ')]).toEqual([
    'sku:AB',
    'bar:750',
    '',
  ])
})

it('puts a file of an early version right once, and never touches later ones', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  // 'X' and 'x' both get the key 'sku:X', and neither id is a UUID, so the later updatedAt
  // decides: 'b' stays and 'a' goes. The JSON of 'c' is cut off: the query must pass over it
  // without failing, and the row must survive.
  const dosIguales = `INSERT INTO articulo_cache (localId, json, updatedAt)
    VALUES ('a', '{"sku":"X"}', '1'), ('b', '{"sku":"x"}', '2'), ('c', '{"sku"', '3')`
  // Opened through the platform and not through `BaseLocal`, so the equal rows are in the file
  // before any repair has left its mark there.
  const vieja = await plataforma.bases.abrir(nombreArchivoBase('A'), esquema)
  await vieja.ejecutar(dosIguales)
  await vieja.cerrar()

  const base = registrar('BaseLocal', new BaseLocal())
  // Asks for the open base on each call, since the test closes and reopens it between two calls.
  const ids = async () =>
    (await exigirBase().consultar('SELECT localId FROM articulo_cache')).map(f => f.localId)
  await base.abrir('A')
  expect(await ids()).toEqual(['b', 'c'])
  // The table is emptied first because 'b' and 'c' are still in it, and localId is the primary
  // key: the same insert would fail.
  await exigirBase().ejecutar('DELETE FROM articulo_cache')
  await exigirBase().ejecutar(dosIguales)
  await base.cerrar()
  // The mark in `sync_estado` outlived the closing, so the repair returns before it looks at any
  // product, and the equal rows 'a' and 'b' both stay this time.
  await base.abrir('A')
  expect(await ids()).toEqual(['a', 'b', 'c'])
})
