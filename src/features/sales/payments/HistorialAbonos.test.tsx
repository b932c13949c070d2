// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { type AbonoCobrado, leerAbonoVenta } from '#business/document/AbonoVenta'
import { reporteDeLista } from '#business/paper/reporteDeLista'
import { agregarRenglon } from '#features/accounts/tape/renglones'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ServicioCaja } from '../cash/ServicioCaja'
import { abrirHistorialAbonos, COLUMNAS } from './HistorialAbonos'
import { NotasCliente } from './NotasCliente'
import { pagadoJunto } from './pagadoJunto'

afterEach(cleanup)

it('takes all back that was settled on a tape by mistake, and notes who agreed', async () => {
  // Two charges of 50 in separate groups make a debt of 100, which is settled with more than one
  // payment.
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  await registrar('ServicioCaja', new ServicioCaja()).lectura
  for (const grupo of ['Local', 'Luz'])
    await agregarRenglon(cliente('Ana'), { monto: 50, concepto: 'renta', texto: '50 renta', grupo })
  const notas = new NotasCliente(cliente('Ana'))
  const [pago] = await notas.liquidarTodo('EFECTIVO')
  expect(notas.porLiquidar).toBe(0)

  // Not awaited, since it ends only when the window closes; the test waits for the entry on top of
  // `navegador` instead.
  void abrirHistorialAbonos()
  const historial = await vi.waitUntil(() => navegador.tope)
  render(
    historial.dibujar!(() => {}),
    { wrapper: RaizInterfaz },
  )
  // Any of Ana's rows would do: what was paid together is also taken back together.
  const [mas] = await screen.findAllByRole('button', { name: /^Acciones de Ana/ })
  fireEvent.click(mas!)
  fireEvent.click(await screen.findByRole('menuitem', { name: 'Eliminar' }))
  // The test rendered the list itself, so closing the entry leaves its rows on screen for the last
  // check.
  navegador.cerrarEntrada(historial)
  await responder(['dialogo', pagadoJunto(pago!)], ['app-modal-pantalla-completa', true])
  // Both payments must be undone: with only one taken back, 50 would be owed and not 100.
  await vi.waitFor(() => expect(notas.porLiquidar).toBe(100))
  // Whoever looks for them finds out who did it.
  expect(await screen.findAllByText(/Anulado .*Autorizó/)).toHaveLength(2)
})

it('on paper comes to what was collected: no discount, and nothing that was taken back', async () => {
  await abrirCaja()
  // `campos` is spread last, so each case can replace the type and the method of a plain cash
  // payment.
  const pago = (campos: object): AbonoCobrado => ({
    idUuid: '',
    uuidVenta: 'v',
    folioVenta: 'V-1',
    nombreCliente: 'Ana',
    abono: leerAbonoVenta({ tipoMovimiento: 'ABONO', metodoPago: 'EFECTIVO', ...campos }),
  })
  const pagos = [
    pago({ montoAbono: 100 }),
    pago({ montoDescuento: 20, tipoMovimiento: 'DESCUENTO', metodoPago: '' }),
    pago({ montoAbono: 50, eliminado: 'S' }),
  ]
  const [seccion] = reporteDeLista(pagos, { titulo: 'Historial de abonos', columnas: COLUMNAS }).secciones
  // Of 100 paid, 20 discounted and 50 taken back, only the 100 is money that stayed.
  expect(seccion!.totales).toMatchObject({ cobrado: 100 })
  // Each row still tells its own amount, the annulled 50 included; only the total leaves it out.
  expect(seccion!.filas.map(({ tipo, monto }) => [tipo, monto])).toEqual([
    ['Abono', 100],
    ['Descuento', 20],
    ['Abono · Anulado', 50],
  ])
})
