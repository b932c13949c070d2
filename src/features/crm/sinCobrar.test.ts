/*
 * Takes materials through the end of a sheet at a till opened for each test: charged while more
 * arrives, closed without a sale, and closed by a technician for the office to charge. The steps
 * go through the same lists, dialogs and till actions that the app has, and then sinCobrar is
 * asked what is left, in two tests the reminder as well. An action that opens a dialog is started
 * first, answered by responder, and only then awaited.
 */
import { expect, test, vi } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { cobrarEncargo } from '#features/pos/puertas'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { materialesDe, obtenerListaHojas, obtenerMaterialesHoja } from './ListaHojas'
import { cerrarHoja, cobrarHoja } from './sheet/accionesHoja'
import { recordatorioSinCobrar } from './sheets/recordatorioSinCobrar'
import { materialesPorCobrar, pasarAOtraHoja, sinCobrar, textoMateriales } from './sinCobrar'

test('what reaches a sheet after it was charged is told, and can be charged on another one', async () => {
  const { caja } = await abrirCaja({ modulos: { hojas_trabajo: true } })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const { idUuid: id } = await hojas.guardar(hojas.nuevo({ titulo: 'Instalar' }))
  const usar = (descripcion: string, cantidad: number) =>
    materiales.guardar(materiales.nuevo({ hoja: id, descripcion, cantidad, precio: 116 }))
  const cable = await usar('Cable', 2)
  await cobrarEncargo({
    encargo: { tipo: 'hoja', id, titulo: 'Hoja de Ana' },
    lineas: materialesPorCobrar(id),
  })
  // Not awaited yet: the sale has to stand at the payment dialog, its lines already taken, when
  // the next material arrives.
  const venta = caja.cobrarVenta()
  await vi.waitUntil(() => navegador.tope?.nombre === 'forma-de-pago')
  // It arrives while the customer pays.
  await usar('Conector', 1)
  await responder(['forma-de-pago', EN_EFECTIVO])
  await venta
  // The sale took the 2 × Cable that were there when it began; the connector came later and is all
  // that is left.
  expect(textoMateriales(sinCobrar(hojas.porUuid(id)!))).toBe('1 × Conector')
  await materiales.guardar({ ...cable, cantidad: 5 }, cable)
  // 5 on the sheet less the 2 that were charged leaves 3; of the connector nothing was charged, so
  // it stays whole.
  expect(textoMateriales(sinCobrar(hojas.porUuid(id)!))).toBe('3 × Cable, 1 × Conector')
  expect(await recordatorioSinCobrar(new Date())).toMatchObject([{ ruta: `/crm-servicio-detalle?id=${id}` }])

  // The cable is split, as 2 of its 5 are paid: those stay, and a new material of 3 goes to the
  // other sheet. The connector has no paid part and moves as it is.
  const otra = (await pasarAOtraHoja(hojas.porUuid(id)!))!
  // After the first move nothing unpaid is left, so no second sheet is made.
  expect(await pasarAOtraHoja(hojas.porUuid(id)!)).toBeUndefined()
  // The two lookaheads accept the moved materials in either order.
  expect([materialesDe(id), materialesDe(otra.idUuid)].map(textoMateriales)).toEqual([
    '2 × Cable',
    expect.stringMatching(/^(?=.*3 × Cable)(?=.*1 × Conector)/),
  ])
  expect(await recordatorioSinCobrar(new Date())).toEqual([])
})

test('what reaches a sheet that was closed without a sale is told, too, until it is open again', async () => {
  await abrirCaja({ modulos: { hojas_trabajo: true } })
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const abierta = await hojas.guardar(hojas.nuevo({ titulo: 'Revisar' }))
  const usar = (descripcion: string) =>
    materiales.guardar(materiales.nuevo({ hoja: abierta.idUuid, descripcion, cantidad: 1, precio: 116 }))
  await usar('Cable')
  const cerrada = cerrarHoja(abierta)
  await responder(['dialogo', 'cerrar'])
  await cerrada
  const hoja = hojas.porUuid(abierta.idUuid)!
  // The cable was there at closing, so it is subtracted in full.
  expect(sinCobrar(hoja)).toEqual([])
  await usar('Conector')
  // hoja was read before the connector came. That is enough, since sinCobrar looks up the
  // materials by id at each call.
  expect(textoMateriales(sinCobrar(hoja))).toBe('1 × Conector')
  // While a sheet is open there is no closing to compare with, and nothing counts as late.
  expect(sinCobrar({ ...hoja, estado: 'ABIERTA' })).toEqual([])
})

test('what a technician used waits for the office once he has closed the sheet, and is charged on it', async () => {
  const { caja, ventas } = await abrirCaja({ modulos: { hojas_trabajo: true } })
  registrar('EstadoPestanasVentas', { irAPestanaShell: () => {} } as never)
  const [hojas, materiales] = [obtenerListaHojas(), obtenerMaterialesHoja()]
  await Promise.all([hojas.carga, materiales.carga])
  const { idUuid: id } = await hojas.guardar(hojas.nuevo({ titulo: 'Cambiar chapa' }))
  await materiales.guardar(materiales.nuevo({ hoja: id, descripcion: 'Chapa', cantidad: 1, precio: 116 }))
  const rol = buscar('RolActual')
  // Kept so that the test can go back to the office's rights after the technician's part.
  const { perfil } = rol
  rol.fijarRol('TECNICO')
  const cerrada = cerrarHoja(hojas.porUuid(id)!)
  await responder(['dialogo', true])
  await cerrada
  const hoja = () => hojas.porUuid(id)!
  // The sheet waits to be charged, so all that is in no linked sale counts, even though the plate
  // was there at closing.
  expect([hoja().estado, textoMateriales(sinCobrar(hoja()))]).toEqual(['CERRADA', '1 × Chapa'])
  // For a sheet that waits to be charged, only those who may make sales are reminded.
  expect(await recordatorioSinCobrar(new Date())).toEqual([])

  rol.fijarPerfil(perfil)
  expect((await recordatorioSinCobrar(new Date())).length).toBe(1)
  const cobrada = cobrarHoja(hoja())
  await responder(['dialogo', 'cobrar'])
  await cobrada
  const venta = caja.cobrarVenta()
  await responder(['forma-de-pago', EN_EFECTIVO])
  // One plate at 116 is the whole sale, and the sheet now points to it, so nothing is left to
  // charge.
  expect([(await venta)!.total, ventas.todos.length, sinCobrar(hoja()), hoja().venta]).toEqual([
    116,
    1,
    [],
    ventas.todos[0]!.idUuid,
  ])
})
