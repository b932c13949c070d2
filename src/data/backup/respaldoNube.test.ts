/*
 * Runs the light backup against a cloud server started for each test and a test database, so that
 * sealing, upload, download and the writing of rows and ledger entries are all exercised together.
 * Each test begins with one product, `a`, whose stock of 7 stands in the ledger. Most of them make
 * a copy, take something away from the device or the cloud, restore, and then look at the stock
 * sums. The others hand over a payload made by hand, or watch how the storage of the installation
 * gets its key and is linked to the account.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { AlmacenInstalacion } from '#data/cloud/AlmacenInstalacion'
import { exigirBase } from '#data/database/BaseLocal'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { abrirBaseDePrueba, entrarDePrueba } from '#data/sync/pruebas'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { registrar, vaciarRegistro } from '#registry'
import { comprimir } from './comprimir'
import { aplicarRespaldoLigero, respaldarEnNube, restaurarDeNube } from './respaldoNube'

let nube: ServidorNube
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana', nombre: 'Ana' })
  const { plataforma } = await abrirBaseDePrueba()
  instalarPlataforma({ ...plataforma, nube: (await plataformaDePrueba(undefined, nube.url)).nube })
  registrar('AlmacenInstalacion', new AlmacenInstalacion())
  // The product's JSON has no stock in it: the 7 is a ledger entry. A backup writes that sum into
  // the JSON as `stock`, and restoring takes it out again and turns it into an opening entry.
  await exigirBase().transaccion([
    {
      sql: "INSERT INTO articulo_cache (localId, json, updatedAt) VALUES ('a', ?, '2026')",
      args: [JSON.stringify({ nombre: 'Clavo' })],
    },
    { sql: "INSERT INTO libro (id, cuenta, de, cantidad, fecha) VALUES ('m', 'articulo', 'a', 7, '2026')" },
  ])
})
afterEach(async () => {
  await nube.cerrar()
  vaciarRegistro()
})

/**
 * Fails the restore if it is ever called, so passing it also checks that ownership was settled
 * without the user.
 */
const nadiePregunta = async () => {
  throw new Error('It is known whose it is')
}

/**
 * Sums of zero are left out, so an empty list means that nothing has stock.
 */
const existencia = () => exigirBase().consultar('SELECT de, suma FROM libro_sumas WHERE suma <> 0')

it('goes to the space of this installation sealed, and comes back with its stock', async () => {
  // Nobody is signed in: the cloud doesn't hear of it, the copy is there all the same.
  await expect(respaldarEnNube()).rejects.toThrow()
  // Registering the copy is the last step of `respaldarEnNube`, after the upload and the local
  // copy, so its failure leaves both in place.
  const [guardado] = [...nube.espacio.archivos.values()]
  expect(guardado!.subarray(0, 4).toString()).toBe('PCRF')
  await exigirBase().transaccion([{ sql: 'DELETE FROM articulo_cache' }, { sql: 'DELETE FROM libro' }])
  expect(await restaurarDeNube(nadiePregunta)).toEqual({ filas: 1, deNube: true })
  expect(await exigirBase().consultar('SELECT localId, json FROM articulo_cache')).toEqual([
    { localId: 'a', json: '{"nombre":"Clavo"}' },
  ])
  expect([await existencia(), await revisarLibro()]).toEqual([[{ de: 'a', suma: 7 }], []])

  // Newer stock stays, and without the cloud the copy on this device will do.
  await exigirBase().ejecutar(
    "INSERT INTO libro (id, cuenta, de, cantidad, fecha) VALUES ('n', 'articulo', 'a', 1, '2026')",
  )
  nube.espacio.archivos.clear()
  // `filas` counts the rows in the backup, not those written, so it is 1 although `a` is already
  // here. As `a` has ledger entries, its 7 isn't entered again: 7 + 1 stays 8.
  expect(await restaurarDeNube(nadiePregunta)).toEqual({ filas: 1, deNube: false })
  expect(await existencia()).toEqual([{ de: 'a', suma: 8 }])
})

it('waits on a new device for the stock that the cloud still has to tell', async () => {
  await expect(respaldarEnNube()).rejects.toThrow()
  // The same movement arrives more than once, as restoring synchronizes too; with its fixed id it
  // counts a single time.
  const movimiento =
    "INSERT OR IGNORE INTO libro (id, cuenta, de, cantidad, fecha) VALUES ('m', 'articulo', 'a', 7, '2026')"
  await exigirBase().transaccion([{ sql: 'DELETE FROM articulo_cache' }, { sql: 'DELETE FROM libro' }])
  // Hides the server of the outer `nube`. Without an `ultimaDescarga`, restoring has to
  // synchronize first, and this one brings nothing, so it stops before writing a row.
  const nube = { ultimaDescarga: undefined as Date | undefined, sincronizar: async () => {} }
  registrar('ServicioSincronizacion', nube as never)
  await expect(restaurarDeNube(nadiePregunta)).rejects.toThrow('Primero hay que bajar')
  expect(await existencia()).toEqual([])
  // Now the movement is in the ledger before the backup is compared with it, so the backup's own 7
  // is skipped; entering both would give 14.
  const sincronizar = async () => {
    await exigirBase().ejecutar(movimiento)
    nube.ultimaDescarga = new Date()
  }
  nube.sincronizar = sincronizar
  await restaurarDeNube(nadiePregunta)
  await sincronizar()
  expect(await existencia()).toEqual([{ de: 'a', suma: 7 }])
})

// All three are refused before anybody is asked whose the backup is and before the first write.
it.each([
  ['nothing compressed', async () => new Uint8Array([1, 2, 3]), 'está dañado'],
  ['another program’s', () => json({ tipo: 'otro', app: 'tiendorapv' }), 'no corresponde'],
  ['without tables', () => json({ tipo: 'respaldo_ligero', app: 'tiendorapv' }), 'no contiene tablas'],
])('one that is %s changes nothing', async (_, carga, motivo) => {
  await expect(aplicarRespaldoLigero(await carga(), nadiePregunta)).rejects.toThrow(motivo)
  expect(await existencia()).toEqual([{ de: 'a', suma: 7 }])
})

/**
 * The cases above can use it although it is declared below them, because their functions only run
 * with the tests.
 */
const json = (datos: unknown) => comprimir([new TextEncoder().encode(JSON.stringify(datos))])

it('asks a shop that has nothing yet whether one is its own that names no business', async () => {
  const articulo = { localId: 'b', json: '{"nombre":"Taza","stock":3}', updatedAt: '2025' }
  const datos = { articulo_cache: [articulo], cliente_cache: [] }
  const deAntes = await json({ tipo: 'plancito_f2', app: 'tiendorapv', datos })
  await expect(aplicarRespaldoLigero(deAntes, nadiePregunta)).rejects.toThrow('es de otro negocio')
  await exigirBase().transaccion([{ sql: 'DELETE FROM articulo_cache' }, { sql: 'DELETE FROM libro' }])
  // With `a` in the shop and only `b` in the backup, it was taken for another's; with no products
  // left, only the user can tell. The first answer, no, writes nothing; the second lets it in, and
  // the 3 in the JSON becomes a ledger entry.
  const responder = vi.fn().mockResolvedValueOnce(false).mockResolvedValueOnce(true)
  expect(await aplicarRespaldoLigero(deAntes, responder)).toBeUndefined()
  expect(await existencia()).toEqual([])
  expect(await aplicarRespaldoLigero(deAntes, responder)).toBe(1)
  expect(responder).toHaveBeenCalledWith({ articulos: 1, clientes: 0, nombres: ['Taza'] })
  expect(await existencia()).toEqual([{ de: 'b', suma: 3 }])
})

it('never gives its key to another host', async () => {
  await expect(respaldarEnNube()).rejects.toThrow()
  await plataforma().preferencias.guardar('respaldo_ligero.ultima_url_storage', 'http://127.0.0.1:1/x')
  // The local copy is equally old and only a newer one is preferred, so `deNube` shows that the
  // download worked despite the stored address.
  expect((await restaurarDeNube(nadiePregunta))?.deNube).toBe(true)
})

it('is known to the account from the first copy on, for whoever loses the device', async () => {
  await entrarDePrueba(nube.url)
  registrar('AlmacenInstalacion', new AlmacenInstalacion())
  const pedidas = vi.spyOn(plataforma().http, 'pedir')
  for (let i = 0; i < 2; i++) expect((await respaldarEnNube()).cifradoEnNube).toBe(true)
  const rutas = pedidas.mock.calls.map(([{ url }]) => new URL(url).pathname)
  // Linking comes before the first upload and isn't repeated for the second.
  expect(rutas.filter(ruta => /vincular|upload/.test(ruta))).toEqual([
    '/v1/instalacion/storage/vincular',
    '/api/files/upload',
    '/api/files/upload',
  ])
})

it.each([
  [{ respuesta: 'cortada' as const }, true],
  [{ estado: 429 }, true],
  [{ estado: 503 }, false],
])('asks again for its space after %j: %s', async (falla, pronto) => {
  // The failure is set for one request only; `pronto` tells whether the very next call already
  // gets a key.
  nube.fallar({ ruta: 'POST /v1/instalacion/storage', veces: 1, ...falla })
  const almacen = new AlmacenInstalacion()
  expect(await almacen.llave()).toBe('')
  expect((await almacen.llave()) !== '').toBe(pronto)
})

it('brings the newest one, also where that never got to the cloud', async () => {
  await entrarDePrueba(nube.url)
  const almacen = registrar('AlmacenInstalacion', new AlmacenInstalacion())
  const guardar = (localId: string) =>
    exigirBase().ejecutar("INSERT INTO articulo_cache (localId, json, updatedAt) VALUES (?, '{}', '2026')", [
      localId,
    ])
  await guardar('a')
  expect((await respaldarEnNube()).cifradoEnNube).toBe(true)
  await guardar('b')
  await exigirBase().ejecutar(
    "INSERT INTO sync_estado VALUES ('cursor.productos', '{}'), ('cursor.ventas', '{}')",
  )
  // The copy with `b` now stays on this device, while the cloud keeps the one with just `a`.
  // Restoring compares when both were made and takes the local one, hence 2 rows and `deNube`
  // false.
  vi.spyOn(almacen, 'subir').mockResolvedValue(false)
  expect((await respaldarEnNube()).cifradoEnNube).toBe(false)
  expect(await restaurarDeNube(nadiePregunta)).toEqual({ filas: 2, deNube: false })
  // And asks anew for what others did to products since.
  const leidas = "SELECT clave FROM sync_estado WHERE clave LIKE 'cursor.%'"
  // The light backup holds no sales, so their cursor stays where it was.
  expect(await exigirBase().consultar(leidas)).toEqual([{ clave: 'cursor.ventas' }])
})
