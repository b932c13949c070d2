/*
 * Leaves a customer three deposits, spends them over four sales, and checks which payment form
 * formaDelSaldo gives for each sale.
 */
import { expect, test } from 'vitest'
import { EN_EFECTIVO, SIN_PAGO } from '#business/document/FormaPagoElegida'
import { registrarSaldoFavor } from '#features/accounts/saldoFavor'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { ServicioCaja } from '#features/sales/cash/ServicioCaja'
import { anularAbono } from '#features/sales/changes/anularAbono'
import { buscar, registrar } from '#registry'
import { formaDelSaldo } from './formaDelSaldo'

test('an invoice says how the money came in that its customer had left here', async () => {
  const { caja, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  registrar('ServicioCaja', new ServicioCaja())
  const dejar = (monto: number, metodoPago: string) =>
    registrarSaldoFavor(cliente('Ana'), { tipo: 'DEPOSITO', monto, metodoPago, nota: '' })
  const vender = async (monto: number, aFavor: number) => {
    await caja.seleccionarCliente(cliente('Ana'))
    // The price goes in without its 16 % VAT, so that the sale comes to monto.
    caja.agregarLineaLibre('Flete', 1, monto / 1.16)
    const cobro = caja.cobrarVenta()
    // The charge waits for this answer, so its promise is awaited only afterwards. Cash is added
    // only where the balance falls short.
    await responder(['forma-de-pago', { ...(aFavor < monto ? EN_EFECTIVO : SIN_PAGO), aFavor }])
    return (await cobro)!
  }
  // The order matters, as the oldest money is spent first: the sale of 60 leaves 40 of this cash
  // for the next one.
  await dejar(100, 'EFECTIVO')
  await dejar(300, 'TRANSFERENCIA')
  await dejar(50, 'CHEQUE')
  const primera = await vender(60, 60)
  expect(await formaDelSaldo(primera)).toBe('01')
  // 40 in cash, and 80 that the bank has.
  expect(await formaDelSaldo(await vender(120, 120))).toBe('03')
  // What he paid at the till is more.
  expect(await formaDelSaldo(await vender(100, 40))).toBeUndefined()
  // What is left is 180 by transfer and the cheque of 50, so the transfer prevails and the balance
  // ends at zero.
  expect(await formaDelSaldo(await vender(230, 230))).toBe('03')
  expect(cliente('Ana').saldoFavor).toBe(0)

  await anularAbono(primera.abonos[0]!, {} as never)
  // Read again, because primera still holds the payment that was just undone.
  const sinPagar = await buscar('ServicioVentas').cargarVentaLocal(primera.idUuid)
  expect(await formaDelSaldo(sinPagar!)).toBeUndefined()
})
