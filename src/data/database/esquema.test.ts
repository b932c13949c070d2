/*
 * Checks that a business file ends up with the same tables whether it is new or comes from an
 * older version, and that the steps in between carry its rows over correctly. The tests for older
 * files share one pattern: open a file with `esquemaDe(n)`, write rows as that version stored
 * them, close it, and open it again with `esquema`, which runs the steps after n. One test
 * platform serves them all, so each file has a name of its own. The new file is opened once and
 * only read.
 */
import { describe, expect, it } from 'vitest'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { esquema, esquemaDe } from './esquema'

/** Everything SQLite knows of the file's tables: columns in their order, with defaults, keys and indexes. */
async function describir(base: BaseAbierta) {
  // Sorted by table name, so the order in which tables were created doesn't count, but by position
  // within a table, so the order of columns does. A column that a step adds at the end must
  // therefore stand at the end in a new file, too.
  const columnas = await base.consultar(
    `SELECT t.name tabla, c.* FROM sqlite_master t, pragma_table_info(t.name) c
     WHERE t.type = 'table' ORDER BY t.name, c.cid`,
  )
  // The numbers in ORDER BY mean table, index and position of the column within the index.
  // `origin` tells an index made by CREATE INDEX from one that a key or a UNIQUE rule brought
  // along, so a missing rule shows up here as well.
  const indices = await base.consultar(
    `SELECT t.name tabla, i.name indice, i."unique", i.origin, c.seqno, c.name FROM sqlite_master t,
     pragma_index_list(t.name) i, pragma_index_info(i.name) c WHERE t.type = 'table' ORDER BY 1, 2, 5`,
  )
  return { columnas, indices }
}

const { bases } = await plataformaDePrueba()
/**
 * Shared by the tests below, which only read from it; a test that writes should open a file under
 * another name.
 */
const nueva = await bases.abrir('nueva.db', esquema)

describe('the schema of a business', () => {
  it('keeps what is written somewhere, and what invoices will need', async () => {
    const filas = await nueva.consultar<{ name: string }>(
      "SELECT name FROM sqlite_master WHERE type = 'table'",
    )
    // Other tables may exist besides these. The list guards against a later step that drops one of
    // them, as several steps do with tables that are no longer used.
    expect(filas.map(({ name }) => name)).toEqual(
      expect.arrayContaining([
        'articulo_cache',
        'cliente_cache',
        'factura_xml_local',
        'libro',
        'libro_sumas',
        'outbox',
        'registros_locales',
        'sync_hecho',
        'venta_local',
      ]),
    )
  })

  it('ends with the step that its version names', () => {
    // A step added without raising the version, or a version raised without a step, fails here. A
    // version that changes no table needs an empty step for the same reason, as 35 has.
    expect(Math.max(...Object.keys(esquema.pasos ?? {}).map(Number))).toBe(esquema.version)
  })

  it('keeps the containers of an older file', async () => {
    // Version 25 is the last one with the table `envases`; step 26 copies its rows to `sync_hecho`
    // and drops it.
    const vieja = await bases.abrir('envases.db', esquemaDe(25))
    // 'r' isn't deleted and must arrive with its deposit of 25.5. 'x' has a date in borrado_en, so
    // the copy leaves it out. The empty updated_at satisfies NOT NULL.
    await vieja.ejecutar(
      "INSERT INTO envases (id, nombre, importe_deposito, borrado_en, updated_at) VALUES ('r','REJA',25.5,NULL,''), ('x','ROTA',1,'2026','')",
    )
    await vieja.cerrar()
    const actual = await bases.abrir('envases.db', esquema)
    expect(
      await actual.consultar("SELECT tabla, id, json ->> 'importe_deposito' deposito FROM sync_hecho"),
    ).toEqual([{ tabla: 'envases_retornables', id: 'r', deposito: 25.5 }])
  })

  it('counts no money twice that an older file had forgotten at midnight', async () => {
    // Version 33 is the last one before step 34, which corrects the surplus entries that this test
    // writes.
    const vieja = await bases.abrir('sobrantes.db', esquemaDe(33))
    // Writes one document in the shape that these tables share. Time and kind together make the
    // primary key, so two documents of one kind in the same table need different times.
    const anotar = (tabla: string, tipo: string, createdAt: string, documento: object) =>
      vieja.ejecutar(
        `INSERT INTO ${tabla} (uuid, tipo, descripcion, payloadJson, estado, createdAt, updatedAt) VALUES (?, ?, '', ?, '', ?, '')`,
        [createdAt + tipo, tipo, JSON.stringify(documento), createdAt],
      )
    // A hand-in as the older file recorded it: first the surplus as a cash entry, then the hand-in
    // itself at the same moment, with its amounts nested in `body`.
    const entregar = async (cuando: string, sobrante: number, montoEntregado: number, montoReserva = 0) => {
      const concepto = 'Efectivo que no estaba anotado'
      await anotar('caja_mov_local', 'entrada', cuando, { monto: sobrante, concepto })
      await anotar('entrega_local', 'caja.entrega', cuando, { body: { montoEntregado, montoReserva } })
    }
    // Before the first hand-in the drawer holds 700 from the day before and 100 from the same day.
    // That makes 800, exactly what is handed in, so the surplus of 700 is no new money and its
    // entry must go.
    await anotar('caja_mov_local', 'venta', '2026-03-04T12:00:00', { efectivo: 700 })
    await anotar('caja_mov_local', 'venta', '2026-03-05T09:00:00', { efectivo: 100 })
    // Yesterday's money; 30 that really was in no book, 10 of which stay as a reserve; and some of both.
    await entregar('2026-03-05T10:00:00', 700, 800)
    // The hand-in before took everything, so nothing is expected in the drawer. 20 handed in and
    // 10 kept make 30, and the whole surplus stays.
    await entregar('2026-03-05T11:00:00', 30, 20, 10)
    await anotar('caja_mov_local', 'venta', '2026-03-05T12:00:00', { efectivo: 50 })
    // The reserve of 10 and the sale of 50 make 60 expected. 65 are handed in, so just 5 of the 15
    // noted are really surplus; the other 10 are the reserve from the day before.
    await entregar('2026-03-06T10:00:00', 15, 65)
    await vieja.cerrar()
    const actual = await bases.abrir('sobrantes.db', esquema)
    // Entries alone are read, as sales keep their amounts. Of three surpluses two are left: the
    // first is gone, the second is untouched and the third went down from 15 to 5.
    expect(
      await actual.consultar(
        "SELECT createdAt, payloadJson ->> 'monto' monto FROM caja_mov_local WHERE tipo = 'entrada' ORDER BY 1",
      ),
    ).toEqual([
      { createdAt: '2026-03-05T11:00:00', monto: 30 },
      { createdAt: '2026-03-06T10:00:00', monto: 5 },
    ])
  })

  it('is the same for a new file and for one of any older version', async () => {
    const igual = await describir(nueva)
    // Starts at 1, where a file has just the first tables, and stops before the present version,
    // which the new file already covers. A new step is thus tested from every older version
    // without a change here.
    for (let version = 1; version < esquema.version; version++) {
      const base = await bases.abrir(`v${version}.db`, esquemaDe(version))
      // Names only columns that `outbox` had in its first version, so the same statement works for
      // each version in the loop.
      await base.ejecutar(
        "INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt) VALUES ('x','y','z','{}','error','','')",
      )
      await base.cerrar()
      const actual = await bases.abrir(`v${version}.db`, esquema)
      // The message names the version whose file came out different, which the comparison alone
      // wouldn't tell.
      expect(await describir(actual), `from version ${version}`).toEqual(igual)
      // The row must outlive all later steps. In a file of version 1 the column requiereRevision
      // doesn't exist yet when the row is written; step 2 adds it, and its default gives the old
      // row the 0.
      expect(await actual.consultar('SELECT estado, requiereRevision FROM outbox')).toEqual([
        { estado: 'error', requiereRevision: 0 },
      ])
      await actual.cerrar()
    }
  })
})
