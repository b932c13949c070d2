import { expect, it } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { nuevoUuid } from '#data/database/ids'
import { leerEstadoCuenta } from '#data/ledger/leerLibro'
import { abrirCaja } from '#features/pos/pruebas'
import { leerEstadoResultados } from '#features/reports/income/estadoResultados'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { registrar } from '#registry'
import { anularMovimientoDeuda, cargarDeuda, pagarDeuda } from '../moverDeuda'
import { leerTitulares, obtenerAcreedores, titularPorUuid } from './ListaAcreedores'

const permiso = {} as Permiso<'acc.deudas.mutar'>

it('a debt is noted, paid out of the drawer once, and is there again when that payment is taken back', async () => {
  await abrirCaja()
  const caja = registrar('ServicioCaja', new ServicioCaja())
  const proveedores = registrar('ListaProveedores', new ListaProveedores())
  await Promise.all([caja.lectura, proveedores.carga, obtenerAcreedores().carga])
  const idUuid = nuevoUuid()
  await obtenerAcreedores().guardar({
    idUuid,
    nombre: 'Don Beto',
    telefono: '',
    notas: '',
    oculto: false,
    deuda: 0,
  })
  const titular = () => titularPorUuid(idUuid)!
  const cajon = () => caja.resumen(new Date()).pendiente
  await cargarDeuda(titular(), { monto: 500, nota: 'préstamo' }, permiso)
  await cargarDeuda(titular(), { monto: -50, nota: 'eran menos' }, permiso)
  expect(leerTitulares().map(({ nombre, deuda }) => [nombre, deuda])).toEqual([['Don Beto', 450]])

  const antes = cajon()
  const pago = { monto: 200, metodo: 'EFECTIVO', fuente: 'CAJA', uuid: nuevoUuid() } as const
  for (let vez = 0; vez < 2; vez++) await pagarDeuda(titular(), pago, permiso)
  await pagarDeuda(titular(), { monto: 100, metodo: 'TRANSFERENCIA', fuente: 'BANCO' }, permiso)
  expect([titular().deuda, cajon() - antes]).toEqual([150, -200])
  // The loan was no income, so paying it back is no expense.
  const hoy = new Date(new Date().setHours(0, 0, 0, 0))
  expect((await leerEstadoResultados({ desde: hoy, hasta: hoy })).gastos).toBe(0)

  // In the drawer alone it can't be taken back: the debt would stay paid.
  const enCaja = caja.movimientos.find(({ idUuid }) => idUuid === pago.uuid)!
  await expect(caja.anular(enCaja)).rejects.toThrow('en Deudas')
  await anularMovimientoDeuda(titular(), { id: pago.uuid, monto: 200 }, permiso)
  expect([titular().deuda, cajon() - antes]).toEqual([350, 0])
  const cuenta = await leerEstadoCuenta('proveedor', idUuid)
  expect(cuenta.at(-1)!.saldo).toBe(350)
})
