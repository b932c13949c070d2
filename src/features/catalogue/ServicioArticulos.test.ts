/*
 * Drives the product service against a test database and checks up to three places after each
 * write: the product that comes back, the catalogue list, and the rows queued in `outbox` for the
 * cloud. Each test starts with an empty catalogue and queue, since `beforeEach` replaces the
 * database, the list, the role and the service. `releer` tells what was really stored from what is
 * only in memory, and `filasEnCola` opens the queued payloads.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import type { BaseAbierta } from '#platform/BaseSqlite'
import { buscar, registrar } from '#registry'
import { articuloConCodigo } from './articuloConCodigo'
import { ListaArticulos } from './ListaArticulos'
import { ErrorSinPermiso, ServicioArticulos } from './ServicioArticulos'

let base: BaseAbierta
let servicio: ServicioArticulos

// The list's load is awaited and the role is set before a test runs. Without the role the service
// would refuse writes, and without a registered list it would hand back the object it was given
// instead of the list's own.
beforeEach(async () => {
  ;({ base } = await abrirBaseDePrueba())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  servicio = new ServicioArticulos()
})

/**
 * One queued operation may carry several table rows, so the payloads are flattened in queue order.
 * Positions in the result count table rows, not operations.
 */
const filasEnCola = async () =>
  (await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox ORDER BY id')).flatMap(
    fila =>
      JSON.parse(fila.payloadJson).filas as { tabla: string; id: string; campos: Record<string, unknown> }[],
  )
/**
 * Reloading first means that a change held only in memory would not pass as saved.
 */
const releer = async (articulo: Articulo) => {
  await buscar('ListaArticulos').recargar()
  return buscar('ListaArticulos').porUuid(articulo.idUuid)
}

test('a new product is in the catalogue at once, with its stock as a movement', async () => {
  const clavo = await servicio.crearArticuloLocal(
    { nombre: 'Clavo 2"', sku: 'CLV-2', precioVenta: 10, unidadMedida: null },
    { deltaStock: 12 },
  )
  // A null unit becomes PIEZA and a tax rate that was not named becomes 16, so a caller may leave
  // both open.
  expect(clavo).toMatchObject({ nombre: 'Clavo 2"', stock: 12, unidadMedida: 'PIEZA', tasaIva: '16' })
  // Codes are compared without outer spaces or case: " clv-2 " finds CLV-2. `toBe` also demands
  // that the service returned the very object the list holds, not a copy.
  expect(articuloConCodigo(' clv-2 ')).toBe(clavo)
  expect(await releer(clavo)).toEqual(clavo)
  const [producto, movimiento] = await filasEnCola()
  expect(producto).toMatchObject({
    tabla: 'productos',
    id: clavo.idUuid,
    campos: { nombre: 'Clavo 2"', precio: 10 },
  })
  // The product's row must not carry a stock figure: the 12 units travel only as `cantidad` in the
  // movement that follows it.
  expect(producto!.campos).not.toHaveProperty('stock')
  expect(movimiento).toMatchObject({
    tabla: 'movimientos_inventario',
    campos: { id_producto: clavo.idUuid, cantidad: 12 },
  })
})

test('a change writes only what it names: missing stays, null empties', async () => {
  const clavo = await servicio.crearArticuloLocal({
    nombre: 'Clavo',
    sku: 'C',
    notasInternas: 'pasillo 3',
    nombreDepartamento: 'Ferretería',
    precioMayoreo: 8,
    cantidadMinMayoreo: 12,
  })
  // Marks what the creation queued as done, so the change below has to queue rows of its own
  // instead of altering waiting ones.
  await base.ejecutar("UPDATE outbox SET estado = 'hecho'")
  // Meanwhile the cloud brought a better description, which this screen hasn't seen.
  await base.ejecutar(`UPDATE articulo_cache SET json = json_set(json, '$.descripcion', 'Galvanizado')`)
  // `clavo` still lacks the description written to the table above. The result has it only if the
  // write merges the named fields into what is stored, rather than saving the whole object the
  // user saw.
  const cambiado = await servicio.actualizarArticuloSinConexion(
    clavo,
    { precioVenta: 15, precioMayoreo: null },
    { deltaStock: -3 },
  )
  const esperado = {
    precioVenta: 15,
    precioMayoreo: undefined,
    notasInternas: 'pasillo 3',
    nombreDepartamento: 'Ferretería',
    descripcion: 'Galvanizado',
    stock: -3,
  }
  expect(cambiado).toMatchObject(esperado)
  expect(await releer(clavo)).toMatchObject(esperado)
  // The first two rows come from the creation and stay in the table although they are done.
  const nuevas = (await filasEnCola()).slice(2)
  // Emptying the wholesale price empties its minimum quantity too, though the caller named only
  // the price. The history starts from 0 because the product was created without a sale price.
  // Movements are compared by their amount, the other rows by all their fields.
  expect(nuevas.map(f => [f.tabla, f.campos.cantidad ?? f.campos])).toEqual([
    ['productos', { precio: 15, precio_mayoreo: null, cantidad_min_mayoreo: null }],
    ['historial_precios', expect.objectContaining({ precio_anterior: 0, precio: 15 })],
    ['movimientos_inventario', -3],
  ])
})

test('what a product was sold for and had cost is kept with each change of it, and not with others', async () => {
  // Three changes follow, and two history records are expected: 10 to 12, none for the new name,
  // then 12 to 12.001 together with cost 5 to 6. Even a thousandth counts as a new price here.
  const clavo = await servicio.crearArticuloLocal({ nombre: 'Clavo', precioVenta: 10, precioCompra: 5 })
  for (const cambios of [
    { precioVenta: 12 },
    { nombre: 'Clavo 2' },
    { precioVenta: 12.001, precioCompra: 6 },
  ])
    await servicio.actualizarArticuloSinConexion(buscar('ListaArticulos').porUuid(clavo.idUuid)!, cambios)
  const filas = await base.consultar<{ json: string }>(
    "SELECT json FROM sync_hecho WHERE tabla = 'historial_precios' ORDER BY id",
  )
  expect(filas.map(({ json }) => JSON.parse(json))).toMatchObject([
    { id_producto: clavo.idUuid, precio_anterior: 10, precio: 12 },
    { precio_anterior: 12, precio: 12.001, costo_anterior: 5, costo: 6 },
  ])
})

test('two quick changes of one product add up, here and in the cloud', async () => {
  const clavo = await servicio.crearArticuloLocal({ nombre: 'Clavo' })
  // The name is sent along but equals what `clavo` had, so only the wholesale price counts as
  // changed.
  await servicio.actualizarArticuloSinConexion(clavo, { precioMayoreo: 8, nombre: 'Clavo' })
  // From a form that was open since before.
  const nuevo = await servicio.actualizarArticuloSinConexion(clavo, {
    cantidadMinMayoreo: 12,
    precioMayoreo: null,
  })
  expect(nuevo).toMatchObject({ precioMayoreo: 8, cantidadMinMayoreo: 12 })
  // The last queued row carries the earlier 8 beside the new 12, so the cloud gets the pair
  // together.
  expect((await filasEnCola()).at(-1)!.campos).toEqual({ precio_mayoreo: 8, cantidad_min_mayoreo: 12 })
})

test('a change of nothing saves nothing', async () => {
  const clavo = await servicio.crearArticuloLocal({ nombre: 'Clavo' })
  // With nothing to write the service returns the list's own object before it registers an
  // operation, so the queue keeps just the creation's row.
  expect(await servicio.actualizarArticuloSinConexion(clavo, { nombre: 'Clavo' })).toBe(clavo)
  expect(await filasEnCola()).toHaveLength(1)
})

test('deleted products leave the catalogue and free their codes', async () => {
  // The awaits inside the array run one after the other, so Clavo is saved before Tuerca.
  const [clavo, tuerca] = [
    await servicio.crearArticuloLocal({ nombre: 'Clavo', sku: 'C' }),
    await servicio.crearArticuloLocal({ nombre: 'Tuerca', sku: 'T' }),
  ]
  await servicio.ocultarArticulos([clavo!])
  expect(buscar('ListaArticulos').todos).toEqual([tuerca])
  expect(articuloConCodigo('c')).toBeUndefined()
  expect(await releer(clavo!)).toBeUndefined()
  // A deletion is queued as a time in UTC on the product's row, and as no other field.
  expect((await filasEnCola()).at(-1)!.campos).toEqual({ borrado_en: expect.stringMatching(/Z$/) })
})

test('a deleted product comes back with its code and stock, here after a restart and elsewhere', async () => {
  const clavo = await servicio.crearArticuloLocal({ nombre: 'Clavo', sku: 'C' }, { deltaStock: 30 })
  await servicio.ocultarArticulos([clavo])
  // Stands in for the restart: the list is read from the database again, so recovery cannot lean
  // on the object that was in memory.
  await buscar('ListaArticulos').recargar()
  const eliminados = await servicio.eliminados()
  expect(eliminados.map(a => a.nombre)).toEqual(['Clavo'])
  await servicio.recuperarArticulos(eliminados)
  // The code finds the product again with its 30 units, and it no longer counts as deleted.
  expect([articuloConCodigo('c')?.stock, await servicio.eliminados()]).toEqual([30, []])
  expect(await releer(clavo)).toEqual(clavo)
})

test('asks for the right to do so', async () => {
  buscar('RolActual').fijarRol('COBRADOR')
  await expect(servicio.crearArticuloLocal({ nombre: 'Clavo' })).rejects.toThrow(ErrorSinPermiso)
  // Even an empty list is refused, because the right is checked before the loop over the products
  // starts.
  await expect(servicio.ocultarArticulos([])).rejects.toThrow(ErrorSinPermiso)
})

test('many new products are saved together, and each is found in the queue', async () => {
  const nombres = Array.from({ length: 40 }, (_, i) => `Tornillo ${i}`)
  const creados = await servicio.crearArticulosLocales(nombres.map(nombre => ({ nombre })))
  expect(buscar('ListaArticulos').todos).toEqual(creados)
  // Products created in one go must still get different local ids.
  expect(new Set(creados.map(a => a.idArticulo)).size).toBe(40)
  await servicio.actualizarArticuloSinConexion(creados[7]!, { nombre: 'Taquete' })
  const enCola = await base.consultar("SELECT payloadJson ->> '$.descripcion' que FROM outbox ORDER BY id")
  // The service describes the lot as "40 artículos", yet the queue holds an entry under each
  // product's own name, and the later change adds the 41st.
  expect(enCola.map(({ que }) => que)).toEqual([...nombres, 'Taquete'])
  // The creation of number 7 is still waiting, so its queued row takes the new name, while its
  // description above stays "Tornillo 7".
  expect((await filasEnCola())[7]!.campos.nombre).toBe('Taquete')
})
