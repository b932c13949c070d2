/*
 * Runs the reminder texts and the choice of savings days through tables of plain objects, then
 * asks both reminder sources against an opened till. That last case first registers the services
 * that the sources look up, then writes creditors, debts, payments and pots, and only after that
 * asks at chosen moments. What it expects are titles, so one wrongly added debt would already
 * change the wording.
 */
import { expect, it } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import type { ServicioModulos } from '#nav/access/ServicioModulos'
import { registrar } from '#registry'
import { obtenerAcreedores, titularPorUuid } from './debts/ListaAcreedores'
import { cargarDeuda, pagarDeuda } from './moverDeuda'
import { avisoAhorrosHoy, avisoDeudasHoy, recordatoriosDeCuentas, tocaAhorrar } from './recordatorios'
import { obtenerAhorros } from './savings/ListaAhorros'

const ahorro = (nombre: string, otros = {}) => ({ nombre, meta: 0, saldo: 0, montoRecordatorio: 0, ...otros })

// A blank name turns into "tu ahorro". There 1000 - 999.999 leaves 0.001, less than half a cent,
// so nothing is said about a missing amount.
it.each([
  [[], undefined],
  [[ahorro('Camioneta')], 'Hoy toca ahorrar: Camioneta | Guarda en «Camioneta».'],
  [
    [ahorro(' ', { montoRecordatorio: 200, meta: 1000, saldo: 999.999 })],
    'Hoy toca ahorrar: tu ahorro | Guarda $200.00 en «tu ahorro».',
  ],
  [
    [ahorro('Renta', { meta: 1000, saldo: 400 })],
    'Hoy toca ahorrar: Renta | Guarda en «Renta». Te faltan $600.00 para tu meta.',
  ],
  [['A', 'B', 'C'].map(nombre => ahorro(nombre)), 'Hoy toca ahorrar en 3 ahorros | A · B · C'],
  [['A', 'B', 'C', 'D'].map(nombre => ahorro(nombre)), 'Hoy toca ahorrar en 4 ahorros | A · B · C y 1 más'],
])('savings: %j', (ahorros, texto) => {
  const aviso = avisoAhorrosHoy(ahorros)
  expect(aviso && `${aviso.titulo} | ${aviso.cuerpo}`).toBe(texto)
})

it.each([
  [[['Luz', 0.004]], undefined],
  [[['Luz', 500]], 'Hoy vence: Luz | Luz por $500.00. Toca para ver tus deudas.'],
  [
    [
      ['Luz', 500],
      ['', 1500],
    ],
    'Hoy vencen 2 deudas · $2,000.00 | Deuda $1,500.00 · Luz $500.00',
  ],
] as const)('debts: %j', (deudas, texto) => {
  const aviso = avisoDeudasHoy(deudas.map(([nombre, debe]) => ({ nombre, debe })))
  expect(aviso && `${aviso.titulo} | ${aviso.cuerpo}`).toBe(texto)
})

// February 2026 begins on a Sunday and has 28 days.
it.each([
  ['SEMANAL', 1, [2, 9, 16, 23]],
  ['QUINCENAL', 1, [1, 16]],
  ['QUINCENAL', 15, [15, 28]],
  ['MENSUAL', 31, [28]],
  ['', 1, []],
] as const)('%s on %i reminds in February on %j', (frecuencia, diaRecordatorio, dias) => {
  // For QUINCENAL on 15 the second day would be 30, and MENSUAL asks for 31: both fall back to the
  // 28th. For SEMANAL the 1 is a weekday, Monday, hence the 2nd, 9th, 16th and 23rd.
  const todos = Array.from({ length: 28 }, (_, i) => i + 1)
  const toca = (dia: number) => tocaAhorrar({ frecuencia, diaRecordatorio }, new Date(2026, 1, dia, 8))
  expect(todos.filter(toca)).toEqual(dias)
})

it('hands in what is due on a day from eight in the morning on, and nothing that is paid', async () => {
  await abrirCaja()
  registrar('ServicioModulos', { activo: () => true } as unknown as ServicioModulos)
  registrar('ListaProveedores', new ListaProveedores())
  // An empty object stands in for the consent, so no dialog has to be answered here.
  const permiso = {} as Permiso<'acc.deudas.mutar'>
  const [acreedores, ahorros] = [obtenerAcreedores(), obtenerAhorros()]
  await Promise.all([acreedores.carga, ahorros.carga])
  const { idUuid } = await acreedores.guardar(acreedores.nuevo({ nombre: 'Don Beto' }))
  const titular = titularPorUuid(idUuid)!
  const deuda = { nota: '', captura: '1', vence: '2027-01-05' }
  await cargarDeuda(titular, { ...deuda, monto: 500, grupo: 'Renta' }, permiso)
  await cargarDeuda(titular, { ...deuda, monto: 80, grupo: 'Luz' }, permiso)
  await pagarDeuda(titular, { monto: 80, metodo: 'EFECTIVO', fuente: 'BANCO', grupo: 'Luz' }, permiso)
  // Paid without saying of which subgroup.
  const tia = titularPorUuid((await acreedores.guardar(acreedores.nuevo({ nombre: 'Tía Lupe' }))).idUuid)!
  await cargarDeuda(tia, { ...deuda, monto: 300, grupo: 'Préstamo' }, permiso)
  await pagarDeuda(tia, { monto: 300, metodo: 'EFECTIVO', fuente: 'BANCO' }, permiso)
  const suyo = { frecuencia: 'MENSUAL', diaRecordatorio: 5 } as const
  await ahorros.guardar(ahorros.nuevo({ nombre: 'Camioneta', ...suyo }))
  // Same rhythm as the pot above, but with another owner: it must not show up in the title.
  await ahorros.guardar(ahorros.nuevo({ nombre: 'De Luis', dueno: 'luis', ...suyo }))

  const titulos = async (dia: number, hora: number) => {
    const ahora = new Date(2027, 0, dia, hora)
    const todos = (await Promise.all(recordatoriosDeCuentas.map(fuente => fuente(ahora)))).flat()
    // The savings source hands in its notice at any hour of the day, with the moment from which it
    // holds, so the hour is sifted here.
    return todos.filter(({ momento }) => momento <= ahora).map(({ titulo }) => titulo)
  }
  expect(await titulos(4, 20)).toEqual([])
  expect(await titulos(5, 7)).toEqual([])
  // "Hoy vence" in the singular proves that Tía Lupe was left out: with her it would read "Hoy
  // vencen 2 deudas".
  expect(await titulos(5, 8)).toEqual(['Hoy toca ahorrar: Camioneta', 'Hoy vence: Don Beto'])
})
