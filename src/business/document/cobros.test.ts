/*
 * Pins down how a sale's payment is worded and how much money came in with it. Sales are built by
 * the reader of stored documents, or from a cloud row, and their later payments decide how much of
 * the credited part counts as paid from the customer's balance.
 */
import { expect, test } from 'vitest'
import { resumenDesdeFilaVentas } from '#features/sales/resumenNube'
import { leerAbonoVenta } from './AbonoVenta'
import { cobradoAlVender, nombreFormaPago, textoFormaPago } from './cobros'
import { leerDocumentoVenta, type ResumenVenta } from './DocumentoVenta'

const deSaldo = { metodoPago: 'SALDO_FAVOR', montoAbono: 50 }
const anulado = { ...deSaldo, eliminado: 'S' }
const enEfectivo = { metodoPago: 'EFECTIVO', montoAbono: 50 }
const ivaDeFactura = { tipoMovimiento: 'AJUSTE', montoAbono: 8 }

// The balance's share is 50 less what is owed less what was paid later: 50 - 8 + 8 = 50 with the
// invoice's VAT, 50 - 0 - 50 = 0 once cash replaced the voided payment.
test.each([
  ['CONTADO: efectivo $89.20 · de su saldo a favor $50.00', 0, [deSaldo]],
  ['CONTADO: efectivo $89.20 · de su saldo a favor $50.00', 8, [deSaldo, ivaDeFactura]],
  ['CONTADO: efectivo $89.20 · a su cuenta $50.00', 50, [anulado]],
  ['CONTADO: efectivo $89.20 · a su cuenta $50.00', 0, [anulado, enEfectivo]],
])('a cash sale of $139.20 of which $50 were on his account says “%s”', (texto, saldoPendiente, abonos) => {
  const venta = leerDocumentoVenta({ formaPago: 'CONTADO', total: 139.2, montoCredito: 50, saldoPendiente })
  // With `abonos` on the sale itself, `ListaVentas` isn't asked for them.
  expect(textoFormaPago({ ...venta, abonos: abonos.map(leerAbonoVenta) } as typeof venta)).toBe(texto)
})

test('what a balance had paid alone is credit once that was taken back', () => {
  const venta = leerDocumentoVenta({ formaPago: 'SALDO_FAVOR', total: 50, montoCredito: 50 })
  const con = (...abonos: Record<string, unknown>[]) =>
    ({ ...venta, abonos: abonos.map(leerAbonoVenta) }) as typeof venta
  const dicho = [con(deSaldo), con(anulado, enEfectivo)].map(una => [
    textoFormaPago(una),
    nombreFormaPago(una),
  ])
  expect(dicho).toEqual([
    ['SALDO A FAVOR', 'SALDO A FAVOR'],
    ['CREDITO: a su cuenta $50.00', 'CREDITO'],
  ])
})

test('the papers of a cash sale say the same at the till that made it and at any other', () => {
  const aqui = leerDocumentoVenta({ formaPago: 'CONTADO', total: 50 })
  // Whether this is read as "EFECTIVO" or "CONTADO", `formaDicha` words both alike.
  const alla = resumenDesdeFilaVentas({ forma_pago: 'efectivo', total: 50 })
  expect([aqui, alla].map(textoFormaPago)).toEqual(['CONTADO', 'CONTADO'])
  expect([aqui, alla].map(nombreFormaPago)).toEqual(['CONTADO', 'CONTADO'])
})

const conAnticipo = { encargo: { titulo: 'Apartado A-1', anticipo: 600 } }

// On credit, the deposit and the rest owed leave 1200 - 600 - 600 = 0.
test.each([
  [1200, { formaPago: 'CONTADO' }],
  [600, { formaPago: 'TARJETA', ...conAnticipo }],
  [0, { formaPago: 'CREDITO', ...conAnticipo }],
  [0, { formaPago: 'SALDO_FAVOR', montoCredito: 1200 }],
])('%d pesos come in with a sale of 1200: %o', (cobrado, como) => {
  const venta = { ...leerDocumentoVenta({ total: 1200 }), ...como } as ResumenVenta
  expect(cobradoAlVender(venta)).toBe(cobrado)
})
