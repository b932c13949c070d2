/*
 * Checks how the branch in which a till stands decides where stock is booked, what lists show and
 * what is said to lie elsewhere. Before each test a test database is opened and new preferences
 * and a new branch list are registered, as the helpers look these up in the registry. Moves go in
 * through `registrarOperacion` like a change made on this till, or through `guardarDeNube` where
 * another till made them; switching branch is just a changed preference.
 */
import { beforeEach, expect, test } from 'vitest'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { MATRIZ } from '#data/database/matriz'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { leerKardex } from '#data/ledger/leerLibro'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { SumasLibro } from '#data/ledger/SumasLibro'
import { RegistrosEquipo } from '#data/records/RegistrosEquipo'
import { alCambiarTabla, releerTablas } from '#data/sync/Cambios'
import type { Registro } from '#data/sync/Coleccion'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube, registrarOperacion } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { ListaSucursales } from './ListaSucursales'
import { PreferenciasApp } from './PreferenciasApp'
import { siEstaLejos } from './sucursalParaOperar'

let base: BaseAbierta
const cafe = nuevoUuid()
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('ListaSucursales', new ListaSucursales())
  asignarNumero('articulo', cafe)
})

const abrirSucursal = (nombre: string) => {
  const lista = buscar('ListaSucursales')
  return lista.guardar({ ...lista.nuevo({ nombre }), activa: true })
}
const operarEn = (sucursalOperativa: string) => buscar('PreferenciasApp').cambiar({ sucursalOperativa })
/**
 * `campos` is spread last, so a test can name a branch itself; where it doesn't, saving puts in
 * the branch of the moment. Each call writes a new row unless it is given an `id`.
 */
const mover = (cantidad: number, campos: CambioFila['campos'] = {}, id = nuevoUuid()) =>
  registrarOperacion({
    tipo: 'inventario.ajuste',
    descripcion: '',
    filas: [
      {
        tabla: 'movimientos_inventario',
        id,
        campos: { id_producto: cafe, cantidad, fecha_movimiento: '2026-03-01T10:00:00.000Z', ...campos },
      },
    ],
  })
async function hayEn(...sucursales: string[]) {
  // Stock figures mean little if the ledger contradicts itself, so its own check must come back
  // empty before they are compared.
  expect(await revisarLibro()).toEqual([])
  const existencia = await existenciasPorSucursal([cafe])
  return sucursales.map(id => existencia(cafe, id))
}

test('the first branch is there by itself, and is written down once, with the first change', async () => {
  const lista = buscar('ListaSucursales')
  await lista.carga
  expect([lista.aqui, lista.sucursales.length]).toMatchObject([{ idUuid: MATRIZ, nombre: 'Matriz' }, 1])
  await lista.guardar({ ...lista.aqui, nombre: 'Centro' }, lista.aqui)
  await abrirSucursal('Norte')
  expect(lista.todos.map(({ idUuid, nombre }) => [idUuid === MATRIZ, nombre])).toEqual([
    [true, 'Centro'],
    [false, 'Norte'],
  ])
})

test('the first branch keeps what there was, and what happens bears the branch of then', async () => {
  await mover(500, { id_sucursal: null })
  await mover(5)
  const norte = await abrirSucursal('Norte')
  // A move saved with a null branch counts for the first one: 500 + 5 = 505, even once a second
  // branch is open.
  expect(await hayEn(MATRIZ, norte.idUuid)).toEqual([505, 0])

  await operarEn(norte.idUuid)
  const id = nuevoUuid()
  await mover(8, {}, id)
  await operarEn(MATRIZ)
  await mover(-1)
  expect(await hayEn(MATRIZ, norte.idUuid)).toEqual([504, 8])
  const [entrada] = await base.consultar<{ json: string }>(
    'SELECT payloadJson json FROM outbox WHERE localId = ?',
    [id],
  )
  // By now the till is back in the first branch, yet the queued entry names Norte: the branch is
  // fixed when the move is saved, not when it is sent.
  expect(JSON.parse(entrada!.json).filas[0].campos.id_sucursal).toBe(norte.idUuid)
  const enNorte = await leerKardex(asignarNumero('articulo', cafe), norte.idUuid)
  expect(enNorte.map(({ cantidad, saldo }) => [cantidad, saldo])).toEqual([[8, 8]])
  const enMatriz = await leerKardex(asignarNumero('articulo', cafe), MATRIZ)
  expect(enMatriz.at(-1)?.saldo).toBe(504)

  // A row of another till, its echo, and the same put into another branch.
  const ajena = { tabla: 'movimientos_inventario', id: nuevoUuid() }
  // One row arrives three times. First it adds 3 to Norte (8 + 3 = 11), then its echo must add
  // nothing, and at last it changes branch: Norte falls back to 8 and the first branch goes from
  // 504 to 507.
  for (const id_sucursal of [norte.idUuid, norte.idUuid, MATRIZ])
    await guardarDeNube([{ ...ajena, campos: { id_producto: cafe, cantidad: 3, id_sucursal } }], () => {})
  expect(await hayEn(MATRIZ, norte.idUuid)).toEqual([507, 8])
})

test('lists learn what there is where the till stands, when they are read and with every change', async () => {
  const norte = await abrirSucursal('Norte')
  const sumas = new SumasLibro('articulo', suma => suma)
  // Following starts before the first move, so the 10 comes from announced rows, with nothing read
  // yet. The 4 booked for Norte must leave it alone; read again in Norte the sum is 4, and the
  // move of -1 makes it 3.
  const soltar = alCambiarTabla('libro_sumas', cambios => sumas.anotar(cambios))
  await mover(10)
  await mover(4, { id_sucursal: norte.idUuid })
  const siguiendo = [sumas.de(cafe)]
  await operarEn(norte.idUuid)
  await sumas.leer(base)
  siguiendo.push(sumas.de(cafe))
  await mover(-1)
  siguiendo.push(sumas.de(cafe))
  // Listeners are kept per module, not per database, so this one would live on into the tests that
  // follow.
  soltar()
  expect(siguiendo).toEqual([10, 4, 3])
})

test('stock can be read anew while the branches are, and whatever is saved meanwhile gets saved', async () => {
  // `leer` gives a stock of 0 whatever the row says, so the 10 expected at the end can only come
  // from the ledger, by way of `saldos`.
  const lista = new RegistrosEquipo<Registro & { stock: number }>({
    tipo: 'cafe',
    titulo: 'Café',
    nombre: () => '',
    saldos: { stock: 'articulo' },
    escribir: () => ({}),
    leer: ({ id }) => ({ idUuid: String(id), stock: 0 }),
  })
  await lista.guardar(lista.nuevo({ idUuid: cafe }))
  // Neither reading is awaited: the move below is meant to be saved while they may still be under
  // way, and must not be lost to an older sum.
  for (const _ of [1, 2]) releerTablas(new Set(['sync_hecho', 'libro_sumas']))
  await mover(10)
  await lista.carga
  expect(lista.porUuid(cafe)?.stock).toBe(10)
})

test('what lies in another branch says so, and nothing else does', async () => {
  await buscar('ListaSucursales').carga
  expect(siEstaLejos(nuevoUuid())).toBe('')
  const norte = await abrirSucursal('Norte')
  // A function, because the same ids are judged again after the till has moved.
  const lejos = () => [MATRIZ, '', norte.idUuid].map(siEstaLejos)
  expect(lejos()).toEqual(['', '', 'En Norte'])
  await operarEn(norte.idUuid)
  expect(lejos()).toEqual(['En Matriz', 'En Matriz', ''])
})

test('a till whose branch is closed or gone stands in the first that is open', async () => {
  const lista = buscar('ListaSucursales')
  const deAntes = nuevoUuid()
  await operarEn(deAntes)
  await lista.carga
  // No branch has been saved yet, so the till keeps the id it was given, though no row bears it.
  expect(lista.aqui.idUuid).toBe(deAntes)
  const norte = await abrirSucursal('Norte')
  await operarEn(norte.idUuid)
  expect(lista.aqui.nombre).toBe('Norte')
  await lista.guardar({ ...norte, activa: false }, norte)
  expect(lista.aqui.nombre).toBe('Matriz')
  // The till returns to Norte without `operarEn`: closing a branch leaves the preference as it
  // was. The second argument is the record before the change, and `norte` still says open, so the
  // closed state is spelled out.
  await lista.guardar({ ...norte, activa: true }, { ...norte, activa: false })
  expect(lista.aqui.nombre).toBe('Norte')
  await lista.borrar([norte])
  expect(lista.aqui.nombre).toBe('Matriz')
})
