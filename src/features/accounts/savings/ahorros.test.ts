import { expect, it, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { revisarLibro } from '#data/ledger/revisarLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { registrar } from '#registry'
import { CuentaMovimientos } from '../CuentaMovimientos'
import { moverAhorro, obtenerAhorros } from './ListaAhorros'

const permiso = {} as Permiso<'acc.ahorros.mutar'>

it('what is put aside leaves the drawer, comes back to it, and is never more than there is', async () => {
  const { base } = await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  await Promise.all([caja.lectura, obtenerAhorros().carga])
  const idUuid = nuevoUuid()
  await obtenerAhorros().guardar({
    idUuid,
    nombre: 'Camioneta',
    notas: '',
    meta: 1000,
    privado: false,
    dueno: '',
    saldo: 0,
  })
  const ahorro = () => obtenerAhorros().porUuid(idUuid)!
  const estado = () => [ahorro().saldo, caja.resumen(new Date()).pendiente]
  const cuenta = new CuentaMovimientos('ahorro', idUuid)
  const dinero = { metodo: 'EFECTIVO', fuente: 'CAJA', nota: 'quincena' } as const

  const deposito = { ...dinero, monto: 300, uuid: nuevoUuid() }
  for (let vez = 0; vez < 2; vez++) await moverAhorro(ahorro(), 'deposito', deposito, permiso)
  expect(estado()).toEqual([300, -300])
  await expect(
    moverAhorro(ahorro(), 'retiro', { ...dinero, monto: 301, uuid: nuevoUuid() }, permiso),
  ).rejects.toThrow('sólo hay $300.00')
  await moverAhorro(ahorro(), 'retiro', { ...dinero, monto: 100, uuid: nuevoUuid() }, permiso)
  expect(estado()).toEqual([200, -200])
  await vi.waitUntil(() => cuenta.movimientos?.length === 2)
  expect(cuenta.movimientos!.map(({ cantidad, saldo }) => [cantidad, saldo])).toEqual([
    [-100, 200],
    [300, 300],
  ])
  expect(await revisarLibro()).toEqual([])
  // It is nobody else's business: nothing waits for the cloud.
  expect(await base.consultar('SELECT 1 FROM outbox')).toEqual([])
  cuenta.alCerrar()
})
