import { beforeEach, expect, it, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { RelojChecador } from './RelojChecador'

let reloj: RelojChecador
beforeEach(async () => {
  await abrirBaseDePrueba()
  reloj = registrar('RelojChecador', new RelojChecador())
})

it('comes and goes by turns; two presses are one', async () => {
  const ana = await reloj.agregarEmpleado(' Ana ', '1234')
  const [una, otra] = await Promise.all([reloj.registrar(ana, '1234'), reloj.registrar(ana, '1234')])
  expect([una.tipo, otra.idUuid]).toEqual(['entrada', una.idUuid])
  vi.setSystemTime(Date.now() + 8 * 3_600_000)
  expect((await reloj.registrar(ana, '1234')).tipo).toBe('salida')
  vi.useRealTimers()
  expect(reloj.checadas.todos).toHaveLength(2)
})

it('opens to nobody without his own PIN, nor by trying', async () => {
  const ana = await reloj.agregarEmpleado('Ana', '1234')
  const luis = await reloj.agregarEmpleado('Luis', '5678')
  await expect(reloj.registrar(ana, '5678')).rejects.toThrow('PIN incorrecto')
  for (const pin of ['0000', '0001', '0002', '0003']) await reloj.registrar(ana, pin).catch(() => {})
  await expect(reloj.registrar(ana, '1234')).rejects.toThrow('Espera')
  expect((await reloj.registrar(luis, '5678')).tipo).toBe('entrada')

  // From another till his name came along, his PIN didn't.
  const eva = await reloj.empleados.guardar(reloj.empleados.nuevo({ nombre: 'Eva' }))
  await expect(reloj.registrar(eva, '1234')).rejects.toThrow('aún no tiene PIN')
  await reloj.empleados.guardar({ ...luis, oculto: true }, luis)
  await expect(reloj.registrar(luis, '5678')).rejects.toThrow('Ya no está')
})
