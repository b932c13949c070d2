/*
 * Checks what the "add to order" action of a restock list answers and which order lines it leaves
 * behind, with scripted answers to its dialogs. Both tests build their own till, supplier list and
 * order service, so no order carries over from one to the other.
 */
import '#app/lugares'
import { expect, it } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { MODAL_COMPLETO } from '#nav/routes/rutas'
import { registrar } from '#registry'
import { ListaProveedores } from '../ListaProveedores'
import { textoYaPedido } from '../orders/puertas'
import { ServicioPedidosProveedor } from '../orders/ServicioPedidosProveedor'
import { aPedido } from './aPedido'

async function abrirPedidos() {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Foco' }, { nombre: 'Cable' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const servicio = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { alPresionar } = aPedido(([nombre, cantidad]: [string, number]) => ({
    articulo: articulo(nombre),
    cantidad,
  }))
  return {
    articulo,
    servicio,
    // Returns the action's answer first, then every order line as sorted "name quantity" text, so
    // the order of insertion doesn't matter.
    pedir: async (sugeridos: [string, number][], ...respuestas: [string, unknown?][]) => {
      // Both run together because the action waits for its dialogs: awaiting it before answering
      // them would never end.
      const [hecho] = await Promise.all([alPresionar(sugeridos), responder(...respuestas)])
      return [hecho, ...servicio.lineas.todos.map(({ nombre, cantidad }) => `${nombre} ${cantidad}`).sort()]
    },
  }
}
const enOtro: [string, unknown][] = [
  ['dialogo', 'nuevo'],
  ['dialogo', 'Lunes'],
]

it('tells whether the marked rows are on an order: who went back keeps his marks', async () => {
  const { pedir } = await abrirPedidos()
  expect(await pedir([['Foco', 3]], ['dialogo'])).toEqual([false])
  expect(await pedir([['Foco', 3]], ...enOtro)).toEqual([true, 'Foco 3'])
})

it('asks before it buys again what an open order still waits for', async () => {
  const { pedir, articulo, servicio } = await abrirPedidos()
  await pedir([['Foco', 3]], ...enOtro)
  expect([articulo('Foco'), articulo('Cable')].map(textoYaPedido)).toEqual(['Ya pedido 3', ''])
  // Refusing the question leaves the earlier order as it was.
  expect(await pedir([['Foco', 3]], [MODAL_COMPLETO, false])).toEqual([false, 'Foco 3'])
  // Two more have been sold since.
  const hoy: [string, number][] = [
    ['Foco', 5],
    ['Cable', 1],
  ]
  expect(await pedir(hoy, ['dialogo'])).toEqual([false, 'Foco 3'])
  // "resto" buys only what isn't on its way: 5 wanted less 3 ordered makes Foco 2, while Cable,
  // not ordered yet, goes in whole.
  expect(await pedir(hoy, ['dialogo', 'resto'], ...enOtro)).toEqual([true, 'Cable 1', 'Foco 2', 'Foco 3'])
  // Accepting all adds Foco 5 and Cable 1 to the three lines there were: five lines and the answer
  // make six.
  expect(await pedir(hoy, [MODAL_COMPLETO, true], ...enOtro)).toHaveLength(6)
  for (const pedido of servicio.abiertos) await servicio.cambiar(pedido, { estado: 'CANCELADO' }, {} as never)
  expect(textoYaPedido(articulo('Foco'))).toBe('')
})
