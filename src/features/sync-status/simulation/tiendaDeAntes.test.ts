/*
 * Fills a cloud with rows as another program would leave them, then opens new tills on it and
 * checks the figures they work out. The rows of FILAS are written one by one, cifras syncs a till
 * and reads stock, debts and returns from its lists, and the result is held against ESPERADAS. Ids
 * are made from names, so a row can point to another that is only written later. At the end one
 * more stock movement arrives, and both an old till and a fresh one have to count it once.
 */
import { expect, test } from 'vitest'
import { anotar } from '#cloud/filas'
import { uuidDeNombre as uuid } from '#data/database/ids'
import { type Equipo, nuevaTienda } from './equipos'

/** As somebody else's program has written them, in this order: the cloud tells how much there is after all that. */
const FILAS: [tabla: string, nombre: string, campos: Record<string, unknown>][] = [
  ['clientes', 'Ana', { nombre: 'Ana' }],
  ['proveedores', 'Frenos', { nombre: 'Frenos del Bajío' }],
  ['acreedores', 'Beto', { nombre: 'Don Beto' }],
  [
    'movimientos_deuda',
    'd1',
    { id_acreedor: uuid('Beto'), tipo: 'cargo', monto: '500', fecha: '2026-05-01' },
  ],
  ['movimientos_deuda', 'd2', { id_acreedor: uuid('Beto'), tipo: 'pago', monto: 100, fecha: '2026-05-02' }],
  [
    'compras',
    'c1',
    {
      id_proveedor: uuid('Frenos'),
      estado: 'recibida',
      a_credito: true,
      saldo: 250,
      total: 300,
      fecha_compra: '2026-05-01',
    },
  ],
  [
    'ventas',
    'v1',
    {
      folio: 'A-1',
      estado: 'cerrada',
      id_cliente: uuid('Ana'),
      total: 300,
      pago_credito: 300,
      fecha_venta: '2026-05-03T16:00:00Z',
    },
  ],
  [
    'venta_detalle',
    'v1-1',
    {
      id_venta: uuid('v1'),
      id_producto: uuid('Playera'),
      id_variante: uuid('M'),
      cantidad: 1,
      precio_unitario: 100,
      importe: 100,
    },
  ],
  [
    'venta_detalle',
    'v1-2',
    {
      id_venta: uuid('v1'),
      id_producto: uuid('Queso'),
      id_lote: uuid('lote'),
      cantidad: 2,
      precio_unitario: 100,
      importe: 200,
    },
  ],
  [
    'abonos',
    'a1',
    { id_cliente: uuid('Ana'), id_venta: uuid('v1'), importe: 120, fecha_abono: '2026-05-04T16:00:00Z' },
  ],
  [
    'devoluciones_proveedor',
    'r1',
    {
      nombre_proveedor: 'Frenos del Bajío',
      fecha: '2026-05-05',
      lineas: [
        { id_producto: uuid('Balata'), nombre: 'Balata', cantidad: 2, costo_unitario: 50 },
        { id_producto: uuid('Disco'), nombre: 'Disco', cantidad: 1, costo_unitario: 80 },
      ],
    },
  ],
  ['productos', 'Playera', { nombre: 'Playera', precio: 100, stock: 0 }],
  ['productos', 'Queso', { nombre: 'Queso', precio: 100 }],
  ['productos', 'Balata', { nombre: 'Balata', precio: 90, stock: '12,5' }],
  ['productos', 'Disco', { nombre: 'Disco', precio: 150, stock: 3 }],
  // Of this one all has come with a row of its own.
  ['productos', 'Clavo', { nombre: 'Clavo', precio: 1, stock: 40 }],
  [
    'movimientos_inventario',
    'm1',
    { id_producto: uuid('Clavo'), cantidad: 40, fecha_movimiento: '2026-05-01' },
  ],
  ['producto_variantes', 'M', { id_producto: uuid('Playera'), talla: 'M', stock: 7 }],
  ['producto_variantes', 'G', { id_producto: uuid('Playera'), talla: 'G', stock: 3 }],
  [
    'lotes',
    'lote',
    {
      id_producto: uuid('Queso'),
      costo_unitario: 60,
      cantidad_entrada: 6,
      existencia: 4,
      fecha_entrada: '2026-05-01',
    },
  ],
  [
    'crm_servicios',
    'h1',
    { titulo: 'Laptop', tipo: 'COMPUTO', ficha_computo: { marca: 'HP', tipoEquipo: 'LAPTOP' } },
  ],
  ['licencias', 'l1', { clave_producto: 'K-1', id_cliente: uuid('Ana') }],
]

/**
 * Gives a till the lists and services these checks need. The supplier list is made and registered
 * by hand, the others come as exports of their modules. The parameter of cifras takes its type
 * from this result, so what is left out here can't be used there.
 */
const traer = async () => {
  const { registrar } = await import('#registry')
  const { ListaProveedores } = await import('#features/suppliers/ListaProveedores')
  return {
    proveedores: registrar('ListaProveedores', new ListaProveedores()),
    ...(await import('#features/catalogue/ListaVariantes')),
    ...(await import('#business/goods/ListaLotes')),
    ...(await import('#features/accounts/debts/ListaAcreedores')),
    ...(await import('#features/warehouse/returns/ServicioDevoluciones')),
    ...(await import('#features/crm/ListaHojas')),
    ...(await import('#features/modules/licences/ListaLicencias')),
    ...(await import('#features/modules/licences/Licencia')),
    ...(await import('#data/ledger/revisarLibro')),
  }
}

/**
 * Reads a till's figures only after syncing and loading, and brings them into a plain shape that
 * can be compared whole. Stock is keyed by product name and sizes by talla, so two of the same
 * name would hide one another.
 */
async function cifras(equipo: Equipo & Awaited<ReturnType<typeof traer>>) {
  await equipo.sincronizar()
  await equipo.sincronizar()
  const listas = [
    equipo.obtenerListaVariantes(),
    equipo.obtenerLotes(),
    equipo.obtenerAcreedores(),
    equipo.proveedores,
  ]
  // All getters were called above, so the lists load side by side; a figure read before this could
  // come from a list that is still half empty.
  await Promise.all(listas.map(lista => lista.carga))
  await equipo.obtenerDevoluciones().lineas.carga
  // The ledger must have nothing to object to before its figures are worth comparing.
  expect(await equipo.revisarLibro()).toEqual([])
  return {
    stock: Object.fromEntries(
      equipo.buscar('ListaArticulos').todos.map(({ nombre, stock }) => [nombre, stock]),
    ),
    tallas: Object.fromEntries(
      equipo.obtenerListaVariantes().todos.map(({ talla, stock }) => [talla, stock]),
    ),
    lote: equipo.obtenerLotes().porUuid(uuid('lote'))?.existencia,
    ana: equipo.buscar('ListaClientes').porUuid(uuid('Ana'))?.deudaCliente,
    beto: equipo.obtenerAcreedores().porUuid(uuid('Beto'))?.deuda,
    frenos: equipo.proveedores.porUuid(uuid('Frenos'))?.deuda,
    devuelto: equipo
      .obtenerDevoluciones()
      .todas.map(({ totalPiezas, totalCosto }) => [totalPiezas, totalCosto]),
  }
}

/**
 * Stock as the rows state it already includes the sale and the return, so neither is taken off
 * again: sizes 7 + 3 make 10 for Playera though its own row says 0, Queso has the 4 of its lot,
 * and '12,5' is read as 12.5. Clavo stays 40, not 80, since its movement explains the same 40. Ana
 * owes 300 - 120 = 180, Beto 500 - 100 = 400, and Frenos the open 250, not the total of 300. The
 * return has 2 + 1 pieces for 2 × 50 + 80 = 180.
 */
const ESPERADAS = {
  stock: { Playera: 10, Queso: 4, Balata: 12.5, Disco: 3, Clavo: 40 },
  tallas: { M: 7, G: 3 },
  lote: 4,
  ana: 180,
  beto: 400,
  frenos: 250,
  devuelto: [[3, 180]],
}

test('a shop that was in the cloud before it had this program has all its figures at each new till, and keeps them', async () => {
  const { nube, equipo } = nuevaTienda()
  for (const [tabla, nombre, campos] of FILAS) {
    anotar(nube.almacen, 'tienda', { tabla, id: uuid(nombre), campos })
    // Each has a time of its own.
    await new Promise(seguir => setTimeout(seguir, 2))
  }
  const [mostrador, norte] = [await equipo({ traer }), await equipo({ traer })]
  // By the time norte is read below, this till has synced twice. Anything it sent up that counts
  // goods again would show there, as 80 instead of 40 for Clavo.
  expect(await cifras(mostrador)).toEqual(ESPERADAS)
  // This one finds the same before it has heard of that.
  expect(await cifras(norte)).toEqual(ESPERADAS)

  const hojas = mostrador.obtenerListaHojas()
  await hojas.carga
  // The nested ficha_computo has to arrive as flat fields: marca as computo_marca, tipoEquipo as
  // computo_tipo_equipo.
  expect(hojas.porUuid(uuid('h1'))).toMatchObject({ computo_marca: 'HP', computo_tipo_equipo: 'LAPTOP' })
  const licencias = mostrador.obtenerLicencias()
  await licencias.carga
  // The licence row holds only the customer's id; the name comes from the customer it points to.
  expect(mostrador.clienteDe(licencias.porUuid(uuid('l1'))!)).toBe('Ana')

  // Goods that come by a row of their own join them, also at a till that has never seen the shop without.
  const campos = { id_producto: uuid('Balata'), cantidad: 5, fecha_movimiento: '2026-06-01' }
  anotar(nube.almacen, 'tienda', { tabla: 'movimientos_inventario', id: uuid('m2'), campos })
  // 12.5 + 5 = 17.5 for Balata, and not a single other figure may move.
  const despues = { ...ESPERADAS, stock: { ...ESPERADAS.stock, Balata: 17.5 } }
  // The first till had its figures before the movement came, the second gets old rows and movement
  // together; both ways must lead to the same sum.
  for (const caja of [mostrador, await equipo({ traer })]) expect(await cifras(caja)).toEqual(despues)
})
