/*
 * Plays a restore from start to end: articles and a customer are created and copied, then changed,
 * hidden, merged or renamed, and the copy is put back through the hacerValer functions. The lists
 * show what the user sees afterwards, and the unsent queue what the cloud will be told. The queue
 * is marked as done before each restore, so what it holds later comes from the restore.
 */
import { expect, test } from 'vitest'
import { respaldarEnNube, restaurarDeNube } from '#data/backup/respaldoNube'
import { exigirBase } from '#data/database/BaseLocal'
import { leerColaSinSubir } from '#data/sync/cuidarCola'
import type { CambioFila } from '#data/sync/filasPendientes'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaArticulos } from '#features/catalogue/ListaArticulos'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { hacerValerArticulos, hacerValerClientes } from './hacerValer'

const SUBIDA = `https://x.mx/v1/medios/imagen/${'a'.repeat(64)}`

const restaurar = () =>
  restaurarDeNube(async () => true, {
    articulo_cache: hacerValerArticulos,
    cliente_cache: hacerValerClientes,
  })

test('what a copy says otherwise goes to the cloud as a change, what was deleted since comes back, and nothing counts twice', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('AlmacenInstalacion', { llave: async () => '', bajar: async () => undefined } as never)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  await lista.carga
  await registrar('ListaClientes', new ListaClientes()).carga
  const [articulos, clientes] = [obtenerServicioArticulos(), obtenerServicioClientes()]
  const crear = (nombre: string, imagenUrl?: string) =>
    articulos.crearArticuloLocal({ nombre, precioVenta: 10, imagenUrl }, { deltaStock: 5 })
  const clavo = await crear('Clavo', 'media/productos/a.jpg')
  const taza = await crear('Taza')
  const [mesa, repetida] = [await crear('Mesa'), await crear('Mesa grande')]
  const rosa = await clientes.crearClienteLocal({ nombreCliente: 'Rosa' })
  // Nobody is signed in: the copy stays on this device.
  await respaldarEnNube().catch(() => {})

  // Each field meets another rule: the price returns to 10, the location is emptied because the
  // copy has none, and the photo keeps its new address because the copy has only the local path.
  await articulos.actualizarArticuloSinConexion(clavo, {
    precioVenta: 99,
    ubicacion: 'P9',
    imagenUrl: SUBIDA,
  })
  // The price changes before the article is hidden, so bringing it back alone would leave it at
  // 99.
  await articulos.ocultarArticulos([await articulos.actualizarArticuloSinConexion(taza, { precioVenta: 99 })])
  // The merged one is missing from the list like a deleted one, but its union keeps it from being
  // recovered; otherwise its 5 pieces would count twice.
  await articulos.unirArticulos([{ queda: mesa, sobra: repetida, datos: mesa }])
  await clientes.guardarCliente(rosa, { nombreCliente: 'Otra' })
  const nuevo = await crear('Nuevo', 'media/productos/n.jpg')
  await exigirBase().ejecutar("UPDATE outbox SET estado = 'hecho'")
  // Five rows are the four articles of the copy and Rosa; Nuevo came later.
  expect(await restaurar()).toEqual({ filas: 5, deNube: false })

  // Stock is left out of the changes, so Mesa keeps the 5 + 5 = 10 of the merge.
  expect(
    lista.todos.map(a => [a.nombre, a.precioVenta, a.ubicacion, a.stock, a.imagenUrl ?? '']).sort(),
  ).toEqual([
    ['Clavo', 10, '', 5, SUBIDA],
    ['Mesa', 10, '', 10, ''],
    ['Nuevo', 10, '', 5, 'media/productos/n.jpg'],
    ['Taza', 10, '', 5, ''],
  ])
  expect(buscar('ListaClientes').porUuid(rosa.idUuid)?.nombreCliente).toBe('Rosa')
  const { operaciones } = await leerColaSinSubir()
  const dichos = JSON.stringify(operaciones)
  for (const { idUuid } of [clavo, taza, rosa]) expect(dichos).toContain(idUuid)
  // It has no row in the copy, so the restore neither touches it nor queues anything for it.
  expect(dichos).not.toContain(nuevo.idUuid)
  // The cloud still has the price with which it went.
  const deTaza = (operaciones as { payload: { filas: CambioFila[] } }[])
    .flatMap(({ payload }) => payload.filas)
    .filter(({ id }) => id === taza.idUuid)
  // Exactly one row is expected: the return and the old price travel together, with 99 as the
  // value before.
  expect(deTaza).toMatchObject([{ campos: { precio: 10, borrado_en: null }, antes: { precio: 99 } }])

  // On a new device, to which the cloud never told of her.
  await exigirBase().transaccion([
    { sql: "UPDATE outbox SET estado = 'hecho'" },
    { sql: 'DELETE FROM cliente_cache' },
  ])
  // The row was deleted behind the list's back, so the list must read the table again to forget
  // her.
  await buscar('ListaClientes').recargar()
  await restaurar()
  expect(buscar('ListaClientes').todos.map(({ idUuid }) => idUuid)).toEqual([rosa.idUuid])
  expect(JSON.stringify((await leerColaSinSubir()).operaciones)).toContain(rosa.idUuid)
})
