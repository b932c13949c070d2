/*
 * Checks one till against the shared notebook: two objects with the same keys are built, one read
 * from the program's own lists and ledger, the other from libreta, and a single toEqual compares
 * them. The goods come from mercancia, which fills both sides in step, and crates are read apart;
 * money, orders and customers' papers are added at the end. Tills and notebook can only agree once
 * the tills have heard of each other's work, so the month synchronises them before it compares.
 */
import { expect } from 'vitest'
import { obtenerConsignaciones } from '#business/goods/ListaConsignaciones'
import { obtenerSeries } from '#business/goods/ListaSeries'
import { existenciasPorSucursal } from '#data/ledger/existencias'
import { obtenerAhorros } from '#features/accounts/savings/ListaAhorros'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerListaHojas } from '#features/crm/ListaHojas'
import { cuentaDe } from '#features/modules/consignment/cuentaDe'
import { obtenerEncargos } from '#features/modules/counter-orders/ListaEncargos'
import { obtenerNotas } from '#features/modules/dispatch/ListaNotas'
import { obtenerApartados } from '#features/modules/layaway/ListaApartados'
import { porLlegar } from '#features/suppliers/orders/PedidoProveedor'
import { saldosEnvasesDe } from '#features/warehouse/containers/envases'
import { buscar } from '#registry'
import { centavos } from './Libreta'
import type { Puesto } from './Puesto'
import { CLASES, CLIENTES, type Clase, PROVEEDORES, TODAS } from './surtido'

/**
 * Lists become objects keyed by id, so the order in which either side holds its records doesn't
 * count. A repeated id would collapse into one entry.
 */
const nombrar = <T>(pares: readonly (readonly [string, T])[]) =>
  Object.fromEntries([...pares].sort(([una], [otra]) => (una < otra ? -1 : 1)))

/** Each shelf, batch and number, in each branch. */
async function mercancia({ articulo, varianteDe, sucursales, sucursal: aqui, libreta }: Puesto) {
  // Stock of all branches is fetched once for articles, variants and batches; each answer is a
  // function of id and branch, which the loops below can call without waiting.
  const [deArticulo, deTalla, deLote] = await Promise.all([
    existenciasPorSucursal(TODAS.map(clase => articulo(clase).idUuid)),
    existenciasPorSucursal(
      obtenerListaVariantes().todos.map(({ idUuid }) => idUuid),
      'variante',
    ),
    existenciasPorSucursal(
      libreta.lotes.map(({ id }) => id),
      'lote',
    ),
  ])
  const dicho: Record<string, unknown> = {}
  const anotado: Record<string, unknown> = {}
  for (const sucursal of sucursales) {
    for (const clase of TODAS) {
      const { tallas } = CLASES[clase]
      const suyas = tallas.map(talla => libreta.existencia(clase, talla, sucursal))
      // The article's whole stock comes first, then one number for each size. A branch with 3
      // PLAYERA in M and 4 in G gives [7, 3, 4]; CLAVO has no size, so 5 of them give just [5].
      dicho[`${clase} ${sucursal}`] = [
        deArticulo(articulo(clase).idUuid, sucursal),
        ...tallas.flatMap(talla => (talla ? deTalla(varianteDe(clase, talla)!.idUuid, sucursal) : [])),
      ]
      // The notebook counts by size only, so the total is summed here, and sizes follow only where
      // the class has them, or the two arrays would differ in length.
      anotado[`${clase} ${sucursal}`] = [
        suyas.reduce((suma, una) => suma + una, 0),
        ...(tallas[0] ? suyas : []),
      ]
    }
    // Both sides walk libreta.lotes, so the batches line up without sorting; class and size merely
    // make a difference readable.
    dicho[`lotes ${sucursal}`] = libreta.lotes.map(({ id, clase, talla }) => [
      clase,
      talla,
      deLote(id, sucursal),
    ])
    // A batch that has no entry for this branch counts as none there.
    anotado[`lotes ${sucursal}`] = libreta.lotes.map(({ en, clase, talla }) => [
      clase,
      talla,
      en.get(sucursal) ?? 0,
    ])
    // Serial numbers are sorted on both sides, as only which ones are there matters.
    dicho[`series ${sucursal}`] = obtenerSeries()
      .enSucursal(articulo('TALADRO'), sucursal)
      .map(({ serie }) => serie)
      .sort()
    anotado[`series ${sucursal}`] = libreta.seriesEn(sucursal).sort()
  }
  // What its screens say of the branch where it stands.
  const enLista = (clase: Clase, talla: string) => (varianteDe(clase, talla) ?? articulo(clase)).stock
  const estantes = TODAS.flatMap(clase => CLASES[clase].tallas.map(talla => ({ clase, talla })))
  // Here stock is the plain property of the variant, or of the article where there is none, and is
  // held against the notebook's count for the till's current branch alone.
  dicho.lista = estantes.map(({ clase, talla }) => `${clase} ${talla} ${enLista(clase, talla)}`)
  anotado.lista = estantes.map(
    ({ clase, talla }) => `${clase} ${talla} ${libreta.existencia(clase, talla, aqui)}`,
  )
  return { dicho, anotado }
}

/** As the notebook calls them. */
const ESTADOS: Partial<Record<string, string>> = {
  solicitado: 'abierto',
  recibido: 'abierto',
  pendiente: 'abierto',
  ABIERTA: 'abierto',
  cobrada: 'entregado',
  CERRADA: 'entregado',
}

/** Who has how many of whose crates. */
async function envasesDe(p: Puesto) {
  const partes = [
    ...CLIENTES.map(nombre => [nombre, 'id_cliente', p.cliente(nombre)] as const),
    ...PROVEEDORES.map(nombre => [nombre, 'id_proveedor', p.proveedor(nombre)] as const),
  ]
  const suyos = []
  for (const [nombre, columna, { idUuid: id }] of partes) {
    // Somebody without any crate movement may yield no row, which then counts as zero crates and
    // zero deposit.
    const [{ cantidad, deposito } = { cantidad: 0, deposito: 0 }] = await saldosEnvasesDe({ columna, id })
    suyos.push([nombre, { cantidad, deposito }] as const)
  }
  return Object.fromEntries(suyos)
}

/** What a till says of all that was done, and what the notebook does. */
export async function compararLibreta(p: Puesto, donde: string) {
  const { libreta } = p
  const { dicho, anotado } = await mercancia(p)
  const { total } = buscar('ServicioCaja').cuentas(new Date())
  const pedidos = buscar('ServicioPedidosProveedor')
  // The lists are read synchronously from here on, so what they load must have arrived first.
  await Promise.all([obtenerConsignaciones().carga, obtenerApartados().carga, pedidos.carga])
  // Four kinds of papers share one map in the notebook. Their states are put into its words, so
  // 'cobrada' becomes 'entregado', and a state that ESTADOS doesn't list stays as it is.
  const encargados = [
    ...obtenerApartados().todos,
    ...obtenerEncargos().todos,
    ...obtenerNotas().todos,
    ...obtenerListaHojas().todos,
  ].map(({ idUuid, estado }) => [idUuid, ESTADOS[estado] ?? estado] as const)
  const netos = []
  for (const consignacion of obtenerConsignaciones().todos)
    netos.push([consignacion.idUuid, (await cuentaDe(consignacion)).neto] as const)
  // What is still to come is compared line by line: 9 ordered and 4 received leave 5, and more
  // received than ordered leaves 0. A producer who was paid is compared by the amount fixed then,
  // others by netoDe. Tills count from 0, hence the + 1 in the message.
  expect(
    {
      ...dicho,
      cajon: centavos(total.pendiente + total.reserva),
      deben: CLIENTES.map(nombre => centavos(p.cliente(nombre).deudaCliente)),
      aFavor: CLIENTES.map(nombre => centavos(p.cliente(nombre).saldoFavor)),
      envases: await envasesDe(p),
      ahorros: obtenerAhorros().todos.reduce((suma, { saldo }) => suma + saldo, 0),
      debemos: PROVEEDORES.map(nombre => centavos(p.proveedor(nombre).deuda)),
      apartados: nombrar(encargados),
      porLlegar: nombrar(
        pedidos.pedidos.todos.map(pedido => [pedido.idUuid, pedidos.lineasDe(pedido).map(porLlegar).sort()]),
      ),
      productores: nombrar(netos),
    },
    `${donde}, till ${p.caja + 1}`,
  ).toEqual({
    ...anotado,
    cajon: libreta.cajones[p.caja],
    deben: CLIENTES.map(nombre => libreta.deben[nombre]),
    aFavor: CLIENTES.map(nombre => libreta.aFavor[nombre]),
    envases: libreta.envases,
    ahorros: libreta.ahorros[p.caja],
    debemos: PROVEEDORES.map(nombre => libreta.debemos[nombre]),
    apartados: nombrar([...libreta.apartados].map(([uuid, { estado }]) => [uuid, estado])),
    porLlegar: nombrar(
      [...libreta.pedidos].map(([uuid, pedidas]) => [
        uuid,
        pedidas.map(({ cantidad, recibida }) => Math.max(0, cantidad - recibida)).sort(),
      ]),
    ),
    productores: nombrar(
      [...libreta.consignaciones].map(([uuid, suya]) => [uuid, suya.pagado ?? libreta.netoDe(uuid)]),
    ),
  })
}
