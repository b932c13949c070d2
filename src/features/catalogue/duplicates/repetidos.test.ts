/*
 * Plays through what happens when two tills have registered products with the same code: the
 * notice, the answer to it, and what is left in the catalogue afterwards. Rows of the other till
 * are written by way of the cloud's receiver, which sets off the notices that `avisarRepetidos`
 * listens for. The later tests join products directly through the service, to check what refers to
 * them and how a joined one is recovered. Notices come after a pause, so they are polled for.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { leerKitFila } from '#business/article/Kit'
import { leerPrecargaFila } from '#business/article/PrecargaVenta'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { releerTablas } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { guardarDeNube } from '#data/sync/operaciones'
import { escribirFilas } from '#data/sync/Receptor'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import type { OpcionLista } from '#ui/dialogs/preguntas'
import { obtenerListaFichasKit } from '../ListaFichasKit'
import { obtenerListaKits } from '../ListaKits'
import { obtenerListaPrecargas } from '../ListaPrecargas'
import { recibirArticulos } from '../recibirArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { avisarRepetidoEscaneado, avisarRepetidos } from './avisarRepetidos'

/**
 * Vitest lifts `vi.mock` above the imports, so the function its factory uses has to be lifted as
 * well, or it would not exist yet.
 */
const elegir = vi.hoisted(() => vi.fn())
// The rest of the dialog module stays real; only the two questions that would wait for a person
// are replaced.
vi.mock(import('#ui/dialogs/dialogos'), async original => ({
  ...(await original()),
  elegirOpcion: elegir,
  confirmar: async () => true,
}))

let caja: Awaited<ReturnType<typeof abrirCaja>>
// Each test starts with one product, 10 in stock under the key ZOTE1. Notices are cleared before
// listening starts. What is returned is the function that stops listening, which Vitest runs after
// the test; without it the listeners of earlier tests would go on answering.
beforeEach(async () => {
  caja = await abrirCaja({ articulos: [{ nombre: 'Jabón Zote', sku: 'ZOTE1', precioVenta: 20, stock: 10 }] })
  avisos.vaciar()
  return avisarRepetidos()
})

/**
 * `recibirArticulos` takes the rows of 'productos', as products need more than a plain write.
 */
const guardar = (filas: CambioFila[], opciones?: { callado: boolean }) =>
  guardarDeNube(
    filas,
    (tx, vigentes) => escribirFilas(tx, vigentes, { productos: recibirArticulos }),
    opciones,
  )
const deOtra = (...filas: CambioFila[]) => guardar(filas)

/** The other till's product, and its stock. */
async function llegar(nombre: string) {
  // A new id each time is needed: `avisados` and `preguntados` remember ids for as long as the
  // module lives, and a known one would not be told again.
  const id = nuevoUuid()
  await deOtra(
    { tabla: 'productos', id, campos: { nombre, sku: 'ZOTE1', precio: 21 } },
    { tabla: 'movimientos_inventario', id: nuevoUuid(), campos: { id_producto: id, cantidad: 5 } },
  )
  // The notice names the product that stays first and the arriving one second. It comes half a
  // second after the rows, hence the polling.
  await expect.poll(ultimoAviso).toContain(`Jabón Zote y ${nombre} tienen el código ZOTE1`)
  return id
}

/** It comes, and the answer is the one whose text says `palabras`. */
async function resolver(nombre: string, palabras: string) {
  const id = await llegar(nombre)
  // Chooses by the beginning of the label, as a person would by reading. If no option fits, the
  // answer is undefined and the wait for success below fails.
  elegir.mockImplementation(
    async (_, opciones: OpcionLista<unknown>[]) =>
      opciones.find(({ etiqueta }) => etiqueta.startsWith(palabras))?.valor,
  )
  // The button gives back nothing to wait for, so the success tone of the next banner is the sign
  // that the joining is done.
  avisos.banner?.accion?.alPresionar()
  await expect.poll(() => avisos.banner?.tono).toBe('exito')
  return id
}

// The identity of the older product stays, with the name and price of the newer: 21, and 10 + 5 =
// 15 in stock.
test('a product that two tills registered becomes one, with the price chosen and the stock of both', async () => {
  const antes = caja.articulo('Jabón Zote')
  const id = await resolver('Zote rosa', 'Son el mismo: Zote rosa')
  const lista = buscar('ListaArticulos')
  expect(lista.conCodigo('ZOTE1')).toMatchObject([
    { idUuid: antes.idUuid, nombre: 'Zote rosa', precioVenta: 21, stock: 15 },
  ])
  // The other till joined them too, before it heard of this one.
  const [{ payloadJson } = { payloadJson: '' }] = await caja.base.consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM outbox ORDER BY id DESC LIMIT 1',
  )
  // This till's own last outgoing change comes back as if the other had made it. The stock must
  // stay at 15: were the 5 that moved over counted twice, it would be 20.
  await deOtra(...(JSON.parse(payloadJson) as { filas: CambioFila[] }).filas)
  expect(lista.porUuid(antes.idUuid)?.stock).toBe(15)
  expect(lista.porUuid(id)).toBeUndefined()
})

// Here nothing is joined: the newer one keeps its id and its 5 in stock, gets the key JERGA1, and
// ZOTE1 is left with one product.
test('two products that got the same key: the newer one has another', async () => {
  const id = await resolver('Jerga', 'Son distintos')
  expect(buscar('ListaArticulos').porUuid(id)).toMatchObject({ sku: 'JERGA1', stock: 5 })
  expect(buscar('ListaArticulos').conCodigo('ZOTE1')).toHaveLength(1)
})

test('whoever has to choose at a scan is told once more, as the first notice may have gone unseen', async () => {
  const id = await llegar('Zote verde')
  // The first scan tells although the arrival has told already, because scans are checked against
  // `preguntados` alone. That scan adds the id, so the second one expects undefined.
  for (const espera of ['Jabón Zote y Zote verde tienen el código ZOTE1', undefined]) {
    avisos.vaciar()
    avisarRepetidoEscaneado(buscar('ListaArticulos').porUuid(id)!)
    expect(ultimoAviso()).toEqual(espera && expect.stringContaining(espera))
  }
})

test('what the other till has settled asks for nobody here', async () => {
  const id = await llegar('Zote azul')
  // Deleting the arrived product leaves no pair that still collides, so `retirarResueltos` takes
  // the notice back without an answer from anybody.
  await deOtra({ tabla: 'productos', id, campos: { borrado_en: isoUtc() } })
  await expect.poll(ultimoAviso).toBeUndefined()
})

// Both ways of arriving must end in the same notice: rows told one by one, and a whole table read
// anew, after which the recent products are searched.
test.each([
  ['a few rows', false],
  ['so many that the list is read anew', true],
])('two tills that had a catalogue each join all at once: %s', async (_, callado) => {
  const suyos = await obtenerServicioArticulos().crearArticulosLocales(
    ['Bolillo', 'Concha', 'Dona'].map((nombre, i) => ({
      nombre,
      codigoBarras: `750000${i}`,
      precioVenta: 5,
    })),
  )
  // The codes pair them up: BOLILLO with Bolillo, despite the capitals, and Concha with Concha are
  // the same product. Pastel has Dona's code but another name, so the notice counts 2 and not 3.
  const llegan = ['BOLILLO', 'Concha', 'Pastel'].map((nombre, i) => ({
    tabla: 'productos',
    id: nuevoUuid(),
    campos: { nombre, codigo_barras: `750000${i}`, precio: 6 },
  }))
  await guardar(llegan, { callado })
  if (callado) releerTablas(new Set(['articulo_cache']))
  await expect.poll(ultimoAviso).toContain('2 artículos se dieron de alta en dos cajas')
  avisos.banner?.accion?.alPresionar()
  await expect.poll(ultimoAviso).toContain('2 artículos quedaron en uno')
  const lista = buscar('ListaArticulos')
  // The first two codes are left with the product of this till alone. The third still has both, as
  // joining all at once does not touch a pair whose names differ.
  expect([0, 1, 2].map(i => lista.conCodigo(`750000${i}`).map(({ idUuid }) => idUuid))).toEqual([
    [suyos[0]!.idUuid],
    [suyos[1]!.idUuid],
    [suyos[2]!.idUuid, expect.any(String)],
  ])
})

test('kits, templates and offers have the product that stayed in place of the one that was joined to it', async () => {
  const servicio = obtenerServicioArticulos()
  const nuevos = await servicio.crearArticulosLocales(
    ['Zote rosa', 'Cubeta', 'Cubeta azul'].map(nombre => ({ nombre, precioVenta: 20 })),
  )
  const [rosa, cubeta, azul] = nuevos as [Articulo, Articulo, Articulo]
  const jabon = caja.articulo('Jabón Zote')
  const kits = obtenerListaKits()
  await kits.carga
  const componentes = [rosa, azul].map(({ idUuid }) => ({ id_producto: idUuid, cantidad: 2 }))
  const id = nuevoUuid()
  await kits.guardar({ ...leerKitFila({ id, nombre: 'LAVADO', componentes }), idUuid: id })
  const fichas = obtenerListaFichasKit()
  await fichas.carga
  const ficha = await fichas.guardar(fichas.nuevo({ costos: [{ articulo: rosa.idUuid, costo: 7 }] }))
  const precargas = obtenerListaPrecargas()
  await precargas.carga
  // Both products of the first pair are in one template, so its lines must melt into one: 1.5 +
  // 1.5 = 3. The blue bucket has no partner there and keeps its 1.5.
  const renglones = [jabon, rosa, azul].map(({ idUuid }) => ({ id_producto: idUuid, cantidad: 1.5 }))
  await precargas.guardar({ ...leerPrecargaFila({ id, nombre: 'LAVADO', renglones }), idUuid: id })
  const campanas = obtenerCampanas()
  await campanas.carga
  const regla = (idProducto: string, valor: number) => ({
    id: '',
    idProducto,
    modo: 'porcentaje' as const,
    valor,
  })
  // The rule of the product that goes comes first on purpose: the 10 of the one that stays must
  // win over the 5, whatever the order. The 20 has no rival and moves over to the bucket.
  const oferta = await campanas.guardar({
    ...campanas.nuevo({ titulo: 'LIMPIEZA', idsProductos: [jabon.idUuid, rosa.idUuid] }),
    reglas: [regla(rosa.idUuid, 5), regla(jabon.idUuid, 10), regla(azul.idUuid, 20)],
  })
  // `datos` need not be those of the one that stays: the second pair keeps the id of 'Cubeta' and
  // takes the name 'Cubeta azul', which the kit must then show.
  await servicio.unirArticulos([
    { queda: jabon, sobra: rosa, datos: jabon },
    { queda: cubeta, sobra: azul, datos: azul },
  ])
  expect(kits.porUuid(id)?.items).toMatchObject([
    { idArticulo: jabon.idArticulo, nombreArticulo: 'Jabón Zote', cantidad: 2 },
    { idArticulo: cubeta.idArticulo, nombreArticulo: 'Cubeta azul', cantidad: 2 },
  ])
  expect(fichas.porUuid(ficha.idUuid)?.costos).toEqual([{ articulo: jabon.idUuid, costo: 7 }])
  expect(precargas.porUuid(id)?.items.map(({ idArticulo, cantidad }) => [idArticulo, cantidad])).toEqual([
    [jabon.idArticulo, 3],
    [cubeta.idArticulo, 1.5],
  ])
  expect(campanas.porUuid(oferta.idUuid)).toMatchObject({
    idsProductos: [jabon.idUuid],
    reglas: [regla(jabon.idUuid, 10), regla(cubeta.idUuid, 20)],
  })
})

// The 5 that moved over at the joining do not come back: the recovered product starts at 0 and has
// 2 after the entry, while the other keeps 10 + 5 = 15.
test('a product that was joined by mistake can be had again: it begins anew, and the other one keeps what both had', async () => {
  const servicio = obtenerServicioArticulos()
  const jabon = caja.articulo('Jabón Zote')
  const rosa = await servicio.crearArticuloLocal({ nombre: 'Zote rosa', precioVenta: 20 }, { deltaStock: 5 })
  await servicio.unirArticulos([{ queda: jabon, sobra: rosa, datos: jabon }])
  const [unido] = await servicio.eliminados()
  await servicio.recuperarArticulos([unido!])
  expect(await servicio.eliminados()).toEqual([])
  const otra = caja.articulo('Zote rosa')
  await servicio.actualizarArticuloSinConexion(otra, {}, { deltaStock: 2 })
  expect(['Jabón Zote', 'Zote rosa'].map(nombre => caja.articulo(nombre).stock)).toEqual([jabon.stock + 5, 2])
})
