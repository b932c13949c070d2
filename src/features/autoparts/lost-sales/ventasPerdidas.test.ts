/*
 * Runs the actions on lost sales against a till opened anew for each test: copying the pending
 * ones, putting them on a supplier order, and deleting with a way back. The sales go in through
 * anotarVentaPerdida and are then looked up by the words asked for, so each test uses different
 * words for each sale.
 */
import { beforeEach, expect, test } from 'vitest'
import { obtenerServicioArticulos } from '#features/catalogue/ServicioArticulos'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { ServicioPedidosProveedor } from '#features/suppliers/orders/ServicioPedidosProveedor'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { anotarVentaPerdida, obtenerVentasPerdidas } from '../ListaVentasPerdidas'
import { copiarPendientesParaPedido, eliminarVentas, marcarVentas, pedirVentas } from './ventasPerdidas'

let tienda: Awaited<ReturnType<typeof abrirCaja>>
/**
 * Keyed by the words asked for: two sales with the same words would show as one.
 */
const estados = () =>
  Object.fromEntries(obtenerVentasPerdidas().todos.map(({ consulta, estado }) => [consulta, estado]))
const venta = (consulta: string) => obtenerVentasPerdidas().todos.find(una => una.consulta === consulta)!

beforeEach(async () => {
  tienda = await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: [{ nombre: 'Marcha' }, { nombre: 'Marcha bis' }],
  })
  registrar('ListaProveedores', new ListaProveedores())
  // The order test looks this service up by its name to read the lines written.
  registrar('ServicioPedidosProveedor', new ServicioPedidosProveedor())
})

test('what was asked for is copied, the last one first, as long as nobody has seen to it', async () => {
  const copiado: string[] = []
  // Stands in for the clipboard, so that the copied text can be compared. With nothing pending it
  // must not be called at all.
  plataforma().sistema.copiar = async texto => void copiado.push(texto)
  await copiarPendientesParaPedido()
  expect(copiado).toEqual([])
  expect(await pedirVentas()).toBe(false)
  expect(ultimoAviso()).toContain('No hay pendientes por pedir')
  // Noted twice at once with the same words and date, it has to come out as a single line.
  const cofre = { consulta: 'cofre chevy', fecha: new Date(2026, 0, 1) }
  // A nervous finger.
  await Promise.all([anotarVentaPerdida(cofre), anotarVentaPerdida(cofre)])
  await anotarVentaPerdida({
    consulta: 'marcha',
    vehiculoResumen: 'NISSAN TSURU',
    numeroParte: 'm-1',
    fecha: new Date(2026, 0, 2),
  })
  await anotarVentaPerdida({ consulta: 'faro' })
  await marcarVentas([venta('faro')], 'perdida_resuelta')
  await copiarPendientesParaPedido()
  // By date and not by order of noting: January 2 comes before January 1. The part number went in
  // as "m-1" and is expected in capitals, and the resolved "faro" is left out.
  expect(copiado).toEqual([
    'Faltantes / Ventas perdidas pendientes:\n- marcha (NISSAN TSURU) #M-1\n- cofre chevy',
  ])
})

test('what the shop carries goes on a supplier order, as often as it was asked for', async () => {
  const [articulo, otra] = [tienda.articulo('Marcha'), tienda.articulo('Marcha bis')]
  await anotarVentaPerdida({ consulta: 'marcha', idProducto: articulo.idUuid })
  // The same part was in the catalogue twice then.
  await anotarVentaPerdida({ consulta: 'arranque', idProducto: otra.idUuid })
  // The second sale was noted with the id of the record that now goes. It has to lead to the one
  // that stays, so both count for one article: 1 + 1 = 2 on a single line.
  await obtenerServicioArticulos().unirArticulos([{ queda: articulo, sobra: otra, datos: articulo }])
  await anotarVentaPerdida({ consulta: 'cofre' })
  // Not awaited yet: it waits for the dialogs that the next line answers.
  const pedidas = pedirVentas()
  await responder(['dialogo', 'nuevo'], ['dialogo', 'Semana'])
  expect(await pedidas).toBe(true)
  const { lineas } = buscar('ServicioPedidosProveedor')
  expect(lineas.todos.map(({ nombre, cantidad }) => [nombre, cantidad])).toEqual([['Marcha', 2]])
  expect(estados()).toEqual({ marcha: 'perdida_pedida', arranque: 'perdida_pedida', cofre: 'perdida' })
  // The other one isn't in the catalogue: nothing is asked, and nothing marked.
  expect(await pedirVentas()).toBe(false)
  expect(ultimoAviso()).toContain('Copia la lista')
})

test('what was deleted can be had back', async () => {
  await anotarVentaPerdida({ consulta: 'cofre', nombreCliente: 'Ana' })
  const antes = venta('cofre')
  await eliminarVentas([antes])
  expect(estados()).toEqual({})
  await avisos.banner!.accion!.alPresionar()
  // All comes back as it was except the id, which is new.
  expect(venta('cofre')).toEqual({ ...antes, idUuid: expect.any(String) })
})
