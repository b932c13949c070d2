/*
 * Damages, empties, removes or cuts short real database files and checks what the engine then
 * does: refuse to open, read past the damage, or rebuild the file from what is left and its copy.
 * `beforeEach` opens a filled `tienda.db`; a typical test closes it, changes the bytes on disk,
 * and then opens it again or calls `recuperar`. The order matters, because closing moves the log
 * into the file and would write over or hide damage done earlier. The later tests turn to the
 * copies themselves, with days set by the test, and to the preferences, which live in a database
 * of their own.
 */
import fs from 'node:fs'
import path from 'node:path'
import Sqlite from 'better-sqlite3'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { type BaseAbierta, ErrorDisco } from '#platform/BaseSqlite'
import { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import { type PlataformaDePrueba, plataformaDePrueba } from '../plataformaDePrueba'
import { CopiasBases } from './CopiasBases'
import { estropear } from './pruebas'

/**
 * A row takes about 350 bytes, 36 of them its id and 300 its `json`, so a page of 4096 bytes holds
 * some eleven. Three damaged pages then cost about 33 rows, which is why the tests allow for fewer
 * than 60 lost.
 */
const productos = 3005
const esquema = {
  version: 1,
  crear: [
    { sql: 'CREATE TABLE producto (id TEXT PRIMARY KEY, clave, precio REAL, json TEXT)' },
    { sql: 'CREATE TABLE ajuste (clave TEXT PRIMARY KEY, valor) WITHOUT ROWID' },
    { sql: 'CREATE INDEX por_precio ON producto (precio)' },
    { sql: "INSERT INTO ajuste VALUES ('iva', 16)" },
    {
      sql: `WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ${productos})
        INSERT INTO producto SELECT printf('%08x-0000-7000-8000-000000000000', 26000000 + i), i, i, printf('%.300c', 'x') FROM n`,
    },
  ],
  pasos: {},
}

let p: PlataformaDePrueba
let base: BaseAbierta
beforeEach(async () => {
  p = await plataformaDePrueba()
  base = await p.bases.abrir('tienda.db', esquema)
})

const ruta = () => path.join(p.carpeta, 'bases', 'tienda.db')
/**
 * `NOT INDEXED` makes SQLite count the table's own rows; otherwise it could answer from an index,
 * which may still be whole where the table is not.
 */
const contar = async (b: BaseAbierta) =>
  (await b.consultar('SELECT COUNT(*) n FROM producto NOT INDEXED'))[0]!.n

async function estropearProductos(lugar = 0.5) {
  await base.cerrar()
  estropear(ruta(), 'producto', { lugar, paginas: 3 })
}

async function recorrer(sql: string, desde: string | number) {
  // A set, so that a row given twice after a second attempt can't make up for one that was lost.
  const leidas = new Set<unknown>()
  for await (const filas of base.recorrer<{ clave: unknown }>(sql, desde))
    for (const { clave } of filas) leidas.add(clave)
  return leidas.size
}

// The SQL of a walk has a fixed form: `MotorSqlite.lote` binds the last key to the first `?` and
// appends its own `LIMIT ?`. Without the order by that same key, going on from the last one would
// skip rows.
test.each([
  ['numbers', 'SELECT rowid clave, json FROM producto WHERE rowid > ? ORDER BY rowid', 0],
  ['texts', 'SELECT id clave, json FROM producto WHERE id > ? ORDER BY id', ''],
  [
    'texts, from a damaged beginning on,',
    'SELECT id clave, json FROM producto WHERE id > ? ORDER BY id',
    '',
    0,
  ],
])('a walk by %s reads past damaged pages, and tells', async (_, sql, desde, lugar?: number) => {
  await estropearProductos(lugar)
  const alDanarse = vi.fn()
  p.bases.alEncontrarDano(alDanarse)
  base = await p.bases.abrir('tienda.db', esquema)
  const leidas = await recorrer(sql, desde)
  expect(leidas).toBeLessThan(productos)
  expect(leidas).toBeGreaterThan(productos - 60)
  expect(alDanarse).toHaveBeenCalledWith('tienda.db')
})

describe('a file that is damaged', () => {
  test('gets its lost rows from the copy, and keeps what is newer', async () => {
    expect(await p.bases.copiar('tienda.db')).toBe('hecha')
    await base.transaccion([
      { sql: 'UPDATE producto SET precio = 99.5 WHERE clave = 1' },
      { sql: "INSERT INTO producto VALUES ('nuevo', 4000, 1, '')" },
    ])
    await estropearProductos()
    const hecho = await p.bases.recuperar('tienda.db')
    // The table holds 3005 products and the new one, and `ajuste` one row more: 3007, each counted
    // once, whether read from the file or taken from the copy. The changed price of product 1 must
    // come from the file, as the copy still has the old one.
    expect(hecho.leidas + hecho.deCopia).toBe(productos + 2)
    expect(hecho.deCopia).toBeGreaterThan(0)
    base = await p.bases.abrir('tienda.db', esquema)
    expect(await contar(base)).toBe(productos + 1)
    expect(await base.consultar('SELECT precio FROM producto WHERE clave = 1')).toEqual([{ precio: 99.5 }])
    expect(await base.consultar('SELECT * FROM ajuste')).toEqual([{ clave: 'iva', valor: 16 }])
    expect(await base.consultar('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
  })

  test('is never copied over a good copy', async () => {
    await estropearProductos()
    expect(await p.bases.copiar('tienda.db')).toBe('danada')
    expect(await p.bases.copias('tienda.db')).toEqual([])
    expect((await p.bases.recuperar('tienda.db')).leidas).toBeGreaterThan(productos - 60)
  })
})

// The four reach the same refusal by different ways. A missing or empty file has size 0 and a name
// that is known; the third fails as SQLite reads it; the last opens well, but at version 0 under a
// known name.
describe.each([
  ['gone', () => fs.rmSync(ruta())],
  ['empty', () => fs.writeFileSync(ruta(), '')],
  ['no database any more', () => fs.writeFileSync(ruta(), 'x'.repeat(9000))],
  ['without its tables', () => fs.writeFileSync(ruta(), vacia())],
])('a file that is %s', (_, danar) => {
  test('is never replaced by a new one, but by its copy', async () => {
    await p.bases.copiar('tienda.db')
    await base.cerrar()
    danar()
    await expect(p.bases.abrir('tienda.db', esquema)).rejects.toMatchObject({
      name: 'ErrorBaseDanada',
      message: expect.stringContaining('Los datos de esta tienda'),
    })
    expect(await p.bases.recuperar('tienda.db')).toMatchObject({ leidas: 0, deCopia: productos + 1 })
    expect(await contar(await p.bases.abrir('tienda.db', esquema))).toBe(productos)
  })
})

/** A whole SQLite file with nothing in it. */
function vacia() {
  const archivo = Buffer.alloc(4096)
  fs.readFileSync(ruta()).copy(archivo, 0, 0, 100)
  archivo.writeUInt32BE(1, 28)
  archivo.writeUInt32BE(0, 32)
  archivo.writeUInt32BE(0, 36)
  // Offset 60 of the header holds `user_version`. With 0 there the file looks new, and only the
  // note that its name is known keeps `prepararEsquema` from running `crear` on it.
  archivo.writeUInt32BE(0, 60)
  archivo.writeUInt8(13, 100)
  archivo.writeUInt16BE(4096, 105)
  return archivo
}

test('a full disk is told in words, and what was there stays', async () => {
  // SQLite doesn't lower this limit below the present size, so from here on the file just can't
  // grow. A blob of 1,000,000 bytes needs more than 240 further pages and fails as on a full disk.
  await base.ejecutar('PRAGMA max_page_count = 1')
  const crecer = { sql: "INSERT INTO producto (id, json) VALUES ('x', zeroblob(1000000))" }
  await expect(base.transaccion([crecer])).rejects.toMatchObject({
    name: 'ErrorDisco',
    message: expect.stringContaining('El disco de este equipo está lleno'),
  })
  expect(await contar(base)).toBe(productos)
})

test('without any copy, starting anew is what the user asks for', async () => {
  await base.cerrar()
  fs.rmSync(ruta())
  await expect(p.bases.abrir('tienda.db', esquema)).rejects.toThrow('ya no están en este equipo')
  // Recovery finds neither file nor copy, so it makes the engine forget the name. Only then does
  // the next opening count as a first one and run `crear`.
  expect(await p.bases.recuperar('tienda.db')).toEqual({ leidas: 0, deCopia: 0, incompletas: [] })
  expect(await contar(await p.bases.abrir('tienda.db', esquema))).toBe(productos)
})

test('what a power cut left half written is undone when the file opens', async () => {
  await base.cerrar()
  const db = new Sqlite(ruta())
  db.pragma('journal_mode = DELETE')
  // With room for so few pages, SQLite must write changed ones into the file before the commit.
  // The pair copied below is thus a half-changed file and the journal with its old pages; closing
  // would undo the change and remove the journal.
  db.pragma('cache_size = 5')
  db.exec('BEGIN; UPDATE producto SET precio = -1, json = upper(json)')
  for (const fin of ['', '-journal']) fs.copyFileSync(ruta() + fin, `${ruta()}.cortada${fin}`)
  db.close()
  for (const fin of ['', '-journal']) fs.renameSync(`${ruta()}.cortada${fin}`, ruta() + fin)
  base = await p.bases.abrir('tienda.db', esquema)
  expect(await base.consultar('SELECT COUNT(*) n FROM producto WHERE precio < 0')).toEqual([{ n: 0 }])
  expect(await contar(base)).toBe(productos)
})

describe('after a power cut', () => {
  /** What the disk holds at this moment takes the place of the file once it is closed. */
  async function cortarLuz(danar: (diario: Buffer) => Buffer) {
    // Both are read while the database is open: closing moves the log into the file and removes
    // it.
    const [archivo, diario] = [fs.readFileSync(ruta()), fs.readFileSync(`${ruta()}-wal`)]
    await base.cerrar()
    fs.writeFileSync(ruta(), archivo)
    fs.writeFileSync(`${ruta()}-wal`, danar(diario))
    // This companion is an index of the log that was there before; SQLite builds it again from the
    // log it finds.
    fs.rmSync(`${ruta()}-shm`, { force: true })
  }
  const vender = async () => {
    for (let i = 1; i <= 6; i++)
      await base.ejecutar('INSERT INTO producto VALUES (?, ?, 1, ?)', [
        `venta${i}`,
        5000 + i,
        'x'.repeat(900),
      ])
  }
  const ventas = () => base.consultar("SELECT COUNT(*) n FROM producto NOT INDEXED WHERE id LIKE 'venta%'")

  // The places count from the end of the log before the sales, so they fall into the first entry
  // the sales add. An entry is a header of 24 bytes and then its page: 24 + 3000 lies in the page,
  // 16 and 10 in the header.
  test.each([
    ['a page', 24 + 3000],
    ['a sum', 16],
    ['the card', 10],
  ])(
    'confirmed sales behind a damaged entry (%s) aren’t forgotten, and the user is told',
    async (_, lugar) => {
      const antes = fs.statSync(`${ruta()}-wal`).size
      await vender()
      await cortarLuz(diario => {
        diario[antes + lugar]! ^= 4
        return diario
      })
      // SQLite itself would take the first entry with a wrong checksum for the end of the log and
      // drop the sales behind it without a word. The engine therefore reads the log before it lets
      // SQLite open the file.
      await expect(p.bases.abrir('tienda.db', esquema)).rejects.toMatchObject({ name: 'ErrorBaseDanada' })
      await p.bases.recuperar('tienda.db')
      base = await p.bases.abrir('tienda.db', esquema)
      expect([await ventas(), await contar(base)]).toEqual([[{ n: 6 }], productos + 6])
      expect(await base.consultar('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
    },
  )

  // The log begins with a header of 32 bytes. Byte 13 lies within it, and 512 zeros take all of it
  // and the start of the first entry.
  test.each<[string, (diario: Buffer) => unknown]>([
    ['one bit', diario => diario.writeUInt8(diario[13]! ^ 4, 13)],
    ['its first sector', diario => diario.fill(0, 0, 512)],
  ])('nor are those behind a damaged beginning (%s)', async (_, danar) => {
    await vender()
    await cortarLuz(diario => {
      danar(diario)
      return diario
    })
    await expect(p.bases.abrir('tienda.db', esquema)).rejects.toMatchObject({ name: 'ErrorBaseDanada' })
    await p.bases.recuperar('tienda.db')
    base = await p.bases.abrir('tienda.db', esquema)
    expect([await ventas(), await contar(base)]).toEqual([[{ n: 6 }], productos + 6])
    expect(await base.consultar('PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
  })

  test('only what was saved a moment ago still stands in the log', async () => {
    // Set before the sales, so that the timer `pasarEnCalma` starts is a fake one and can run at
    // once instead of after three seconds. It moves the log into the file; with the log then
    // emptied, the sales can come only from there.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    await vender()
    vi.runOnlyPendingTimers()
    vi.useRealTimers()
    await cortarLuz(() => Buffer.alloc(0))
    base = await p.bases.abrir('tienda.db', esquema)
    expect(await ventas()).toEqual([{ n: 6 }])
  })

  test('what was just being written, and confirmed to nobody, is no damage', async () => {
    await vender()
    const antes = fs.statSync(`${ruta()}-wal`).size
    await base.ejecutar("UPDATE producto SET precio = 2 WHERE id LIKE 'venta%'")
    await cortarLuz(diario => diario.fill(0, antes + 100, antes + 600))
    base = await p.bases.abrir('tienda.db', esquema)
    // The one row is product 2, whose price was 2 from the start. The update was the last thing in
    // the log, so its torn entry has no confirmed one behind it, and the six sales keep their
    // price of 1.
    expect(await base.consultar('SELECT COUNT(*) n FROM producto WHERE precio = 2')).toEqual([{ n: 1 }])
    expect(await ventas()).toEqual([{ n: 6 }])
  })
})

test('what a newer program has brought to the present is copied at once: rows of before would go back into it', async () => {
  expect([await p.bases.copiar('tienda.db'), await p.bases.copiar('tienda.db')]).toEqual(['hecha', 'alDia'])
  await base.cerrar()
  base = await p.bases.abrir('tienda.db', {
    ...esquema,
    version: 2,
    pasos: { 2: [{ sql: 'UPDATE producto SET precio = precio + 10000' }] },
  })
  // Nothing but the version step lies between this copy and the one before, yet it isn't 'alDia'.
  // If the older copy were used for the rescue, prices without the added 10000 would return.
  expect([await p.bases.copiar('tienda.db'), await p.bases.copiar('tienda.db')]).toEqual(['hecha', 'alDia'])
  await estropearProductos()
  expect((await p.bases.recuperar('tienda.db')).deCopia).toBeGreaterThan(0)
  base = await p.bases.abrir('tienda.db', { ...esquema, version: 2 })
  expect(await base.consultar('SELECT COUNT(*) n FROM producto WHERE precio < 10000')).toEqual([{ n: 0 }])
})

test('a copy that was cut off goes with its file', async () => {
  await base.cerrar()
  for (const fin of ['.tmp', '.tmp-journal']) fs.writeFileSync(ruta() + fin, 'x')
  await p.bases.borrar('tienda.db')
  expect(fs.readdirSync(path.join(p.carpeta, 'bases')).filter(nombre => nombre.startsWith('tienda'))).toEqual(
    [],
  )
})

test('a file whose move to another name was cut off is not missed under its old one', async () => {
  await p.bases.copiar('tienda.db')
  await base.cerrar()
  const copias = new CopiasBases(path.join(p.carpeta, 'bases-copias'))
  // The file gets its new name, but the error keeps `mudar` from going on after the rename.
  // Opening 'tienda.db' later finds no file and calls `terminarMudanza` first, so the old name is
  // no longer known and a new database may be made under it.
  const cortar = () => {
    fs.renameSync(ruta(), ruta().replace('tienda', 'negocio'))
    throw new Error('sin luz')
  }
  expect(() => copias.mudar('tienda.db', 'negocio.db', cortar)).toThrow('sin luz')
  await p.bases.abrir('negocio.db', esquema)
  expect(await contar(await p.bases.abrir('tienda.db', esquema))).toBe(productos)
  expect(await p.bases.copias('negocio.db')).toHaveLength(1)
})

// Each case gives the days in the order the copies are made, then those that stay, the last made
// first. Nine days leave seven. In the last case 01-01 comes up three times but takes a single
// place, by its latest copy, so six copies leave four.
test.each<[string, string[], string[]]>([
  [
    'one a day is kept for seven days',
    ['03-01', '03-02', '03-03', '03-04', '03-05', '03-06', '03-07', '03-08', '03-09'],
    ['03-09', '03-08', '03-07', '03-06', '03-05', '03-04', '03-03'],
  ],
  [
    'a clock that has gone back takes none of them, and the last one made is the newest',
    ['03-01', '03-02', '03-03', '03-04', '03-05', '03-06', '03-07', '01-01'],
    ['01-01', '03-07', '03-06', '03-05', '03-04', '03-03', '03-02'],
  ],
  [
    'what a clock that was ahead has made is not the newest',
    ['03-01', '12-31', '03-02'],
    ['03-02', '12-31', '03-01'],
  ],
  [
    'a clock that starts anew each morning leaves room for the other days',
    ['01-01', '03-01', '01-01', '03-02', '01-01', '03-03'],
    ['03-03', '01-01', '03-02', '03-01'],
  ],
])('of the copies, %s', async (_, dias, quedan) => {
  const copias = new CopiasBases(path.join(p.carpeta, 'aparte'))
  // Stands in for the real copying: it writes a small file and reports it as whole, so only the
  // choice of what to keep is tested.
  const copiar = async (_: string, destino: string) => {
    fs.writeFileSync(destino, 'copia')
    return true
  }
  for (const dia of dias)
    expect(await copias.copiar('tienda.db', ruta(), copiar, new Date(`2026-${dia}T12:00`))).toBe('hecha')
  expect(copias.listar('tienda.db').map(copia => copia.dia.slice(5))).toEqual(quedan)
})

describe('preferences', () => {
  const archivo = () => path.join(p.carpeta, 'bases', '_preferencias.db')

  test('open without a value that can’t be read', async () => {
    vi.spyOn(console, 'warn').mockReturnValue()
    await p.preferencias.guardar('buena', 1)
    // The file already exists at version 1, so `crear` isn't run and may be empty.
    const otra = await p.bases.abrir('_preferencias.db', { version: 1, crear: [], pasos: {} })
    await otra.ejecutar("INSERT INTO preferencia VALUES ('mala', '{rota')")
    const preferencias = await PreferenciasSqlite.abrir(p.bases)
    expect([preferencias.leer('buena'), preferencias.leer('mala')]).toEqual([1, undefined])
  })

  test('that are damaged come back from their copy, and say so', async () => {
    await p.preferencias.guardar('buena', 1)
    await p.bases.copiar('_preferencias.db')
    await p.cerrar()
    fs.writeFileSync(archivo(), 'x'.repeat(9000))
    // Nobody calls `recuperar` here: starting the platform brings the copy back by itself and
    // leaves the day under a key of its own.
    const { preferencias } = await plataformaDePrueba(p.carpeta)
    expect(preferencias.leer('buena')).toBe(1)
    expect(preferencias.leer('datos.preferencias_recuperadas')).toMatch(/^\d{4}-\d\d-\d\d$/)
  })

  test('that couldn’t be written are written later', async () => {
    const base = await p.bases.abrir('_preferencias.db', { version: 1, crear: [], pasos: {} })
    const preferencias = new PreferenciasSqlite(base, new Map())
    const transaccion = vi.spyOn(base, 'transaccion').mockRejectedValueOnce(new ErrorDisco('disco lleno'))
    await expect(preferencias.guardar('a', 1)).rejects.toThrow('disco lleno')
    expect(preferencias.falla.valor).toBe('disco lleno')
    // Only the first write was made to fail. This second transaction carries the waiting 'a' along
    // with 'b', so two calls are enough for both rows, and its success clears `falla`.
    await preferencias.guardar('b', 2)
    expect(transaccion).toHaveBeenCalledTimes(2)
    expect(preferencias.falla.valor).toBeUndefined()
    expect(await base.consultar('SELECT valor FROM preferencia')).toEqual([{ valor: '1' }, { valor: '2' }])
  })
})
