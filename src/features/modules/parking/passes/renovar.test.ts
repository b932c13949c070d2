/*
 * Runs a renewal and a charge twice each against an open till, to show that neither a second month
 * nor a second fee comes from a repeated press.
 */
import { expect, test } from 'vitest'
import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { abrirCaja, responder, ultimoAviso } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { registrar } from '#registry'
import { diasParaVencer, enUnMes, obtenerPensiones } from '../Pension'
import { cobrarMes, renovar } from './renovar'

test('pressed twice it is one month more, and its fee is paid once', async () => {
  await abrirCaja()
  const enCaja = registrar('ServicioCaja', new ServicioCaja())
  const lista = obtenerPensiones()
  const hoy = new Date()
  const { idUuid } = await lista.guardar(
    lista.nuevo({ nombreCliente: 'Luis', placa: 'ABC', cuotaMensual: 1200, fechaVencimiento: hoy }),
  )
  const suya = () => lista.porUuid(idUuid)!
  await renovar(suya())
  // The first renewal went through unasked because the pension was due today. Now it reaches 30
  // days ahead, so this one asks, and the "no" leaves the date alone.
  await Promise.all([renovar(suya()), responder(['dialogo', false])])
  expect([suya().fechaVencimiento, diasParaVencer(suya(), hoy)]).toEqual([enUnMes(hoy), 30])
  await Promise.all([cobrarMes(suya()), responder(['forma-de-pago', EN_EFECTIVO])])
  // No payment window is answered this time: the month is recognised as paid before one is needed.
  await cobrarMes(suya())
  expect(ultimoAviso()).toContain('ya se cobró')
  expect(enCaja.resumen(new Date()).pendiente).toBe(1200)
})
