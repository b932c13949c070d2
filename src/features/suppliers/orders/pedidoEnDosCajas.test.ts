/*
 * Plays two tills of one shop that each receive part of the same supplier order before they hear
 * of each other, and checks that both end up with the order complete. abrirTienda sets up the
 * tills and a way to synchronise them; recibir makes the order's share of a receipt and registers
 * it on one till. The test then reopens the order and cancels a receipt, so its steps build on one
 * another and can't be reordered.
 */
import { expect, test, vi } from 'vitest'
import { nuevaTienda } from '#features/sync-status/simulation/equipos'

// Each device brings the whole program along.
vi.setConfig({ testTimeout: 300_000 })

async function abrirTienda() {
  const tienda = nuevaTienda()
  const traer = async () => {
    const { registrar } = await import('#registry')
    const { ListaProveedores } = await import('../ListaProveedores')
    const { ServicioPedidosProveedor } = await import('./ServicioPedidosProveedor')
    registrar('ListaProveedores', new ListaProveedores())
    return {
      pedidos: registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor()),
      ...(await import('#data/database/ids')),
      ...(await import('#data/sync/operaciones')),
      ...(await import('./PedidoProveedor')),
      ...(await import('./puertas')),
    }
  }
  const cajas = [await tienda.equipo({ traer }), await tienda.equipo({ traer })] as const
  const alDia = async () => {
    // Two rounds, because the first till synchronises before the second has sent anything, and
    // needs another turn to fetch it.
    for (const caja of [...cajas, ...cajas]) await caja.sincronizar()
  }
  return { cajas, alDia }
}
type Caja = Awaited<ReturnType<typeof abrirTienda>>['cajas'][number]

async function recibir(caja: Caja, pedido: string, llegan: Record<string, number>) {
  const idIngreso = caja.nuevoUuid()
  const lineas = Object.entries(llegan).map(([nombre, cantidad]) => ({
    idArticulo: caja.articulo(nombre).idArticulo,
    cantidad,
  }))
  // Undefined where the till doesn't know the order; spread below, that adds nothing to the
  // operation.
  const parte = await caja.recepcionDePedido(pedido, idIngreso, lineas)
  await caja.registrarOperacion({ tipo: 'ingreso.crear', descripcion: 'Ingreso', ...parte })
  return { idPedido: pedido, idUuid: idIngreso }
}

test.each<Record<'una' | 'otra', Record<string, number>> & { que: string }>([
  { que: 'each another product', una: { CLAVO: 6 }, otra: { CABLE: 2 } },
  // Both gave what they had to the first of the two lines that ask for it.
  { que: 'half of two lines with one product', una: { CLAVO: 3, CABLE: 2 }, otra: { CLAVO: 3 } },
])('two tills that receive $que without a line end the order together', async ({ una, otra }) => {
  const { cajas, alDia } = await abrirTienda()
  const [oficina, bodega] = cajas
  for (const nombre of ['CLAVO', 'CABLE']) await oficina.crearArticulo(nombre, 10)
  const [clavo, cable] = [oficina.articulo('CLAVO'), oficina.articulo('CABLE')]
  const permiso = {} as never
  const { idUuid } = await oficina.pedidos.crear('', [{ articulo: clavo, cantidad: 3 }], permiso)
  const pedidoEn = (caja: Caja) => caja.pedidos.pedidos.porUuid(idUuid)!
  // With the three nails from crear the order now waits for 3 and 3 CLAVO and, as 3 - 1, for 2
  // CABLE: 8 pieces, which both cases bring in full.
  const suyas = [clavo, cable].map((articulo, i) => ({
    ...oficina.pedidos.lineaNueva(pedidoEn(oficina), articulo),
    cantidad: 3 - i,
  }))
  await oficina.pedidos.guardarLineas(pedidoEn(oficina), suyas, [], permiso)
  await alDia()
  await Promise.all(cajas.map(caja => caja.pedidos.carga))

  const primera = await recibir(oficina, idUuid, una)
  await recibir(bodega, idUuid, otra)
  const como = (caja: Caja) => [
    pedidoEn(caja).estado,
    ...caja.pedidos.lineasDe({ idUuid }).map(linea => [caja.porLlegar(linea), linea.marcado]),
  ]
  expect(cajas.map(caja => pedidoEn(caja).estado)).toEqual(['ABIERTO', 'ABIERTO'])
  await alDia()
  const completo = ['COMPLETADO', [0, true], [0, true], [0, true]]
  await expect.poll(() => cajas.map(como), { timeout: 10_000 }).toEqual([completo, completo])

  // Who opens it again to add something finds it open.
  await alDia()
  await bodega.pedidos.cambiar(pedidoEn(bodega), { estado: 'ABIERTO' }, permiso)
  await alDia()
  // Its lines are still all received and ticked, so anything that ends complete orders gets time
  // to run before the state is checked.
  await new Promise(seguir => setTimeout(seguir, 700))
  expect(cajas.map(caja => pedidoEn(caja).estado)).toEqual(['ABIERTO', 'ABIERTO'])

  // The other till cancels what the office received, and names the receipt without passing any of
  // its lines.
  const parte = await bodega.recepcionCancelada(primera, [])
  await bodega.registrarOperacion({ tipo: 'ingreso.cancelar', descripcion: 'Ingreso', ...parte })
  await alDia()
  for (const caja of cajas) {
    const faltan = caja.pedidos.lineasDe({ idUuid }).filter(linea => caja.porLlegar(linea) > 0)
    // every is true of an empty list, so the next check would prove nothing without this one.
    expect(faltan.length).toBeGreaterThan(0)
    expect(faltan.every(({ marcado }) => !marcado)).toBe(true)
  }
})
