/*
 * Tests the way of a backup from one device to another: cifrarRespaldoLocal makes the encrypted
 * bytes, abrirRespaldoLocal opens them with the password, and aplicarRespaldoLocal puts them in
 * the place of the open shop. Most tests fill one device, make the file, call abrirEquipo again
 * for an empty one and restore there, so that only the file links the two. Others damage the file
 * or make a step fail, and check what is left. The last ones take the parts by themselves: the
 * envelope, the manifest and the cutter of the JSON text.
 */
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { BaseLocal, exigirBase } from '#data/database/BaseLocal'
import { uuidComun } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore, rutaMedia } from '#data/media/MediaLocalStore'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { CopiasDiarias } from './CopiasDiarias'
import { CortadorRespaldo } from './CortadorRespaldo'
import { reponerEmpresa } from './empresaRespaldada'
import {
  abrirRespaldoLocal,
  aplicarRespaldoLocal,
  cifrarRespaldoLocal,
  leerManifiesto,
} from './respaldoLocal'
import { abrirSobre, cerrarSobre, compararBytesFijo, SOBRE_LOCAL } from './sobreCifrado'

const clave = 'ocho más o menos'
/** Quotes, backslashes and letters of several bytes, longer than any piece in which it is read. */
const nota = `"\\{[ñ🌵`.repeat(20_000)

/**
 * A new machine with nothing on it. Called again within a test it takes the place of the former
 * one, and exigirBase, plataforma and archivosNegocio then mean the new one. Whatever a test wants
 * to compare must therefore be read before the second call.
 */
async function abrirEquipo(): Promise<PlataformaDePrueba> {
  const equipo = await plataformaDePrueba()
  instalarPlataforma(equipo)
  registrar('BaseLocal', new BaseLocal())
  await buscar('BaseLocal').abrir()
  return equipo
}

/**
 * Two statements: the article, and one movement in the ledger that gives it its stock.
 * producto('b', 2.5) writes the movement 'm-b' with a quantity of 2.5. The sum that `leer` reads
 * from libro_sumas is not written here.
 */
const producto = (id: string, stock: number) => [
  {
    sql: "INSERT INTO articulo_cache (localId, json, updatedAt) VALUES (?, ?, '2026')",
    args: [id, JSON.stringify({ nota })],
  },
  {
    sql: "INSERT INTO libro (id, cuenta, de, cantidad, fecha) VALUES (?, 'articulo', ?, ?, '2026')",
    args: [`m-${id}`, id, stock],
  },
]
/**
 * Rows and sums together, so that one comparison before and after covers the articles and their
 * stock.
 */
const leer = async () => ({
  productos: await exigirBase().consultar('SELECT localId, json FROM articulo_cache ORDER BY localId'),
  existencias: await exigirBase().consultar("SELECT de, suma FROM libro_sumas WHERE cuenta = 'articulo'"),
})

beforeEach(abrirEquipo)
// Closes the base opened last, and empties the registry so that no service of one test is found by
// the next.
afterEach(async () => {
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
})

describe('a backup of one device', () => {
  it('opens on another with the password alone, and replaces what was there', async () => {
    await exigirBase().transaccion([...producto('a', 2), ...producto('b', 2.5)])
    // What has waited long for the cloud is packed.
    await exigirBase().ejecutar(
      "INSERT INTO outbox (entityType, localId, op, payloadJson, estado, createdAt, updatedAt) VALUES ('x', 'v', 'y', empacar(?), 'pendiente', '', '')",
      [nota],
    )
    // Has to be read here: after the next abrirEquipo this base is no longer the open one.
    const antes = await leer()
    const archivo = await cifrarRespaldoLocal(clave)

    await abrirEquipo()
    // 'b' is on both devices with different stock, 2.5 and 70, and 'z' on this one only. Mixing
    // the two shops would leave 'z' or a wrong sum, so equality with `antes` shows that the old
    // contents are gone.
    await exigirBase().transaccion([...producto('b', 70), ...producto('z', 9)])
    // How far this device had read from the cloud. It says nothing about the restored data, and
    // must be gone afterwards.
    await exigirBase().ejecutar("INSERT INTO sync_estado VALUES ('cursor', '99')")
    const respaldo = await abrirRespaldoLocal(archivo, clave)
    expect(respaldo.manifiesto.tablas).toMatchObject({ articulo_cache: 2, libro: 2, venta_local: 0 })
    expect(await aplicarRespaldoLocal(respaldo)).toEqual([])
    expect(await leer()).toEqual(antes)
    // Went in packed and is read here without unpacking, so the copy holds it as plain text.
    expect(await exigirBase().consultar('SELECT payloadJson FROM outbox')).toEqual([{ payloadJson: nota }])
    expect(await revisarLibro()).toEqual([])
    expect(await exigirBase().consultar("SELECT * FROM sync_estado WHERE clave = 'cursor'")).toEqual([])
    // The file that the restored shop was first written to must not be left beside the one in use.
    expect((await plataforma().bases.listar()).map(b => b.archivo)).toEqual(['orvan_offline_local.db'])
  })

  it('tells all along how far it is', async () => {
    await exigirBase().transaccion(Array.from({ length: 12 }, (_, i) => producto(`p${i}`, i)).flat())
    await archivosNegocio().guardar('media/productos/a.jpg', new Uint8Array(3_000_000))
    // Runs one of the three steps and checks what it reported: never backwards, at least once well
    // inside the way and not only at its ends, and 1 at last, to within half a hundredth.
    const avances = async <T>(hacer: (alAvanzar: (fraccion: number) => void) => Promise<T>) => {
      const dichos: number[] = []
      const hecho = await hacer(fraccion => dichos.push(fraccion))
      expect(dichos).toEqual(dichos.toSorted((a, b) => a - b))
      expect(dichos.filter(fraccion => fraccion > 0.05 && fraccion < 0.95).length).toBeGreaterThan(0)
      expect(dichos.at(-1)).toBeCloseTo(1)
      return hecho
    }
    const archivo = await avances(alAvanzar => cifrarRespaldoLocal(clave, alAvanzar))
    const respaldo = await avances(alAvanzar => abrirRespaldoLocal(archivo, clave, alAvanzar))
    await avances(alAvanzar => aplicarRespaldoLocal(respaldo, alAvanzar))
  })

  const venta = (id: string) => ({
    sql: `INSERT INTO venta_local (localId, folio, tipoDocumento, estadoSync, payloadJson, createdAt, updatedAt)
      VALUES (?, '', 'VENTA', 'PENDIENTE', '{}', '2026', '2026')`,
    args: [id],
  })

  // `suyo` is what the second device holds before the restore, `veces` how often it must leave the
  // network. The copy has the article 'a', the sale 'v' and the common article. A server with 'a'
  // stays and one with 'z' leaves, but one with nothing of its own besides an unknown sale stays.
  // A station in that last position leaves, unless it also knows the sale 'v'.
  it.each([
    ['the same shop stays in its network', 'servidorLocal', producto('a', 1), 0],
    ['another shop leaves the network: the two would be mixed', 'servidorLocal', producto('z', 1), 1],
    ['a shop whose new server has sold already stays', 'servidorLocal', [venta('otra')], 0],
    ['a station whose shop sells only what all have leaves it, too', 'estacionLan', [venta('otra')], 1],
    ['a station of the same shop stays', 'estacionLan', [venta('otra'), venta('v')], 0],
  ])('of %s', async (_, modo, suyo, veces) => {
    // Both began with the same catalogue.
    const refresco = producto(uuidComun('refresco'), 2)
    // The common article has the same id on both devices, as uuidComun gives it, so finding it on
    // both must not count as a sign of the same shop.
    await exigirBase().transaccion([...producto('a', 2), ...refresco, venta('v')])
    const archivo = await cifrarRespaldoLocal(clave)
    await abrirEquipo()
    const dejar = vi.fn()
    // Only the mode and `dejar` are there, hence the cast.
    registrar('ServicioRedLocal', { config: { modo }, dejar } as never)
    await exigirBase().transaccion([...suyo, ...refresco])
    await aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))
    expect(dejar).toHaveBeenCalledTimes(veces)
  })

  it('brings back settings, logo and photos, which lie outside the database', async () => {
    // Called once for each device, after abrirEquipo, so that the restore finds the services of
    // that device in the registry.
    const conEmpresa = () => ({
      preferencias: registrar('PreferenciasApp', new PreferenciasApp()),
      medios: registrar('MediaLocalStore', new MediaLocalStore()),
    })
    const antes = conEmpresa()
    const datos = {
      empresaWeb: 'ana.mx',
      empresaLogoUrl: 'local:logo',
      corteModo: 'semanal',
      pieLineasAzules: ['Precios con IVA'],
    } as const
    const foto = new Uint8Array([137, 80, 78, 71])
    await antes.preferencias.cambiar({ ...datos, impresoraIp: '10.0.0.7' })
    await antes.medios.guardarMedioLocal('logo', 'negocio', 'png', foto)
    // Saved as a bare file, without an entry in the index of MediaLocalStore. The backup goes
    // through the folder, not the index, so this one must arrive as well.
    await archivosNegocio().guardar('media/productos/clavo.jpg', foto)
    const archivo = await cifrarRespaldoLocal(clave)

    await abrirEquipo()
    const { preferencias, medios } = conEmpresa()
    expect(await aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))).toEqual([])
    // Another machine has printers of its own.
    expect(preferencias).toMatchObject({ ...datos, impresoraIp: '' })
    for (const ruta of [rutaMedia(medios.entrada('logo', 'negocio')!), 'media/productos/clavo.jpg'])
      expect([...(await archivosNegocio().leer(ruta))!]).toEqual([...foto])
    // Settings and index travel as a row of this table, and photos wait in a folder of their own
    // until the shop is in place. Neither may remain once they have been taken over.
    expect(await exigirBase().consultar('SELECT * FROM sync_hecho')).toEqual([])
    expect(await archivosNegocio().listar('restauracion')).toEqual([])
  })

  it.each([
    ['stays in its branch', 'sur', 'sur'],
    ['goes to that of the copy where its own is in no such shop', 'oeste', 'norte'],
    ['that has none yet gets that of the copy', '', 'norte'],
  ])('a till %s', async (_, aqui, queda) => {
    // The copy knows the branches 'norte' and 'sur' and was made by a till of 'norte'. So 'sur' is
    // kept, while 'oeste', unknown to the copy, and an empty one both become 'norte'.
    const sucursal =
      "INSERT INTO sync_hecho (tabla, id, json, updatedAt) VALUES ('sucursales', ?, '{}', '2026')"
    for (const id of ['norte', 'sur']) await exigirBase().ejecutar(sucursal, [id])
    await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ sucursalOperativa: 'norte' })
    const archivo = await cifrarRespaldoLocal(clave)
    await abrirEquipo()
    const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
    await preferencias.cambiar({ sucursalOperativa: aqui })
    await aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))
    expect(preferencias.sucursalOperativa).toBe(queda)
  })

  it('brings back settings and all other photos where one finds no place', async () => {
    await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ empresaWeb: 'ana.mx' })
    const medios = registrar('MediaLocalStore', new MediaLocalStore())
    await medios.guardarMedioLocal('logo', 'negocio', 'png', new Uint8Array([1]))
    await archivosNegocio().guardar('media/productos/clavo.jpg', new Uint8Array([2]))
    const archivo = await cifrarRespaldoLocal(clave)

    const { archivos } = await abrirEquipo()
    const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
    const deAqui = registrar('MediaLocalStore', new MediaLocalStore())
    // Only the first move fails. colocarMedios goes on with the others and throws that failure at
    // the end, which puts 'datos de la empresa' in the list while the rest has been done.
    vi.spyOn(archivos, 'mover').mockRejectedValueOnce(new Error('EBUSY'))
    const fallidas = await aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))
    expect(fallidas).toEqual(['datos de la empresa'])
    expect(preferencias.empresaWeb).toBe('ana.mx')
    // The index is adopted even after a failed move, so the entry is there whether or not its file
    // came through.
    expect(deAqui.entrada('logo', 'negocio')).toBeDefined()
    const llegaron = ['media/logo/negocio.png', 'media/productos/clavo.jpg'].map(ruta =>
      archivosNegocio().existe(ruta),
    )
    // Which of the two was moved first depends on the order of the listing. Sorted, the result
    // only says that one arrived and one did not.
    expect((await Promise.all(llegaron)).sort()).toEqual([false, true])
  })

  it.each(['fails', 'is interrupted'])('leaves nothing of the business behind where that %s', async como => {
    await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ empresaWeb: 'ana.mx' })
    const archivo = await cifrarRespaldoLocal(clave)
    await abrirEquipo()
    const preferencias = registrar('PreferenciasApp', new PreferenciasApp())
    const cambiar = vi.spyOn(preferencias, 'cambiar')
    if (como === 'fails') {
      // The settings fail at once, and the row that carried them is deleted all the same: a later
      // start must not lay them over what the user has written since.
      cambiar.mockRejectedValueOnce(new Error('disco lleno'))
      const fallidas = await aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))
      expect(fallidas).toEqual(['datos de la empresa'])
    } else {
      // A promise that never settles acts as a program closed in the middle: the restore stays
      // there, and its row is not deleted. It must not be awaited.
      cambiar.mockReturnValueOnce(new Promise(() => {}))
      void aplicarRespaldoLocal(await abrirRespaldoLocal(archivo, clave))
      await vi.waitFor(() => expect(cambiar).toHaveBeenCalled())
      // As the next start would do it. The mock held for one call only, so this time the settings
      // go through and the row is removed.
      await reponerEmpresa()
      expect(preferencias.empresaWeb).toBe('ana.mx')
    }
    expect(await exigirBase().consultar('SELECT * FROM sync_hecho')).toEqual([])
  })

  it('of an account never comes into that of another business', async () => {
    const local = buscar('BaseLocal')
    await local.abrir('A')
    await exigirBase().transaccion(producto('a', 2))
    const respaldo = await abrirRespaldoLocal(await cifrarRespaldoLocal(clave), clave)
    await local.abrir('B')
    await expect(aplicarRespaldoLocal(respaldo)).rejects.toThrow('otro negocio')
    expect((await leer()).productos).toEqual([])
    // The same backup is welcome in work without an account and in the business it came from; only
    // 'B' turns it down.
    for (const suya of ['local', 'A']) {
      await local.abrir(suya)
      expect(await aplicarRespaldoLocal(respaldo)).toEqual([])
    }
  })

  // Each `danar` gets a good file and returns a bad one. The changed byte has its lowest bit
  // flipped, 40 bytes before the end. With byte 20 set to 32, the header may become unreadable or
  // merely differ from what was sealed, so either message will do.
  it.each([
    ['another password', (a: Uint8Array) => a, 'otra contraseña', 'La contraseña no es la de este respaldo.'],
    ['a changed byte', (a: Uint8Array) => a.with(a.length - 40, a.at(-40)! ^ 1), clave, 'se modificó'],
    ['a changed header', (a: Uint8Array) => a.with(20, 32), clave, /no es un respaldo|se modificó/],
    ['its end missing', (a: Uint8Array) => a.slice(0, -5), clave, 'se modificó'],
    ['other contents', () => new TextEncoder().encode('PK nada que ver'), clave, 'no es un respaldo'],
    ['nothing in it', () => new Uint8Array(3), clave, 'no es un respaldo'],
  ])('with %s changes nothing', async (_, danar, contrasena, motivo) => {
    await exigirBase().transaccion(producto('a', 2))
    const archivo = danar(await cifrarRespaldoLocal(clave)) as Uint8Array<ArrayBuffer>
    await expect(abrirRespaldoLocal(archivo, contrasena)).rejects.toThrow(motivo)
    // Every case fails on opening, before anything is applied, so the article is still there.
    expect((await leer()).productos).toHaveLength(1)
  })

  it('takes its place also when the program, just opened, gets to its own work at that moment', async () => {
    await exigirBase().transaccion(producto('a', 2))
    const respaldo = await abrirRespaldoLocal(await cifrarRespaldoLocal(clave), clave)
    // Comes after the backup, so one article at the end, not two, proves that the replacement took
    // place.
    await exigirBase().transaccion(producto('b', 3))
    const copias = new CopiasDiarias()
    const { bases } = plataforma()
    // Taken before the spy is set. Inside the mock, bases.reemplazar would be the mock itself and
    // call itself without end.
    const reemplazar = bases.reemplazar.bind(bases)
    vi.spyOn(bases, 'reemplazar').mockImplementation(async (...archivos) => {
      // iniciar copies at once without waiting, so its copy of the open base is under way just
      // when the file is to be replaced.
      copias.iniciar()
      await reemplazar(...archivos)
    })
    expect(await aplicarRespaldoLocal(respaldo)).toEqual([])
    expect((await leer()).productos).toHaveLength(1)
  })

  it('that fails half-way leaves the shop as it was', async () => {
    await exigirBase().transaccion(producto('a', 2))
    const respaldo = await abrirRespaldoLocal(await cifrarRespaldoLocal(clave), clave)
    await exigirBase().transaccion(producto('b', 3))
    // Cut after opening, so the password and the seal have already been accepted and the failure
    // comes while the contents are being written.
    const cortado = { ...respaldo, contenido: respaldo.contenido.slice(0, 200) }
    await expect(aplicarRespaldoLocal(cortado)).rejects.toThrow()
    expect((await leer()).productos).toHaveLength(2)
    // The shop must not only be whole but open: a base left closed by the failed restore would
    // throw here.
    await exigirBase().transaccion(producto('c', 3))
  })
})

// 'siete77' has seven characters, one less than the least allowed.
test('a short password is refused', () =>
  expect(cifrarRespaldoLocal('siete77')).rejects.toThrow('al menos 8 caracteres'))

test('an envelope reads as long as its header says how, and never for minutes', async () => {
  const claro = new TextEncoder().encode('datos')
  const sobre = await cerrarSobre(claro, clave)
  expect(await abrirSobre(sobre, clave)).toEqual(claro)
  // The same text under the same password gives other bytes each time.
  expect(Buffer.compare(await cerrarSobre(claro, clave), sobre)).not.toBe(0)
  await expect(abrirSobre(sobre, clave, { ...SOBRE_LOCAL, magia: 'PCRF' })).rejects.toMatchObject({
    falla: 'formato',
  })
  // latin1 turns each byte into one character and back, so the rest of the envelope survives the
  // change. The new number also has six digits, and nothing after it moves. It ends in an error
  // and not in a long calculation.
  const texto = Buffer.from(sobre).toString('latin1').replace('210000', '999999999'.slice(0, 6))
  await expect(abrirSobre(Uint8Array.from(Buffer.from(texto, 'latin1')), clave)).rejects.toMatchObject({
    falla: 'contrasena',
  })
})

// The third pair agrees as far as the shorter one goes; the difference in length alone must make
// it false.
test.each([
  [[1, 2, 3], [1, 2, 3], true],
  [[1, 2, 3], [1, 2, 4], false],
  [[1, 2], [1, 2, 3], false],
])('bytes %j and %j are equal: %s', (a, b, iguales) =>
  expect(compararBytesFijo(Uint8Array.from(a), Uint8Array.from(b))).toBe(iguales),
)

test('a manifest of any kind can be read', () => {
  // Counts are cut to whole numbers, 12.7 to 12, and what is no number becomes 0. Missing texts
  // become empty, and tables that are no object count as none, so a strange manifest never throws.
  expect(leerManifiesto({ tablas: { a: 12.7, b: null, c: 'x' }, creado_en: 'nunca' })).toMatchObject({
    app: '',
    tablas: { a: 12, b: 0, c: 0 },
    huella: '',
  })
  expect(leerManifiesto({ tablas: 3 }).tablas).toEqual({})
})

// Pieces of one byte split every key, escape and row; 1000 is more than the whole text, which then
// comes in one piece. The results must not differ.
test.each([1, 2, 7, 1000])('a text is cut into its rows from pieces of %i bytes', largo => {
  // The first row has an escaped quote followed by braces within a text, which must not change the
  // level. The key of the empty table is itself escaped, and that table gives no part.
  const datos = '{"a":[{"x":"1\\"}{","y":2.0},{"x":null}],"b\\n":[],"c":[{}]}'
  const bytes = new TextEncoder().encode(`{"manifiesto": {"app":"t","tablas":{"a":2}}, "datos":${datos}}`)
  const sumados: string[] = []
  const cortador = new CortadorRespaldo(parte => sumados.push(Buffer.from(parte).toString()))
  const partes: unknown[] = []
  // The spread runs each generator to its end. That matters: only after its last byte does cortar
  // keep the unfinished rest for the next piece.
  for (let i = 0; i < bytes.length; i += largo) partes.push(...cortador.cortar(bytes.slice(i, i + largo)))
  expect(partes).toEqual([
    { manifiesto: { app: 't', tablas: { a: 2 } } },
    { tabla: 'a', fila: { x: '1"}{', y: 2 } },
    { tabla: 'a', fila: { x: null } },
    { tabla: 'c', fila: {} },
  ])
  // The pieces handed to alSumar join to the very text of "datos", with 2.0 still written so,
  // although the row above holds the number 2. Writing the rows out again would not give the same
  // bytes.
  expect([sumados.join(''), cortador.completo]).toEqual([datos, true])
})
