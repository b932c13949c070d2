/*
 * Runs the saving of business operations against a test database that is opened anew before each
 * test, and reads the result back with plain SQL. `venta` builds an operation that touches a local
 * document, the stock, a customer's balance and the upload queue at once, so one call shows
 * whether these stay together. The helpers read the shared `base` when they are called: a test
 * that opens another business has to reassign it before it counts anything. Later tests follow how
 * unsent entries of one record are joined, and which notice the user reads.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { leerKardex } from '#data/ledger/leerLibro'
import { EstadoSesion } from '#data/session/EstadoSesion'
import type { BaseAbierta, Punto, Sentencia } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { alCambiarTabla } from './Cambios'
import type { CargaOperacion } from './EntradaOutbox'
import { MonitorConexion } from './MonitorConexion'
import {
  alRegistrarOperacion,
  avisoGuardado,
  documentoLocal,
  guardarEnEquipo,
  registrarOperacion,
} from './operaciones'
import { abrirBaseDePrueba, filaStock } from './pruebas'

let base: BaseAbierta
let plataforma: Awaited<ReturnType<typeof abrirBaseDePrueba>>['plataforma']

beforeEach(async () => {
  ;({ base, plataforma } = await abrirBaseDePrueba())
})

/**
 * Sorted by id, so that tests may compare the entries by position, in the order in which they were
 * queued.
 */
const entradas = async () =>
  (
    await base.consultar<{ id: number; op: string; estado: string; payloadJson: string }>(
      'SELECT * FROM outbox ORDER BY id',
    )
  ).map(({ payloadJson, ...fila }) => ({ ...fila, carga: JSON.parse(payloadJson) as CargaOperacion }))

/**
 * The table name is put into the SQL itself, because a name can't be bound as an argument.
 */
const cuantas = async (tabla: string) => (await base.consultar(`SELECT * FROM ${tabla}`)).length

/**
 * Each call without an argument makes a new identity, hence a second operation; passing the same
 * object twice repeats one operation.
 */
const venta = (uuid = nuevoUuid()) => ({
  tipo: 'venta.abono',
  descripcion: 'Abono A-120 · María',
  uuid,
  enEquipo: (tx: Parameters<NonNullable<Parameters<typeof registrarOperacion>[0]['enEquipo']>>[0]) =>
    tx.guardar('abono_local', documentoLocal('venta.abono', uuid, 'Abono', { idVenta: 5 })),
  filas: [{ tabla: 'abonos', id: uuid, campos: { id_cliente: 'ana', monto: 50 } }, filaStock('café', -2)],
})

describe('registrarOperacion', () => {
  test('saves rows, stock, balance and the entry, which a person can read', async () => {
    const sesion = registrar('EstadoSesion', new EstadoSesion())
    sesion.activarUsuarioLocal({ idUsuario: 3, usuario: 'ana', nombreCompleto: 'Ana Ruiz', rol: 'CAJERO' })
    const uuid = await registrarOperacion(venta())
    expect(await base.consultar('SELECT uuid, estado FROM abono_local')).toEqual([
      { uuid, estado: 'pendiente' },
    ])
    // The operation names no sums itself; they are derived from `filas`. A payment of 50 lowers
    // what the customer owes, hence -50, and the stock row takes 2 from the article.
    expect(await base.consultar('SELECT cuenta, de, suma FROM libro_sumas')).toEqual([
      { cuenta: 'articulo', de: 'café', suma: -2 },
      { cuenta: 'cliente', de: 'ana', suma: -50 },
    ])
    const [entrada] = await entradas()
    expect(entrada).toMatchObject({ op: 'venta.abono', estado: 'pendiente', opUuid: uuid, idUsuario: 3 })
    // The full name goes before the user name "ana", since the entry is meant to be read by
    // people.
    expect(entrada!.carga).toMatchObject({ descripcion: 'Abono A-120 · María', usuario: 'Ana Ruiz' })
    expect(buscar('ColaOutbox').pendientes).toBe(1)
  })

  test('who wants to know is told what was done, until he has heard enough', async () => {
    const oyente = vi.fn()
    const soltar = alRegistrarOperacion(oyente)
    await registrarOperacion(venta())
    soltar()
    await registrarOperacion(venta())
    expect(oyente.mock.calls).toEqual([['venta.abono']])
  })

  test('a failure at any step leaves nothing behind, and nobody hears of a change', async () => {
    const oyente = vi.fn()
    const soltar = alCambiarTabla('abono_local', oyente)
    const tablas = ['abono_local', 'libro', 'libro_sumas', 'id_map', 'outbox']
    // Bound before the spy takes its place; otherwise the mock would call itself.
    const normal = base.transaccion.bind(base)
    // A number that isn't stored yet makes the transaction carry a row for `id_map` too. It counts
    // as kept only after a commit, so it comes along again in each failed attempt and is written
    // by the good one at the end.
    asignarNumero('abono', nuevoUuid())
    // One is enough to enter the loop; the first attempt replaces it by the real count.
    let pasos = 1
    for (let falla = 0; falla < pasos; falla++) {
      vi.spyOn(base, 'transaccion').mockImplementation((todos: readonly (Sentencia | Punto)[]) => {
        // With n statements there are n + 1 places for the failure: before each of them, and after
        // the last.
        pasos = todos.length + 1
        return normal([
          ...todos.slice(0, falla),
          { sql: 'INSERT INTO no_hay VALUES (1)' },
          ...todos.slice(falla),
        ])
      })
      const alGuardar = vi.fn()
      await expect(registrarOperacion({ ...venta(), alGuardar })).rejects.toThrow('no_hay')
      expect(await Promise.all(tablas.map(cuantas)), `failing at step ${falla}`).toEqual([0, 0, 0, 0, 0])
      expect(alGuardar).not.toHaveBeenCalled()
    }
    // Eight statements give nine places. This guards against a loop that ended early, and has to
    // be adapted when an operation writes more or fewer statements.
    expect(pasos).toBe(9)
    expect(oyente).not.toHaveBeenCalled()
    vi.restoreAllMocks()
    await registrarOperacion(venta())
    // One document, two ledger rows with their two sums (article and customer), one number and one
    // queue entry.
    expect(await Promise.all(tablas.map(cuantas))).toEqual([1, 2, 2, 1, 1])
    expect(oyente).toHaveBeenCalledOnce()
    soltar()
  })

  test('a row that is written and then deleted is told as deleted alone: a list would put it back', async () => {
    const oyente = vi.fn()
    const soltar = alCambiarTabla('abono_local', oyente)
    const fila = (uuid: string) => documentoLocal('venta.abono', uuid, 'Abono', { uuid })
    await guardarEnEquipo(tx => {
      for (const uuid of ['queda', 'se va']) tx.guardar('abono_local', fila(uuid))
      tx.borrar('abono_local', { uuid: 'se va' })
    })
    const [{ guardadas, borradas }] = oyente.mock.calls[0]!
    const cuales = (filas: { uuid: string }[]) => filas.map(({ uuid }) => uuid)
    expect([cuales(guardadas), cuales(borradas)]).toEqual([['queda'], ['se va']])
    soltar()
  })

  // The same object carries the same UUID, so `enEquipo` writes the same document again, while the
  // ledger and the queue take the operation once.
  test('saved twice under one identity, it counts once', async () => {
    const operacion = venta()
    await registrarOperacion(operacion)
    await registrarOperacion(operacion)
    expect((await leerKardex('café')).map(m => m.cantidad)).toEqual([-2])
    expect(await entradas()).toHaveLength(1)
  })

  test('begun in one business it is saved there, whatever opens meanwhile', async () => {
    const local = buscar('BaseLocal')
    // Both calls take hold of the open base before their first await, so they belong to this
    // business although the other one is opened before they have finished.
    const guardadas = [venta(), venta()].map(registrarOperacion)
    const cambio = local.abrir('otra')
    await Promise.all([...guardadas, cambio])
    // `cuantas` must look into the business that is open now, where nothing may have arrived.
    base = local.base!
    expect(await cuantas('abono_local')).toBe(0)
    await local.abrir()
    base = local.base!
    expect([await cuantas('abono_local'), await cuantas('outbox')]).toEqual([2, 2])
  })

  // `alGuardar` runs after the commit. Were its error passed on, the caller would take a saved
  // operation for a failed one and might repeat it.
  test('what fails after the commit is no failure of the operation', async () => {
    const alGuardar = () => {
      throw new Error('view')
    }
    await expect(registrarOperacion({ ...venta(), alGuardar })).resolves.toBeTypeOf('string')
  })
})

describe('unsent entries of one record', () => {
  // No `uuid` is given, so each call is an operation of its own; what they share is the record
  // "a".
  const editar = (campos: Record<string, unknown>, tipo = 'articulo.actualizar') =>
    registrarOperacion({ tipo, descripcion: 'Tornillo', filas: [{ tabla: 'productos', id: 'a', campos }] })
  const campos = async () => (await entradas()).map(e => [e.op, e.carga.filas[0]!.campos])

  test('become one that has the newest value of each field', async () => {
    await editar({ precio: 10, nota: 'x' })
    // `sku: null` is a value to be sent, not a missing column, so it must survive the joining.
    await editar({ precio: 12, sku: null })
    expect(await campos()).toEqual([['articulo.actualizar', { precio: 12, nota: 'x', sku: null }]])
  })

  test('an older one that may be sent later gets the newer value', async () => {
    await editar({ precio: 10, nombre: 'Tornillo' }, 'articulo.crear')
    await editar({ precio: 12, nota: 'x' })
    // An entry that is being sent can't take in a further change, so the third edit needs an entry
    // of its own. The older two still get its price, 15, but no column that they didn't have.
    await base.ejecutar("UPDATE outbox SET estado = 'procesando' WHERE op = 'articulo.actualizar'")
    await editar({ precio: 15 })
    expect(await campos()).toEqual([
      ['articulo.crear', { precio: 15, nombre: 'Tornillo' }],
      ['articulo.actualizar', { precio: 15, nota: 'x' }],
      ['articulo.actualizar', { precio: 15 }],
    ])
  })

  test('an entry that goes off while it is being changed is not touched; a new one follows', async () => {
    await editar({ precio: 10 })
    const normal = base.transaccion.bind(base)
    vi.spyOn(base, 'transaccion')
      .mockImplementationOnce(normal)
      .mockImplementationOnce(async todos => {
        // The first attempt passes through unaltered and finds that an entry waits already. Before
        // the second one commits, that entry is marked as done, as if its upload had just ended.
        // The plan to join it is then out of date, and the operation has to plan once more.
        await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
        return normal(todos)
      })
    await editar({ precio: 12 })
    expect((await entradas()).map(e => [e.estado, e.carga.filas[0]!.campos])).toEqual([
      ['hecho', { precio: 10 }],
      ['pendiente', { precio: 12 }],
    ])
  })

  test('keep no secrets', async () => {
    await editar({
      nombre: 'Ana',
      pin: '1234',
      datos: { token_acceso: 'x', webhookSecret: 'x', PinCaja: '1', clave: 'negocio' },
    })
    expect(await campos()).toEqual([['articulo.actualizar', { nombre: 'Ana', datos: { clave: 'negocio' } }]])
  })
})

test('the queue of another business is counted when it opens', async () => {
  await registrarOperacion(venta())
  const cola = buscar('ColaOutbox')
  await buscar('BaseLocal').abrir('otra')
  // The count is read anew some time after the base opens, so the test waits for it instead of
  // looking at once.
  await vi.waitFor(() => expect(cola.pendientes).toBe(0))
  await buscar('BaseLocal').abrir()
  await vi.waitFor(() => expect(cola.pendientes).toBe(1))
})

test('a stored request takes in the one before it and keeps its other fields', async () => {
  const cola = buscar('ColaOutbox')
  const entrada = { entityType: 'crm_tarea', localId: 't1', op: 'actualizar' }
  const id = await cola.encolarOperacion({ ...entrada, payload: { campos: { titulo: 'a', estado: 'x' } } })
  // Puts the entry in the state after two failed uploads. The next request makes it wait again and
  // clears the error, but the number of attempts stays.
  await base.ejecutar("UPDATE outbox SET estado = 'error', error = 'falló', intentos = 2")
  expect(await cola.encolarOperacion({ ...entrada, payload: { campos: { estado: 'y' } } })).toBe(id)
  expect(await base.consultar('SELECT estado, error, intentos, payloadJson FROM outbox')).toEqual([
    { estado: 'pendiente', error: null, intentos: 2, payloadJson: '{"campos":{"titulo":"a","estado":"y"}}' },
  ])
})

test('the notice tells what really happens', () => {
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  sesion.activarUsuarioLocal()
  // Without a cloud token nothing is going to be uploaded, so the notice speaks of this device,
  // whatever the network does.
  expect(avisoGuardado('venta.abono')).toBe('Abono guardado en este equipo.')
  sesion.abrirSesionNube('t', { idUsuario: 1, usuario: 'ana', rol: 'CAJERO' })
  expect(avisoGuardado('venta.abono')).toBe('Abono guardado.')
  const sinConexion = 'Abono guardado sin conexión. Se subirá al volver internet.'
  // The shop's own network stands, and the line behind it is down.
  const monitor = Object.assign(registrar('MonitorConexion', new MonitorConexion()), { revisada: true })
  expect(avisoGuardado('venta.abono')).toBe(sinConexion)
  monitor.enLinea = true
  expect(avisoGuardado('venta.abono')).toBe('Abono guardado.')
  // The monitor still says that there is a line, but a device without any network waits all the
  // same.
  plataforma.red.cambiar(['ninguna'])
  expect(avisoGuardado('venta.abono')).toBe(sinConexion)
  // `seSube: false` is looked at before the network: what isn't uploaded must not promise that it
  // will be.
  expect(avisoGuardado('venta.abono', { seSube: false })).toBe('Abono guardado en este equipo.')
})
