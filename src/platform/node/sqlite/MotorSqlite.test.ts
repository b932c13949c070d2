/*
 * Runs the SQLite engine against real files: statements and transactions, schema versions, moving
 * and deleting, refused names and SQL, preferences and packed texts. Before each test a platform
 * is made and `tienda.db` is opened in it at version 1; `p` and `base` hold the two, and the
 * helpers read them at the time of the call. A test that opens the file again therefore assigns
 * the result to `base`, so that `nombres` asks the new connection. One test builds a `MotorSqlite`
 * itself and compares the ids it gives out.
 */
import fs from 'node:fs'
import path from 'node:path'
import { beforeEach, describe, expect, test } from 'vitest'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { type PlataformaDePrueba, plataformaDePrueba } from '../plataformaDePrueba'
import { MotorSqlite } from './MotorSqlite'

/**
 * `nombre` is unique so that a repeated name makes a statement fail; `piezas` has no type and
 * takes numbers and packed bytes alike.
 */
const crear = [{ sql: 'CREATE TABLE cosa (id INTEGER PRIMARY KEY, nombre TEXT UNIQUE, piezas)' }]
const esquema = { version: 1, crear, pasos: {} }

let p: PlataformaDePrueba
let base: BaseAbierta
beforeEach(async () => {
  p = await plataformaDePrueba()
  base = await p.bases.abrir('tienda.db', esquema)
})

const nombres = async () =>
  (await base.consultar<{ nombre: string }>('SELECT nombre FROM cosa')).map(f => f.nombre)
const agregar = (nombre: string | null) => ({ sql: 'INSERT INTO cosa (nombre) VALUES (?)', args: [nombre] })
const ruta = (archivo: string) => path.join(p.carpeta, 'bases', archivo)

test('values come back as they were given', async () => {
  const args = ['5', 5, null, 2.5, new Uint8Array([0, 255]), 2 ** 40]
  const [fila] = await base.consultar('SELECT ? a, ? b, ? c, ? d, ? e, ? f', args)
  expect({ ...fila, e: [...(fila!.e as Uint8Array)] }).toEqual({
    a: '5',
    b: 5,
    c: null,
    d: 2.5,
    e: [0, 255],
    f: 2 ** 40,
  })
  await base.ejecutar('INSERT INTO cosa (nombre) VALUES (?)', [5])
  expect(await nombres()).toEqual(['5'])
})

describe('transactions', () => {
  test('answer each statement, also one that returns rows', async () => {
    const respuestas = await base.transaccion([
      agregar('clavo'),
      { sql: 'INSERT INTO cosa (nombre) VALUES (?) RETURNING id', args: ['tuerca'] },
      { sql: 'UPDATE cosa SET piezas = 3' },
    ])
    // The second statement returns rows, so `correr` asks for its counts with `changes()` and
    // `last_insert_rowid()`. The update touches both rows and inserts none, which is why
    // `ultimoId` is still 2.
    expect(respuestas).toEqual([
      { cambios: 1, ultimoId: 1, filas: [] },
      { cambios: 1, ultimoId: 2, filas: [{ id: 2 }] },
      { cambios: 2, ultimoId: 2, filas: [] },
    ])
  })

  test('leave nothing behind when one statement fails', async () => {
    await expect(base.transaccion([agregar('clavo'), agregar('clavo')])).rejects.toThrow(/UNIQUE/)
    // No row has id 99, so the delete changes nothing and `exigirCambio` becomes the error. In
    // both transactions the first insert had already succeeded; only a rollback leaves the table
    // empty.
    const sinCambio = { sql: 'DELETE FROM cosa WHERE id = 99', exigirCambio: 'Ya no existe' }
    await expect(base.transaccion([agregar('clavo'), sinCambio])).rejects.toThrow('Ya no existe')
    expect(await nombres()).toEqual([])
  })

  test('skip a statement whose condition gives no row', async () => {
    const siHay = { sql: 'SELECT 1 FROM cosa WHERE nombre = ?', args: ['clavo'] }
    // Each condition is asked when its turn comes, inside the transaction. The first finds no
    // 'clavo', and `correr` returns before it looks at `exigirCambio`; the third sees the row that
    // the second has just inserted.
    const respuestas = await base.transaccion([
      { ...agregar('antes'), si: siHay, exigirCambio: 'no se exige a lo que no corre' },
      agregar('clavo'),
      { ...agregar('después'), si: siHay },
    ])
    expect(respuestas.map(r => r.cambios)).toEqual([0, 1, 1])
  })

  test('go on after a savepoint that failed, without its statements', async () => {
    // The first savepoint inserts 'b' as id 2, fails on the repeated 'a' and takes 'b' back. Id 2
    // is then free again, so 'c' gets 2 and 'd' gets 3, the `ultimoId` of the second savepoint.
    const [, fallido, bueno] = await base.transaccion([
      agregar('a'),
      { punto: [agregar('b'), agregar('a')] },
      { punto: [agregar('c'), agregar('d')] },
    ])
    expect(fallido).toMatchObject({ cambios: 0, error: expect.stringMatching(/UNIQUE/) })
    expect(bueno).toMatchObject({ cambios: 2, ultimoId: 3 })
    expect(await nombres()).toEqual(['a', 'c', 'd'])
  })

  test('can not be left open', async () => {
    // `ejecutar` finds the connection still in a transaction after the statement, rolls back and
    // throws; `consultar` goes the same way.
    await expect(base.ejecutar('BEGIN')).rejects.toThrow(/entera/)
    await expect(base.consultar('BEGIN')).rejects.toThrow(/entera/)
    await base.transaccion([agregar('a')])
    expect(await nombres()).toEqual(['a'])
  })
})

describe('the version of a file', () => {
  const esquema3 = {
    version: 3,
    crear: [...crear, { sql: 'ALTER TABLE cosa ADD COLUMN color' }],
    pasos: {
      2: [{ sql: 'ALTER TABLE cosa ADD COLUMN color' }],
      3: [{ sql: "UPDATE cosa SET color = 'rojo'" }],
    },
  }

  test('takes every missing step', async () => {
    await base.transaccion([agregar('a')])
    base = await p.bases.abrir('tienda.db', esquema3)
    expect(await base.consultar('SELECT nombre, color FROM cosa')).toEqual([{ nombre: 'a', color: 'rojo' }])
  })

  test('stays when a step fails, and the file opens again later', async () => {
    const roto = { ...esquema3, pasos: { ...esquema3.pasos, 3: [{ sql: 'UPDATE nada SET x = 1' }] } }
    // Step 2 adds the column before step 3 fails, but the steps share one transaction. The file is
    // back at version 1 without `color`; had the column stayed, step 2 would fail as a duplicate
    // on the next opening.
    await expect(p.bases.abrir('tienda.db', roto)).rejects.toThrow(/nada/)
    base = await p.bases.abrir('tienda.db', esquema3)
    expect(await base.consultar('SELECT color FROM cosa')).toEqual([])
    await expect(
      p.bases.abrir('otra.db', { version: 1, crear: [...crear, ...crear], pasos: {} }),
    ).rejects.toThrow()
    await p.bases.abrir('otra.db', esquema)
  })

  test('a newer file is refused and stays as it is', async () => {
    await p.bases.abrir('nueva.db', esquema3)
    await p.cerrar()
    const antes = fs.readFileSync(ruta('nueva.db'))
    await expect(p.bases.abrir('nueva.db', esquema)).rejects.toMatchObject({ name: 'ErrorBaseNueva' })
    expect(fs.readFileSync(ruta('nueva.db')).equals(antes)).toBe(true)
  })

  test('opens by the version alone only a file that has it, and leaves others as they are', async () => {
    const soloVersion = { version: esquema3.version }
    const falla = { name: 'ErrorFaltanPasos' }
    // Without `crear` a missing file is refused before SQLite opens it, since opening could
    // already create one. A file at version 1 gets as far as `prepararEsquema` and fails there; at
    // version 3 nothing is left to do.
    await expect(p.bases.abrir('por-hacer.db', soloVersion)).rejects.toMatchObject(falla)
    expect(fs.existsSync(ruta('por-hacer.db'))).toBe(false)
    const vieja = await p.bases.abrir('por-hacer.db', esquema)
    await vieja.cerrar()
    await expect(p.bases.abrir('por-hacer.db', soloVersion)).rejects.toMatchObject(falla)
    const actual = await p.bases.abrir('por-hacer.db', esquema3)
    await actual.cerrar()
    await (await p.bases.abrir('por-hacer.db', soloVersion)).cerrar()
  })
})

test('a page that is loaded again finds its file open, unless another one has taken its name', () => {
  const motor = new MotorSqlite(path.join(p.carpeta, 'otras'))
  const archivo = path.join(p.carpeta, 'otras', 'a.db')
  const id = motor.abrir('a.db', esquema)
  motor.soltar(id)
  expect(motor.abrir('a.db', esquema)).toBe(id)
  expect(motor.abrir('a.db', esquema)).not.toBe(id)
  motor.soltar(id)
  // Renaming and copying back puts a file with another inode under the name, while the old one
  // lives on as `.vieja`. `retomar` sees the difference and closes the old connection, so its id
  // stops working.
  fs.renameSync(archivo, `${archivo}.vieja`)
  fs.copyFileSync(`${archivo}.vieja`, archivo)
  expect(motor.abrir('a.db', esquema)).not.toBe(id)
  expect(() => motor.consultar(id, 'SELECT 1')).toThrow('cerrada')
  motor.cerrarTodo()
})

describe('files', () => {
  test('move with what their write-ahead log still holds', async () => {
    // A crash leaves the log beside the file: copy both while they are in use.
    await base.transaccion([agregar('último')])
    for (const fin of ['', '-wal']) fs.copyFileSync(ruta(`tienda.db${fin}`), ruta(`caida.db${fin}`))
    // An empty file counts as a free name, but the log beside it belongs to other data. `mover`
    // clears the target and its companions before the rename, so that nothing old stands next to
    // the moved file.
    fs.writeFileSync(ruta('destino.db'), '')
    fs.writeFileSync(ruta('destino.db-wal'), 'de otra vida')
    expect(await p.bases.mover('caida.db', 'destino.db')).toBe(true)
    expect((await p.bases.listar()).map(b => b.archivo)).toEqual(['destino.db', 'tienda.db'])
    base = await p.bases.abrir('destino.db', esquema)
    expect(await nombres()).toEqual(['último'])
  })

  test('never replace one that holds data, nor touch one that is open', async () => {
    await p.bases.abrir('otra.db', esquema).then(b => b.cerrar())
    await expect(p.bases.mover('otra.db', 'tienda.db')).rejects.toThrow(/abierta/)
    await expect(p.bases.borrar('tienda.db')).rejects.toThrow(/abierta/)
    await base.cerrar()
    expect(await p.bases.mover('otra.db', 'tienda.db')).toBe(false)
    expect(await p.bases.mover('falta.db', 'nueva.db')).toBe(false)
    await expect(p.bases.reemplazar('falta.db', 'tienda.db')).rejects.toThrow('Falta falta.db')
    await p.bases.borrar('tienda.db')
    expect((await p.bases.listar()).map(b => b.archivo)).toEqual(['otra.db'])
  })

  // A name starts with a letter, digit or underscore and goes on with these, dots or hyphens.
  // 'tienda.db-wal' fits that pattern and is refused for its ending, which marks a companion file.
  test.each(['../fuera.db', 'a/b.db', '', '.', 'tienda.db-wal', 'C:\\x.db', '.oculta'])(
    'refuse the name %j',
    async nombre => {
      await expect(p.bases.abrir(nombre, esquema)).rejects.toThrow(/no permitido/)
    },
  )

  // `preparar` drops leading spaces, semicolons and comments before it looks at the first word, so
  // a statement behind them is recognised too. `VACUUM` is refused only where `INTO` follows,
  // directly or after a schema name.
  test.each([
    "ATTACH '/tmp/x.db' AS x",
    "-- x\r\nATTACH '/tmp/x.db' AS x",
    " /* ; */ -- y\n attach 'x.db' AS x",
    "VACUUM INTO '/tmp/x.db'",
    "VACUUM main INTO 'x.db'",
  ])('outside the folder are out of reach of %j', async sql => {
    await expect(base.ejecutar(sql)).rejects.toThrow('no permitida')
  })
})

test('preferences keep their type over a restart', async () => {
  const valores = { 'app.a': 'texto', 'app.b': 2.5, 'app.c': false, 'otra.d': ['x', 'y'], 'app.e': 1 }
  const guardados = Object.entries(valores).map(([clave, valor]) => p.preferencias.guardar(clave, valor))
  // Read before the writes have been awaited: a value can be read as soon as `guardar` is called.
  expect(p.preferencias.leer('app.c')).toBe(false)
  await Promise.all([...guardados, p.preferencias.quitar('app.e')])
  await p.cerrar()
  const { preferencias } = await plataformaDePrueba(p.carpeta)
  expect(preferencias.claves('app.')).toEqual(['app.a', 'app.b', 'app.c'])
  expect(preferencias.leer('otra.d')).toEqual(['x', 'y'])
  expect(preferencias.leer('app.e')).toBeUndefined()
})

test('long texts are packed and read again in SQL, on every engine and in a connection of their own', async () => {
  const texto = JSON.stringify({
    tipo: 'venta.crear',
    filas: Array(9).fill({ nombre: 'ATÚN 🐟', cantidad: 1 }),
  })
  await base.ejecutar('INSERT INTO cosa (nombre, piezas) VALUES (?, empacar(?))', ['venta', texto])
  const leer = 'SELECT desempacar(piezas) texto, length(piezas) < length(?) / 3 corto FROM cosa'
  expect(await base.consultar(leer, [texto])).toEqual([{ texto, corto: 1 }])
  expect(await base.resumir(leer, [texto])).toEqual([{ texto, corto: 1 }])
  // As files out there have it.
  expect(await base.consultar("SELECT desempacar(x'01C39261086412475D43A04E00') texto")).toEqual([
    { texto: '{"tabla":"ventas","nueva":true,"campos":{"folio":"A-1"}}' },
  ])
  await expect(base.consultar("SELECT desempacar(x'ff00') x")).rejects.toThrow('no se conoce')
})
