/*
 * Fills a database as each schema version from 22 on would hold it, and checks that its backup,
 * applied on a fresh machine, ends with the same rows as the same file opened with the current
 * schema. The backup is taken before the file is upgraded in place, and that upgraded file is the
 * reference. Both results are read by one dump and compared table by table.
 */
import { afterEach, expect, it } from 'vitest'
import { BaseLocal, exigirBase } from '#data/database/BaseLocal'
import { esquema, esquemaDe } from '#data/database/esquema'
import { ponerUniones } from '#data/database/esquemaUniones'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { abrirRespaldoLocal, aplicarRespaldoLocal, cifrarRespaldoLocal } from './respaldoLocal'

const CLAVE = 'mi tienda 1'
const ARCHIVO = 'orvan_offline_local.db'

afterEach(async () => {
  // The base is found through the registry, so it must be closed before the registry is emptied.
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
})

async function equipoNuevo() {
  instalarPlataforma(await plataformaDePrueba())
  return registrar('BaseLocal', new BaseLocal())
}

/** What older programs left to be put right: money that was noted twice, products that were joined by mistake, containers apart. */
async function llenar(base: BaseAbierta, version: number) {
  const documento = (tabla: string, tipo: string, cuando: string, datos: object) => ({
    sql: `INSERT INTO ${tabla} (uuid, tipo, descripcion, payloadJson, estado, createdAt, updatedAt) VALUES (?, ?, '', ?, '', ?, '')`,
    args: [cuando + tipo, tipo, JSON.stringify(datos), cuando],
  })
  const union = (de: string, queda: string) => ({
    sql: "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('configuracion', ?, ?, '')",
    args: [de, JSON.stringify({ id: de, clave: `catalogo.union.${de}`, queda })],
  })
  const producto = (id: string) => ({
    sql: `INSERT INTO articulo_cache (localId, json, updatedAt) VALUES (?, '{"sku":"X"}', '')`,
    args: [id],
  })
  const mover = (id: string, de: string, cantidad: number) => ({
    sql: "INSERT INTO libro (id, cuenta, de, cantidad, fecha) VALUES (?, 'articulo', ?, ?, '2026')",
    args: [id, de, cantidad],
  })
  // The sale took 700 in cash and the handover counted 730.5. Before 34 the entry holds all 730.5,
  // so the 700 stands twice; from 34 on it holds just the 30.5. Product a has no row of its own,
  // while e still has one although it is joined to b before 33.
  await base.transaccion([
    documento('caja_mov_local', 'venta', '2026-03-04T12:00:00', { efectivo: 700 }),
    documento('caja_mov_local', 'entrada', '2026-03-05T10:00:00', {
      // 30.50 of it really was in no book.
      monto: version < 34 ? 730.5 : 30.5,
      concepto: 'Efectivo que no estaba anotado',
    }),
    documento('entrega_local', 'caja.entrega', '2026-03-05T10:00:00', { body: { montoEntregado: 730.5 } }),
    ...[union('a', 'b'), ...(version < 33 ? [union('e', 'b')] : [])],
    ...[producto('b'), producto('e')],
    ...[mover('1', 'a', 5), mover('2', 'e', 2), mover('3', 'b', 1)],
    ...(version < 26
      ? [{ sql: "INSERT INTO envases (id, nombre, updated_at) VALUES ('r', 'REJA', '')" }]
      : []),
    ...(version < 33 ? [] : ponerUniones),
  ])
}

/** All that is in the file, but for the moment at which it was put right. */
async function contenido() {
  const base = exigirBase()
  // sync_estado stays out because the test writes a row into it by hand for the reference only.
  const tablas = await base.consultar<{ name: string }>(
    "SELECT name FROM sqlite_master WHERE type = 'table' AND name NOT IN ('sync_estado', 'sqlite_sequence') ORDER BY name",
  )
  // A sum of 0 in libro_sumas counts the same as no row. The fixture's dates of 2026 are compared
  // as written.
  const filas: Record<string, unknown> = {}
  for (const { name } of tablas)
    filas[name] = JSON.parse(
      JSON.stringify(
        await base.consultar(`SELECT * FROM "${name}" ${name === 'libro_sumas' ? 'WHERE suma' : ''}`),
      ).replace(/202[^6]-\d\d-\d\dT[\d:.]+Z?/g, 'ahora'),
    )
  return filas
}

/**
 * Includes the current version: if that were 30, the length would be 9, giving 22 to 30.
 */
const versiones = Array.from({ length: esquema.version - 21 }, (_, i) => 22 + i)

it.each(versiones)(
  'a backup by a program of version %i becomes what that program’s own file becomes',
  async version => {
    const local = await equipoNuevo()
    const vieja = await plataforma().bases.abrir(ARCHIVO, esquemaDe(version))
    await llenar(vieja, version)
    // With this bare object under the service's name, the backup is made from the old base before
    // any upgrade.
    registrar('BaseLocal', { base: vieja, claveEmpresa: 'local' } as never)
    const archivo = await cifrarRespaldoLocal(CLAVE)
    await vieja.cerrar()
    // The two of the same code are the shop's own doing.
    const reparada = await plataforma().bases.abrir(ARCHIVO, esquema)
    await reparada.ejecutar("INSERT INTO sync_estado VALUES ('reparacion.articulos.dedupe_sku', '1')")
    await reparada.cerrar()
    registrar('BaseLocal', local)
    await local.abrir()
    const esperado = await contenido()
    // Both b and e must be there; two results that had lost the same product would still compare
    // equal.
    expect(esperado.articulo_cache).toHaveLength(2)
    await local.cerrar()

    // The second round puts 0 where the manifest notes the schema version, and must end the same.
    for (const anotada of [version, 0]) {
      await (await equipoNuevo()).abrir()
      const respaldo = await abrirRespaldoLocal(archivo, CLAVE)
      const manifiesto = { ...respaldo.manifiesto, esquema: anotada }
      expect(await aplicarRespaldoLocal({ ...respaldo, manifiesto })).toEqual([])
      expect(await contenido(), anotada ? 'noted' : 'of before it was noted').toEqual(esperado)
      if (anotada) await buscar('BaseLocal').cerrar()
    }
  },
)
