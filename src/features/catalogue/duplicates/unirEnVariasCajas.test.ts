/*
 * Simulates several tills of one shop and checks that joining products keeps the stock right while
 * tills lose their line and come back. The first test plays random steps, keeps its own tally of
 * pieces by branch, joins whatever is left into one product and compares every till with the
 * tally. The second follows the sizes, batches and serial numbers of a receipt entered offline for
 * products that another till joins meanwhile. Tills share nothing until they synchronise, so alDia
 * has to run before any comparison.
 */
import { expect, test, vi } from 'vitest'
import { Azar } from '#bench/Azar'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

/** `PASOS=200 SEMILLAS=7,8 npx vitest run unirEnVariasCajas` makes them others, with more to do. */
const PASOS = Number(process.env.PASOS ?? 40)
const SEMILLAS = (process.env.SEMILLAS ?? '1,2').split(',').map(Number)
/**
 * The cast to never lets an empty object pass as the permission argument of crearIngreso and
 * cancelarIngreso.
 */
const permiso = {} as never

/**
 * What this returns becomes part of each Caja, which is why the tests call the exports of these
 * modules on the till itself. The imports run when a device calls this, not when the test file
 * loads.
 */
const traer = async () => {
  const { registrar } = await import('#registry')
  const { ListaSucursales } = await import('#data/settings/ListaSucursales')
  const { ListaProveedores } = await import('#features/suppliers/ListaProveedores')
  const sucursales = registrar('ListaSucursales', new ListaSucursales())
  registrar('ListaProveedores', new ListaProveedores())
  // The tests read sucursales.aqui and add a branch, so the list has to be loaded before the
  // device is handed out.
  await sucursales.carga
  return {
    sucursales,
    ...(await import('#business/document/LineaDocumento')),
    ...(await import('#business/goods/ListaLotes')),
    ...(await import('#data/database/ids')),
    ...(await import('#business/goods/ListaSeries')),
    ...(await import('#data/ledger/existencias')),
    ...(await import('#data/ledger/leerLibro')),
    ...(await import('#data/ledger/revisarLibro')),
    ...(await import('../ListaVariantes')),
    ...(await import('../ServicioArticulos')),
    ...(await import('#features/warehouse/registrarAjusteStock')),
    ...(await import('#features/warehouse/receipts/ServicioIngresos')),
  }
}

async function abrirTienda(cuantas: number) {
  const tienda = nuevaTienda()
  const abrir = () => tienda.equipo({ traer, modulos: { variantes: true, lotes: true } })
  const cajas = [await abrir()]
  while (cajas.length < cuantas) cajas.push(await abrir())
  const alDia = async () => {
    for (const caja of cajas) caja.linea.sinRed = false
    // One round is not enough: what the third till sends in round one reaches the first in round
    // two, and whatever the first adds because of it needs another round to get back.
    for (const caja of [...cajas, ...cajas, ...cajas]) await caja.sincronizar()
  }
  return { cajas, alDia }
}
type Caja = Awaited<ReturnType<typeof abrirTienda>>['cajas'][number]

async function vender(
  { buscar, leerLineaDocumento, nuevoUuid }: Caja,
  { idArticulo, nombre }: ReturnType<Caja['articulo']>,
  cantidad: number,
) {
  // Every piece costs 100 and there is no VAT, so 3 pieces make a subtotal and a total of 300.
  const total = cantidad * 100
  const venta = await buscar('ServicioVentas').crearVenta({
    uuid: nuevoUuid(),
    lineas: [leerLineaDocumento({ idArticulo, nombre, cantidad, precio: 100 })],
    totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: false,
  })
  return venta.idUuid
}

/**
 * Finds both products by name in the catalogue of this till, so the caller has to use names that
 * this till knows, with the older product first.
 */
const unir = ({ articulo, obtenerServicioArticulos }: Caja, quedaDe: string, sobraDe: string) => {
  const [queda, sobra] = [articulo(quedaDe), articulo(sobraDe)]
  return obtenerServicioArticulos().unirArticulos([{ queda, sobra, datos: queda }])
}

test.each(SEMILLAS)(
  'whatever tills without a line do with products that others join meanwhile, no piece is lost or counted twice (%i)',
  async semilla => {
    const azar = new Azar(semilla)
    const { cajas, alDia } = await abrirTienda(3)
    const [primera] = cajas as [Caja, Caja, Caja]
    const { idUuid: norte } = await primera.sucursales.guardar(
      primera.sucursales.nuevo({ nombre: 'Norte', activa: true }),
    )
    const nombres = ['A', 'B', 'C', 'D', 'E']
    for (const nombre of nombres) await primera.crearArticulo(nombre, 100)
    const uuids = nombres.map(nombre => primera.articulo(nombre).idUuid)
    // Every till needs the five products before the first one loses its line.
    await alDia()
    // The third till works in the new branch, which starts with nothing, so its sales can take the
    // stock below zero.
    cajas[2]!.buscar('PreferenciasApp').cambiar({ sucursalOperativa: norte })
    // matriz is declared on the next line; that works because lugar is first called inside the
    // loop.
    const lugar = (caja: Caja) => (caja === cajas[2] ? norte : matriz)
    const matriz = primera.sucursales.aqui.idUuid
    // What the stock has to be in the end, by branch and whatever the product: five products with
    // 50 pieces each make 250. Joins leave it alone, since they only move pieces from one product
    // to another.
    const hay = new Map([
      [matriz, 50 * nombres.length],
      [norte, 0],
    ])
    const mover = (donde: string, piezas: number) => hay.set(donde, hay.get(donde)! + piezas)
    const ventas: { uuid: string; piezas: number; donde: string }[] = []
    // Becomes the message of the stock comparison, so a failure shows the steps that led to it.
    const hecho: string[] = []

    for (let paso = 0; paso < PASOS; paso++) {
      const caja = azar.uno(cajas)
      const quien = `caja ${cajas.indexOf(caja) + 1}`
      // The catalogue as this till sees it: without a line it may still offer a product that
      // another till has joined already.
      const vivos = caja.buscar('ListaArticulos').todos
      const articulo = azar.uno(vivos)
      const piezas = azar.entero(1, 4)
      // Repeated entries are weights: a sale comes up in 2 of 10 draws, a cancellation in 1. A
      // join drawn with only two products left does nothing.
      const que = azar.uno([
        'vender',
        'vender',
        'ajustar',
        'ajustar',
        'cancelar',
        'crear',
        'unir',
        'unir',
        'red',
        'red',
      ])
      hecho.push(`${quien} ${que} ${articulo.nombre} ${piezas}`)
      if (que === 'vender') {
        ventas.push({ uuid: await vender(caja, articulo, piezas), piezas, donde: lugar(caja) })
        mover(lugar(caja), -piezas)
      } else if (que === 'ajustar') {
        const delta = azar.uno([piezas, -piezas])
        await caja.registrarAjusteStock([{ articulo, delta }], 'CORRECCION')
        mover(lugar(caja), delta)
      } else if (que === 'cancelar') {
        // Only a sale that this till has heard of can be cancelled here; without one the step is
        // skipped.
        const venta = ventas.find(({ uuid }) => caja.ventas.porUuid(uuid))
        if (!venta) continue
        // Taken off the list so that no later step cancels it a second time.
        ventas.splice(ventas.indexOf(venta), 1)
        await caja.cancelar(venta.uuid)
        // The pieces go back to the branch that sold them, not to the one of the till that
        // cancels.
        mover(venta.donde, venta.piezas)
      } else if (que === 'crear') {
        uuids.push((await caja.crearArticulo(`N${paso}`, 100)).idUuid)
        mover(lugar(caja), 50)
      } else if (que === 'unir' && vivos.length > 2) {
        // Whichever till decides, the older one stays.
        const [queda, sobra] = [articulo, azar.uno(vivos.filter(uno => uno !== articulo))].sort((a, b) =>
          a.idUuid < b.idUuid ? -1 : 1,
        )
        // Names are enough to tell products apart: A to E and N with the number of the step are
        // each given once, and a join keeps the name of the one that stays.
        await unir(caja, queda!.nombre, sobra!.nombre)
      } else if (que === 'red') {
        caja.linea.sinRed = !caja.linea.sinRed
        if (!caja.linea.sinRed) await caja.sincronizar()
      }
    }
    await alDia()
    // Joins the two oldest until one is left. With three products it joins the second to the
    // first, then the third, and a last pass finds a single one, joins nothing and ends the loop.
    for (let quedan = uuids; quedan.length > 1; ) {
      quedan = primera.buscar('ListaArticulos').todos.map(({ idUuid }) => idUuid)
      const [queda, sobra] = quedan.sort().map(uuid => primera.buscar('ListaArticulos').porUuid(uuid)!.nombre)
      if (sobra) await unir(primera, queda!, sobra)
    }
    await alDia()

    for (const caja of cajas) {
      const [unico, ...otros] = caja.buscar('ListaArticulos').todos
      expect(otros).toEqual([])
      const en = await caja.existenciasPorSucursal(uuids)
      const donde = [matriz, norte]
      const suyo = donde.map(sucursal => en(unico!.idUuid, sucursal))
      expect(suyo, hecho.join('\n')).toEqual(donde.map(sucursal => hay.get(sucursal)))
      // The stock on the product is that of the till's own branch, while the last balance of its
      // history below covers both branches.
      expect(unico!.stock).toBe(hay.get(lugar(caja)))
      expect((await caja.leerKardex(unico!.idUuid)).at(-1)?.saldo).toBe(suyo[0]! + suyo[1]!)
      // Counted over every product there ever was, the sum must still be that of the survivor: the
      // joined ones may not hold pieces beside it.
      expect(uuids.reduce((suma, uuid) => suma + en(uuid, matriz) + en(uuid, norte), 0)).toBe(
        suyo[0]! + suyo[1]!,
      )
      expect(await caja.revisarLibro()).toEqual([])
    }
  },
)

test('sizes, batches and numbers that come to a joined product belong to the one that stayed', async () => {
  const { cajas, alDia } = await abrirTienda(2)
  const [oficina, bodega] = cajas as [Caja, Caja]
  const servicio = oficina.obtenerServicioArticulos()
  // Two pairs: perishable products with serial numbers, and products that each have a size M of
  // their own.
  for (const nombre of ['CREMA', 'CREMA 2'])
    await servicio.crearArticuloLocal({ nombre, perecedero: true, controlaSerie: true })
  for (const nombre of ['PLAYERA', 'PLAYERA 2']) {
    const { idUuid } = await servicio.crearArticuloLocal({ nombre })
    const tallas = oficina.obtenerListaVariantes()
    await tallas.guardar(tallas.nuevo({ idProducto: idUuid, talla: 'M' }))
  }
  await alDia()

  // From here on the receipt of this till and the joins of the other one know nothing of each
  // other until alDia.
  bodega.linea.sinRed = true
  const tallas = bodega.obtenerListaVariantes()
  // deArticulo is asked for the size right below, so the sizes have to be loaded first.
  await tallas.carga
  const playera = bodega.articulo('PLAYERA 2')
  const datos = { referencia: '', observaciones: '', folioProveedor: '', uuidCfdi: '', idProveedor: '' }
  const ingreso = await bodega.obtenerIngresos().crearIngreso(
    {
      ...datos,
      conIva: true,
      aCredito: false,
      lineas: [
        { articulo: bodega.articulo('CREMA 2'), cantidad: 2, costo: 10, nota: '', series: ['S-1', 'S-2'] },
        {
          articulo: playera,
          cantidad: 5,
          costo: 10,
          nota: '',
          variante: tallas.deArticulo(playera.idUuid)[0],
        },
      ],
    },
    permiso,
  )
  await unir(oficina, 'CREMA', 'CREMA 2')
  await unir(oficina, 'PLAYERA', 'PLAYERA 2')
  await alDia()

  // Looks only at the products that stayed; the receipt named the other two, so whatever shows up
  // here has come over.
  const estado = async (caja: Caja) => {
    const [crema, playera] = [caja.articulo('CREMA'), caja.articulo('PLAYERA')]
    await Promise.all([
      caja.obtenerLotes().carga,
      caja.obtenerSeries().carga,
      caja.obtenerListaVariantes().carga,
    ])
    return {
      stock: [crema.stock, playera.stock],
      lotes: caja
        .obtenerLotes()
        .quedan(crema)
        .map(({ existencia }) => existencia),
      series: caja
        .obtenerSeries()
        .enAlmacen(crema)
        .map(({ serie }) => serie)
        .sort(),
      tallas: caja
        .obtenerListaVariantes()
        .deArticulo(playera.idUuid)
        .map(({ talla, stock }) => [talla, stock]),
    }
  }
  for (const caja of cajas)
    expect(await estado(caja)).toEqual({
      stock: [2, 5],
      lotes: [2],
      series: ['S-1', 'S-2'],
      tallas: [['M', 5]],
    })
  // The receipt still names the joined products, yet its pieces have to leave the ones that
  // stayed. Size M remains, with 0.
  await oficina.obtenerIngresos().cancelarIngreso(ingreso, permiso)
  await alDia()
  for (const caja of cajas)
    expect(await estado(caja)).toEqual({ stock: [0, 0], lotes: [], series: [], tallas: [['M', 0]] })
})
