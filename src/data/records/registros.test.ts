/*
 * Runs the three stores of records against a test database that is opened anew before each test.
 * `COLUMNAS` and `opciones` describe one supplier, and `tipos` puts a list of him on each store,
 * so that the same steps can be asked of all three. Two lists made by the same function have only
 * the database in common: what the second one shows was either read from there or reported to it.
 * What is meant for the cloud is looked up in the `outbox` with `subida`.
 */
import { autorun, runInAction } from 'mobx'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { columna, describir, enEntrada, type RegistroDe } from './columna'
import type { OpcionesRegistros } from './Registros'
import { RegistrosConfiguracion } from './RegistrosConfiguracion'
import { RegistrosEquipo } from './RegistrosEquipo'
import { RegistrosNube } from './RegistrosNube'

/**
 * `telefono` is called `tel` in the row, so that a mix-up between the names of the record and
 * those of the row shows.
 */
const COLUMNAS = {
  idProveedor: columna.numeroPropio(),
  nombre: columna.texto(),
  telefono: columna.texto('tel'),
}
type Proveedor = RegistroDe<typeof COLUMNAS>

const opciones: OpcionesRegistros<Proveedor> = {
  tipo: 'proveedor',
  titulo: 'Proveedor',
  nombre: p => p.nombre,
  ...describir(COLUMNAS),
  claves: { telefono: p => [p.telefono] },
}

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
})

/**
 * `numeroPropio` has no `escribir`, so this 0 gets into no row. The tests go on with the record
 * that `guardar` returns.
 */
const nuevo = (nombre: string): Proveedor => ({
  idUuid: nuevoUuid(),
  idProveedor: 0,
  nombre,
  telefono: '555',
})

/**
 * The rows of all savings in one list, those already marked as done included.
 */
const subida = async () =>
  (await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')).flatMap(
    ({ payloadJson }) => JSON.parse(payloadJson).filas,
  )

/**
 * Functions, because a list has to be made after `beforeEach` has opened its database, and some
 * tests need two over the same data.
 */
const tipos = {
  'of the cloud': () => new RegistrosNube({ ...opciones, tabla: 'proveedores' }),
  'in the configuration': () => new RegistrosConfiguracion({ ...opciones, entrada: 'prueba.proveedor' }),
  'of this device': () => new RegistrosEquipo(opciones),
}

// `dia` takes what matches at the start: "2026-06-15T08:00:00" gives its first ten characters,
// while "07/03/2024" doesn't begin with four digits and gives an empty text. `siUsual` and
// `oculto` both turn on `diceNo`: a missing value is no "no", so the first reads true and the
// second false.
test.each([
  [columna.dia(), '2026-06-15T08:00:00', '2026-06-15'],
  [columna.dia(), ' 2026-06-15 ', '2026-06-15'],
  [columna.dia(), undefined, ''],
  [columna.dia(), '07/03/2024', ''],
  [columna.siUsual(), 'Sí', true],
  [columna.siUsual(), undefined, true],
  [columna.siUsual(), ' N ', false],
  [columna.siUsual(), 0, false],
  [columna.siUsual(), false, false],
  [columna.oculto(), 0, true],
  [columna.oculto(), undefined, false],
])('a column reads what others have written: %#', (de, escrito, leido) =>
  expect(de.leer(escrito, 0)).toBe(leido),
)

test('a list first made inside an action knows what is saved, as any other', async () => {
  const { idUuid } = await tipos['of the cloud']().guardar(nuevo('Ana'))
  // This second list has read nothing yet, so `tiene` has to wait for its first reading.
  expect(await runInAction(() => tipos['of the cloud']().tiene(idUuid))).toBe(true)
})

test.each(Object.entries(tipos))('records %s: saved, changed, found and deleted', async (_, abrir) => {
  const lista = abrir()
  const ana = await lista.guardar(nuevo('Ana'))
  expect([
    lista.porUuid(ana.idUuid),
    lista.porNumero(ana.idProveedor),
    lista.por('telefono', '555')[0],
  ]).toEqual([ana, ana, ana])
  // Two people change different things of the record that both saw.
  await lista.guardar({ ...ana, nombre: 'Ana Ruiz' }, ana)
  // `ana` is passed as seen once more, though the name has changed since. Only the phone differs
  // from it, so "Ana Ruiz" isn't set back to "Ana".
  await lista.guardar({ ...ana, telefono: '777' }, ana)
  const esperada = { ...ana, nombre: 'Ana Ruiz', telefono: '777' }
  expect(lista.todos).toEqual([esperada])
  await lista.guardarVarios([nuevo('Beto'), nuevo('Caro')])

  // Made after the savings, it knows only what has reached the disk.
  const otra = abrir()
  await otra.carga
  expect(otra.todos.map(p => p.nombre).sort()).toEqual(['Ana Ruiz', 'Beto', 'Caro'])
  await lista.borrar([esperada])
  // `otra` deleted nothing itself: it hears of it from the table. Three records less one leaves
  // two in each.
  expect([lista, otra].map(l => l.todos.length)).toEqual([2, 2])
  await expect(lista.guardar(esperada, esperada)).rejects.toThrow('Ana Ruiz ya no existe')
})

test.each(Object.entries(tipos))(
  'records %s: two changes on their way to the disk at once both stay',
  async (_, abrir) => {
    const lista = abrir()
    const ana = await lista.guardar(nuevo('Ana'))
    // Both start from the same `ana` before either is saved. Each may write only its own field, or
    // the later one would bring back the old value of the other.
    await Promise.all([
      lista.guardar({ ...ana, nombre: 'Ana Ruiz' }, ana),
      lista.guardar({ ...ana, telefono: '777' }, ana),
    ])
    expect(lista.todos).toEqual([{ ...ana, nombre: 'Ana Ruiz', telefono: '777' }])
  },
)

test('what is saved with a record is saved with it or not at all', async () => {
  const [lista, notas] = [tipos['of the cloud'](), tipos['of this device']()]
  const ana = await lista.guardar(nuevo('Ana'))
  // `notas.cambio` only prepares a part. `lista.guardar` has to write it even where the record's
  // own `cambio` gives undefined.
  const nota = nuevo('Nota')
  // Nothing changed in the record itself.
  await lista.guardar(ana, ana, notas.cambio(nota))
  expect((await notas.tiene(nota.idUuid)) && notas.todos).toHaveLength(1)
  await lista.borrar([ana])
  await expect(lista.guardar({ ...ana, nombre: 'Eva' }, ana, notas.cambio(nuevo('Otra')))).rejects.toThrow(
    'ya no existe',
  )
  // Still only the first note: the error came before anything was written, so "Otra" went nowhere.
  expect(notas.todos).toHaveLength(1)
})

test('only what changed goes to the cloud, and of this device’s own records nothing', async () => {
  await tipos['of this device']().guardar(nuevo('Ana'))
  expect(await subida()).toEqual([])
  const lista = tipos['of the cloud']()
  const ana = await lista.guardar(nuevo('Ana'))
  // Once done, the first saving is closed and the next change gets a row of its own. While it
  // waits, a later change can go into it, as with "Entrega" further down.
  await prueba.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await lista.guardar({ ...ana, telefono: '' }, ana)
  // Nothing differs, so no third row may appear below.
  await lista.guardar(ana, ana)
  const fila = { tabla: 'proveedores', id: ana.idUuid }
  expect(await subida()).toEqual([
    { ...fila, campos: { nombre: 'Ana', tel: '555' }, nueva: true },
    { ...fila, campos: { tel: '' }, antes: { tel: '555' } },
  ])
})

test('what a record holds is read from odd values too, and written under the name that the row has for it', () => {
  const { leer, escribir } = describir({
    cantidad: columna.numero('piezas'),
    costo: columna.numeroOpcional(),
    fecha: columna.fecha('hecho_en'),
    proveedor: columna.referencia('id_proveedor'),
    oculto: columna.oculto(),
    deuda: columna.saldo('proveedor'),
  })
  // `costo` and `fecha` are left out because they are read as undefined, which `toEqual` takes for
  // missing.
  const vacio = { cantidad: 0, proveedor: '', oculto: false, deuda: 0 }
  expect(leer({ id: 'a', piezas: 'muchas', costo: {}, hecho_en: 'ayer', activo: null }, 1)).toEqual({
    ...vacio,
    idUuid: 'a',
  })
  const fila = {
    piezas: 2,
    costo: 1.5,
    hecho_en: '2026-03-05T10:00:00.000Z',
    id_proveedor: 'p',
    activo: false,
  }
  // `deuda` is read but has no `escribir`, so the row comes back without it.
  expect(escribir(leer(fila, 1))).toEqual(fila)
  // An empty reference is written as null, not as an empty text, and `oculto` is turned round:
  // false becomes `activo: true`.
  expect(escribir(leer({}, 1))).toMatchObject({ id_proveedor: null, activo: true })
  expect(leer({ activo: 'N' }, 1)).toMatchObject({ oculto: true })
})

test('a row that has become something else leaves the list', async () => {
  const abiertos = new RegistrosNube({
    ...opciones,
    tabla: 'proveedores',
    es: ({ nombre }) => nombre !== 'X',
  })
  const todos = tipos['of the cloud']()
  const ana = await todos.guardar(nuevo('Ana'))
  await abiertos.carga
  expect(abiertos.todos).toHaveLength(1)
  // Saved through the other list. `abiertos` gets the row reported, `es` refuses it, and it is
  // then removed like a deleted one.
  await todos.guardar({ ...ana, nombre: 'X' }, ana)
  expect(abiertos.todos).toEqual([])
})

test('a list is read when a view first asks, and again for another business', async () => {
  const fila = { tabla: 'proveedores', id: nuevoUuid(), json: '{"nombre":"Ana"}', updatedAt: '' }
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', fila))
  // `leerFilas` reads through `recorrer`, so a call of it shows that the list is being read.
  const consultas = vi.spyOn(prueba.base, 'recorrer')
  const lista = tipos['of the cloud']()
  // Gives a reading begun by the constructor the time to show itself.
  await new Promise(seguir => setTimeout(seguir, 5))
  expect(consultas).not.toHaveBeenCalled()
  const vistos: unknown[] = []
  const soltar = autorun(() => void vistos.push(lista.cargada && lista.todos.map(p => p.nombre)))
  await vi.waitFor(() => expect(vistos).toEqual([false, ['Ana']]))
  await prueba.local.abrir('otra')
  await vi.waitFor(() => expect(vistos).toEqual([false, ['Ana'], false, []]))
  soltar()
})

test('entries of one kind are read, and no others of the configuration', async () => {
  const abrir = (entrada: string) => new RegistrosConfiguracion({ ...opciones, entrada })
  const ana = await abrir('a.b').guardar(nuevo('Ana'))
  // "a.bc" begins with "a.b" as well. The keys wanted lie between "a.b." and "a.b/", and "a.bc."
  // sorts after both, because "c" comes after "/".
  await abrir('a.bc').guardar(nuevo('Beto'))
  const [fila] = await subida()
  expect(fila).toMatchObject({
    tabla: 'configuracion',
    id: ana.idUuid,
    campos: { clave: `a.b.${ana.idUuid}` },
  })
  const releida = abrir('a.b')
  await releida.carga
  expect(releida.todos.map(({ nombre }) => nombre)).toEqual(['Ana'])
  // As a writer that knows one column puts it.
  const id = nuevoUuid()
  // `valor` is a JSON text inside the JSON: `leerEntrada` has to unpack it before `nombre` is
  // found.
  const json = JSON.stringify({ id, clave: `a.b.${id}`, valor: JSON.stringify({ nombre: 'Caro' }) })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'configuracion', id, json, updatedAt: '' }))
  expect(releida.porUuid(id)?.nombre).toBe('Caro')
})

test('lines kept in the row itself come back as they were', () => {
  const { leer, escribir } = describir({
    estado: columna.opcion(['abierta', 'cerrada']),
    lineas: columna.lista({ articulo: columna.referencia('id_producto'), cantidad: columna.numero() }),
  })
  const lineas = [{ articulo: 'a', cantidad: 2.5 }]
  const fila = escribir({ idUuid: '', estado: 'cerrada', lineas })
  expect(fila).toEqual({ estado: 'cerrada', lineas: [{ id_producto: 'a', cantidad: 2.5 }] })
  // Here the lines come as a text and the state in capitals: both must be read as if they had been
  // written by `escribir`.
  expect(leer({ estado: 'CERRADA', lineas: JSON.stringify(fila.lineas) }, 0)).toMatchObject({
    estado: 'cerrada',
    lineas,
  })
})

describe('a record in two rows', () => {
  // `titulo` stands in the row of `crm_agenda`, the other two in an entry of the configuration,
  // `persona` under the name `de_quien`.
  const COLUMNAS_CITA = {
    titulo: columna.texto(),
    ...enEntrada({ persona: columna.texto('de_quien'), minutos: columna.numero() }),
  }
  const abrir = () =>
    new RegistrosNube<RegistroDe<typeof COLUMNAS_CITA>>({
      tabla: 'crm_agenda',
      aparte: 'crm.cita',
      tipo: 'cita',
      titulo: 'Cita',
      nombre: ({ titulo }) => titulo,
      ...describir(COLUMNAS_CITA),
    })

  test('is one record to whoever reads, saves and deletes it', async () => {
    const [aqui, alla] = [abrir(), abrir()]
    await alla.carga
    const sola = await aqui.guardar(aqui.nuevo({ titulo: 'Sola' }))
    const cita = await aqui.guardar(aqui.nuevo({ titulo: 'Visita', persona: 'Ana' }))
    // Two stations change one half each.
    await alla.guardar({ ...cita, minutos: 30 }, cita)
    // `cita` still lacks the 30 minutes that `alla` has saved. As it is also what was seen, they
    // are no difference and stay.
    await aqui.guardar({ ...cita, titulo: 'Entrega' }, cita)
    const esperada = { ...cita, titulo: 'Entrega', minutos: 30 }
    const releida = abrir()
    await releida.carga
    // The one that wrote the title, the one that wrote the minutes, and one that read both from
    // the disk.
    for (const lista of [aqui, alla, releida]) expect(lista.todos).toEqual([sola, esperada])

    const filas: { tabla: string; campos: object }[] = await subida()
    // "Visita" is in neither row: the new title went into the row that was still waiting.
    expect(filas.filter(({ tabla }) => tabla === 'crm_agenda').map(({ campos }) => campos)).toEqual([
      { titulo: 'Sola' },
      { titulo: 'Entrega' },
    ])
    // `find` takes the first entry, and it has to be that of `cita` although "Sola" was saved
    // before: a record with nothing in the other half gets no entry.
    expect(filas.find(({ tabla }) => tabla === 'configuracion')?.campos).toMatchObject({
      de_quien: 'Ana',
      minutos: 30,
      registro: cita.idUuid,
    })
    await aqui.borrar([esperada, sola])
    // Without a table in the condition, so that an entry left behind in the configuration would
    // show too.
    const vivas = await prueba.base.consultar('SELECT id FROM sync_hecho WHERE borradoEn IS NULL')
    expect([vivas, alla.todos]).toEqual([[], []])
  })

  test('is whole in whatever order its rows arrive', async () => {
    const cita = await abrir().guardar(abrir().nuevo({ titulo: 'Visita', persona: 'Ana' }))
    const filas = await prueba.base.consultar('SELECT * FROM sync_hecho')
    // With the entry first there is no record yet that it could complete: its values have to be
    // kept until the row arrives.
    for (const orden of [filas, [...filas].reverse()]) {
      await guardarEnEquipo(tx => {
        for (const { tabla, id } of filas) tx.borrar('sync_hecho', { tabla: String(tabla), id: String(id) })
      })
      const lista = abrir()
      await lista.carga
      expect(lista.todos).toEqual([])
      // One saving for each row, so that the list is told of one half before the other.
      for (const fila of orden) await guardarEnEquipo(tx => tx.guardar('sync_hecho', { ...fila }))
      expect(lista.todos).toEqual([cita])
    }
  })
})
