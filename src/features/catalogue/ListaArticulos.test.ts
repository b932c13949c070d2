/*
 * Runs the product list, and briefly the customer list, against a test database that is opened
 * anew for each test. Products are written as cache rows together with a ledger entry for their
 * stock, and the tests then look at what the list makes of them. Much of it is about timing:
 * changes, switches of business and fresh reads that fall into a load still under way. Those tests
 * use 4500 rows so that reading takes long enough to be interrupted.
 */
import { autorun } from 'mobx'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { type Articulo, articuloACacheJson, leerArticuloJson } from '#business/article/Articulo'
import { clienteAJson, leerCliente } from '#business/customer/Cliente'
import { asignarNumero, buscarLocalId, nuevoUuid, vaciarNumeros } from '#data/database/ids'
import { asentar } from '#data/ledger/asentar'
import { type Cambios, releerTablas } from '#data/sync/Cambios'
import { guardarEnEquipo, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba, filaCargo, filaStock } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { registrar } from '#registry'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { ListaArticulos } from './ListaArticulos'

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
})

/**
 * The number is assigned to the UUID just made, so both name the same product in the id table. The
 * given fields come last and can override even the number.
 */
function articulo(campos: Partial<Articulo> = {}): Articulo {
  const idUuid = nuevoUuid()
  return {
    ...leerArticuloJson({}),
    idUuid,
    idArticulo: asignarNumero('articulo', idUuid),
    nombre: 'Clavo',
    ...campos,
  }
}

/**
 * Gives back a function of the transaction, so the same helper serves alone, inside a larger
 * transaction, or as the local part of an operation.
 */
const guardar =
  (...articulos: Articulo[]) =>
  (tx: Cambios) => {
    for (const a of articulos) {
      tx.guardar('articulo_cache', {
        localId: a.idUuid,
        serverId: a.idArticulo,
        json: JSON.stringify(articuloACacheJson(a)),
        updatedAt: '',
      })
      // The entry's id is fixed for each product. Saving a product again repeats the id, and its
      // opening stock isn't added a second time.
      asentar(tx, [{ id: `inicial ${a.idUuid}`, cuenta: 'articulo', de: a.idUuid, cantidad: a.stock }])
    }
  }

/**
 * Changes the stock through a ledger row alone; the cached product isn't written.
 */
const mover = (a: Articulo, cantidad: number) =>
  registrarOperacion({ tipo: 'inventario.ajuste', descripcion: '', filas: [filaStock(a.idUuid, cantidad)] })

/**
 * Waits for the first load, so tests that use this start with a complete list.
 */
async function abrirLista() {
  const lista = registrar('ListaArticulos', new ListaArticulos())
  await lista.carga
  return lista
}

describe('products', () => {
  test('follow what is saved, their stock too, also after a restart', async () => {
    const lista = await abrirLista()
    const a = articulo({ codigoBarras: '7501', sku: 'cl-1', stock: 1 })
    await guardarEnEquipo(guardar(a))
    await mover(a, 0.1)
    await mover(a, 0.2)
    // The opening 1 and the movements of 0.1 and 0.2, summed without a trailing fraction.
    const esperado = { ...a, stock: 1.3 }
    expect(lista.todos).toEqual([esperado])
    expect([lista.porUuid(a.idUuid), lista.porNumero(a.idArticulo)]).toEqual([esperado, esperado])
    // Codes are found whatever their capitals and with blanks around them, by SKU as well as by
    // barcode.
    expect([lista.porCodigo(' CL-1'), lista.porCodigo('7501'), lista.porCodigo('9')]).toEqual([
      esperado,
      esperado,
      undefined,
    ])

    // The same row once more doesn't count twice.
    await guardarEnEquipo(guardar({ ...a, nombre: 'Clavo 2' }))
    expect(lista.todos).toEqual([{ ...esperado, nombre: 'Clavo 2' }])

    // The second opening uses the same folder, so the first has to let go of it. The new list then
    // rebuilds stock and name from what is on disk.
    await prueba.plataforma.cerrar()
    await abrirBaseDePrueba({ carpeta: prueba.plataforma.carpeta })
    expect((await abrirLista()).todos).toEqual([{ ...esperado, nombre: 'Clavo 2' }])
  })

  test('a code is found after it changed, and a deleted product is gone', async () => {
    const lista = await abrirLista()
    const [a, b] = [articulo({ codigoBarras: '1', sku: '2' }), articulo({ codigoBarras: '2' })]
    await guardarEnEquipo(guardar(a, b))
    // "2" is the SKU of one product and the barcode of the other: the barcode wins.
    expect(lista.porCodigo('2')).toBe(lista.porUuid(b.idUuid))
    // The old barcode must leave the index when the product is saved with a new one, or "1" would
    // still find it.
    await guardarEnEquipo(guardar({ ...a, codigoBarras: '3' }))
    expect([lista.porCodigo('1'), lista.porCodigo('3')?.idUuid]).toEqual([undefined, a.idUuid])
    // Two ways to be gone: a row only marked for deletion, and below one that is really removed.
    // The list shows neither.
    await guardarEnEquipo(tx =>
      tx.actualizar('articulo_cache', { pendingDelete: true }, { localId: a.idUuid }),
    )
    await guardarEnEquipo(tx => tx.borrar('articulo_cache', { localId: b.idUuid }))
    expect(lista.todos).toEqual([])
  })

  test('views learn of a change once, and only after it is saved', async () => {
    const lista = await abrirLista()
    const vistos: number[] = []
    const soltar = autorun(() => void vistos.push(lista.todos.length))
    const a = articulo()
    await expect(
      registrarOperacion({
        tipo: 'articulo.crear',
        descripcion: '',
        enEquipo: tx => {
          guardar(a)(tx)
          // A second row with the same localId is refused, which makes the whole operation fail
          // after the product was already written in it.
          tx.insertar('articulo_cache', { localId: a.idUuid })
        },
      }),
    ).rejects.toThrow()
    await registrarOperacion({
      tipo: 'articulo.crear',
      descripcion: '',
      enEquipo: guardar(a, articulo()),
      filas: [filaStock(a.idUuid, 5)],
    })
    soltar()
    // 0 is the first run of the observer. The failed operation leaves no entry, and the two
    // products with their stock movement arrive as a single change, without a 1 in between.
    expect(vistos).toEqual([0, 2])
  })

  test('a change while the list is being read is not lost and not counted twice', async () => {
    const articulos = Array.from({ length: 4500 }, (_, i) => articulo({ stock: i }))
    await guardarEnEquipo(guardar(...articulos))
    const lista = registrar('ListaArticulos', new ListaArticulos())
    const [primero, ultimo] = [articulos[0]!, articulos.at(-1)!]
    // Deliberately not awaited, so the sales are under way together with the load and the renaming
    // below.
    const ventas = [primero, ultimo, primero].map(a => mover(a, -1))
    await Promise.all([lista.carga, ...ventas, guardarEnEquipo(guardar({ ...ultimo, nombre: 'Nuevo' }))])
    // Its stock starts at 0 and it is sold twice, which gives -2: stock may fall below zero.
    expect(lista.porUuid(primero.idUuid)?.stock).toBe(-2)
    // It starts at 4499 and loses one. The renaming writes the opening entry once more, and that
    // must not count again.
    expect(lista.porUuid(ultimo.idUuid)).toMatchObject({ stock: 4498, nombre: 'Nuevo' })
    expect(lista.todos).toHaveLength(4500)
  })

  test('whoever waits for the list has it, also where much came and it is begun anew', async () => {
    await guardarEnEquipo(guardar(articulo({})))
    const lista = registrar('ListaArticulos', new ListaArticulos())
    // Taken before the tables are read again: a promise handed out for the first load has to hold
    // until the repeated one has filled the list.
    const esperada = lista.carga
    releerTablas(new Set(['articulo_cache']))
    await esperada
    expect(lista.todos).toHaveLength(1)
  })

  test('an unreadable row is skipped and logged', async () => {
    // Registered before the list opens, so that the complaint about the broken row has somewhere
    // to go.
    const consola = registrar('ConsolaSistema', new ConsolaSistema())
    await guardarEnEquipo(tx => {
      tx.guardar('articulo_cache', { localId: nuevoUuid(), json: '{', updatedAt: '' })
      guardar(articulo())(tx)
    })
    expect((await abrirLista()).todos).toHaveLength(1)
    // The entry may arrive after the load is done, so the test waits for it.
    await vi.waitFor(() => expect(consola.entries).toHaveLength(1))
  })

  test('a row of older form gets its UUID and its number, once and for all', async () => {
    const json = JSON.stringify({ nombre: 'Viejo', idArticulo: -12 })
    // The localId isn't a UUID, and the number in the JSON, -12, contradicts the column. The
    // column's 5 is the one that counts.
    await guardarEnEquipo(tx =>
      tx.guardar('articulo_cache', { localId: 'srv-art-5', serverId: 5, json, updatedAt: '' }),
    )
    const [leido] = (await abrirLista()).todos
    expect(leido).toMatchObject({ nombre: 'Viejo', idArticulo: 5 })
    // The row itself is rewritten under its new UUID, possibly after the load, so that the next
    // start doesn't hand out another one.
    await vi.waitFor(async () =>
      expect(await prueba.base.consultar('SELECT localId, serverId FROM articulo_cache')).toEqual([
        { localId: leido!.idUuid, serverId: 5 },
      ]),
    )
  })

  test('one that an older program had stored twice keeps the number by which its sales name it, though the other row was deleted', async () => {
    const vivo = articulo({ idArticulo: 5 })
    await guardarEnEquipo(tx => {
      guardar(vivo)(tx)
      // Claims the same number as the living product while being marked as deleted; it must not
      // take the 5 away from it.
      const doble = { localId: 'srv-art-5', serverId: 5, json: '{}', updatedAt: '' }
      tx.guardar('articulo_cache', { ...doble, pendingDelete: 1 })
    })
    // Forgets the numbers assigned in memory, so the list has to work them out from the rows as
    // after a restart.
    vaciarNumeros()
    expect((await abrirLista()).porNumero(5)?.idUuid).toBe(vivo.idUuid)
  })
})

test('two businesses on one device never see each other', async () => {
  const lista = await abrirLista()
  await guardarEnEquipo(guardar(articulo()))
  expect(lista.todos).toHaveLength(1)
  // Not awaited on purpose: the list has to be empty as soon as the key of the business changes,
  // not only when the opening is complete.
  const cambio = prueba.local.abrir('otra')
  await vi.waitFor(() => expect(prueba.local.claveEmpresa).toBe('otra'))
  expect(lista.todos).toEqual([])
  await cambio
  await lista.carga
  expect([lista.cargada, lista.todos]).toEqual([true, []])
  // Back in the first business its product is still there; switching empties the list, not the
  // database.
  await prueba.local.abrir()
  await lista.carga
  expect(lista.todos).toHaveLength(1)
})

test('a business that opens while another is being read gets none of its numbers', async () => {
  const articulos = Array.from({ length: 4500 }, () => articulo())
  await guardarEnEquipo(guardar(...articulos))
  const lista = registrar('ListaArticulos', new ListaArticulos())
  void lista.carga
  // Some of them have been read by now.
  await new Promise(seguir => setTimeout(seguir, 20))
  await prueba.local.abrir('otra')
  await lista.carga
  expect([lista.cargada, lista.todos]).toEqual([true, []])
  // The rows read before the switch had numbers assigned to them. None of these may still lead to
  // a product once the other business is open.
  expect(articulos.filter(a => buscarLocalId('articulo', a.idArticulo))).toEqual([])
})

test('what is read ahead of time lets those go first for whom somebody waits', async () => {
  await guardarEnEquipo(guardar(...Array.from({ length: 4500 }, () => articulo())))
  const [articulos, clientes] = [new ListaArticulos(), new ListaClientes()]
  const leidas: string[] = []
  // Begun first, yet expected to finish last: each load notes its name when done, and the
  // customers, for whom somebody waits, have to overtake.
  const adelantada = articulos.precargar().then(() => leidas.push('artículos'))
  await clientes.carga.then(() => leidas.push('clientes'))
  await adelantada
  expect([leidas, articulos.todos.length]).toEqual([['clientes', 'artículos'], 4500])
})

test('customers: what they owe is the sum of what happened', async () => {
  const lista = registrar('ListaClientes', new ListaClientes())
  await lista.carga
  const idUuid = nuevoUuid()
  const idCliente = asignarNumero('cliente', idUuid)
  const cliente = { ...leerCliente({ nombreCliente: 'Ana' }), idUuid, idCliente }
  const fila = {
    localId: idUuid,
    serverId: idCliente,
    json: JSON.stringify(clienteAJson(cliente)),
    updatedAt: '',
  }
  await registrarOperacion({
    tipo: 'cliente.crear',
    descripcion: '',
    // The customer and the charges are saved in one operation, so the debt is there as soon as the
    // customer is.
    enEquipo: tx => tx.guardar('cliente_cache', fila),
    filas: [filaCargo(idUuid, 20.005), filaCargo(idUuid, -0.001)],
  })
  // The charges add up to 20.004, and the sum is what gets rounded to cents, giving 20.
  expect(lista.todos).toEqual([{ ...cliente, deudaCliente: 20 }])
})
