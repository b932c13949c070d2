import { autorun } from 'mobx'
import { beforeEach, expect, test, vi } from 'vitest'
import { nuevoUuid } from '#data/database/ids'
import { leerTexto } from '#data/database/valores'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import type { OpcionesRegistros } from './Registros'
import { RegistrosEquipo } from './RegistrosEquipo'
import { RegistrosNube } from './RegistrosNube'

interface Proveedor {
  idUuid: string
  idProveedor: number
  nombre: string
  telefono: string
}

const opciones: OpcionesRegistros<Proveedor> = {
  tipo: 'proveedor',
  nombre: p => p.nombre,
  leer: (fila, idProveedor) => ({
    idUuid: leerTexto(fila.id),
    idProveedor,
    nombre: leerTexto(fila.nombre),
    telefono: leerTexto(fila.telefono),
  }),
  escribir: ({ nombre, telefono }) => ({ nombre, telefono }),
  claves: { telefono: p => [p.telefono] },
}

let prueba: Awaited<ReturnType<typeof abrirBaseDePrueba>>
beforeEach(async () => {
  prueba = await abrirBaseDePrueba()
})

const nuevo = (nombre: string): Proveedor => ({
  idUuid: nuevoUuid(),
  idProveedor: 0,
  nombre,
  telefono: '555',
})

const subida = async () =>
  (await prueba.base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')).flatMap(
    ({ payloadJson }) => JSON.parse(payloadJson).filas,
  )

const tipos = {
  'of the cloud': () => new RegistrosNube({ ...opciones, tabla: 'proveedores' }),
  'of this device': () => new RegistrosEquipo(opciones),
}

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
  await lista.guardar({ ...ana, telefono: '777' }, ana)
  const esperada = { ...ana, nombre: 'Ana Ruiz', telefono: '777' }
  expect(lista.todos).toEqual([esperada])
  await lista.guardarVarios([nuevo('Beto'), nuevo('Caro')])

  const otra = abrir()
  await otra.carga
  expect(otra.todos.map(p => p.nombre).sort()).toEqual(['Ana Ruiz', 'Beto', 'Caro'])
  await lista.borrar([esperada])
  expect([lista, otra].map(l => l.todos.length)).toEqual([2, 2])
  await expect(lista.guardar(esperada, esperada)).rejects.toThrow('Ana Ruiz ya no existe')
})

test('only what changed goes to the cloud, and of this device’s own records nothing', async () => {
  await tipos['of this device']().guardar(nuevo('Ana'))
  expect(await subida()).toEqual([])
  const lista = tipos['of the cloud']()
  const ana = await lista.guardar(nuevo('Ana'))
  await prueba.base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  await lista.guardar({ ...ana, telefono: '' }, ana)
  await lista.guardar(ana, ana)
  const fila = { tabla: 'proveedores', id: ana.idUuid }
  expect(await subida()).toEqual([
    { ...fila, campos: { nombre: 'Ana', telefono: '555' } },
    { ...fila, campos: { telefono: '' } },
  ])
})

test('a list is read when a view first asks, and again for another business', async () => {
  const fila = { tabla: 'proveedores', id: nuevoUuid(), json: '{"nombre":"Ana"}', updatedAt: '' }
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', fila))
  const consultas = vi.spyOn(prueba.base, 'recorrer')
  const lista = tipos['of the cloud']()
  await new Promise(seguir => setTimeout(seguir, 5))
  expect(consultas).not.toHaveBeenCalled()
  const vistos: unknown[] = []
  const soltar = autorun(() => void vistos.push(lista.cargada && lista.todos.map(p => p.nombre)))
  await vi.waitFor(() => expect(vistos).toEqual([false, ['Ana']]))
  await prueba.local.abrir('otra')
  await vi.waitFor(() => expect(vistos).toEqual([false, ['Ana'], false, []]))
  soltar()
})
