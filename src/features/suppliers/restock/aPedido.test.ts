import { expect, it } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { ListaProveedores } from '../ListaProveedores'
import { ServicioPedidosProveedor } from '../orders/ServicioPedidosProveedor'
import { aPedido } from './aPedido'

it('tells whether the marked rows are on an order: who went back keeps his marks', async () => {
  const { articulo } = await abrirCaja({ articulos: [{ nombre: 'Foco' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const { lineas } = registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
  const { alPresionar } = aPedido((cantidad: number) => ({ articulo: articulo('Foco'), cantidad }))
  const pedir = async (...respuestas: unknown[]) => {
    const dichas = respuestas.map((una): [string, unknown] => ['dialogo', una])
    const [hecho] = await Promise.all([alPresionar([3]), responder(...dichas)])
    return [hecho, lineas.todos.length]
  }
  expect(await pedir(undefined)).toEqual([false, 0])
  expect(await pedir('nuevo', 'Lunes')).toEqual([true, 1])
})
