/*
 * Tries fallaDeComplemento with invoices that cover a whole sale or only its rest, with payments
 * before and after the invoice, and with complements that already use up its total.
 */
import { expect, test } from 'vitest'
import type { CfdiLeido } from './CfdiLeido'
import { fallaDeComplemento } from './fallaDeComplemento'

/**
 * Months count from 0: these are the 3rd and 5th of May, a day on either side of the invoice.
 */
const antes = new Date(2026, 4, 3, 10)
const despues = new Date(2026, 4, 5, 10)
const cfdi = { metodoPago: 'PPD', fecha: '2026-05-04T12:00:00', descuento: 0 }

// $155.17 on credit, of which $100 were paid.
test.each([
  ['all of it, VAT included', { ...cfdi, subTotal: 133.77, total: 155.17 }, antes, undefined],
  ['all of it, VAT on top', { ...cfdi, subTotal: 155.17, total: 180 }, antes, undefined],
  ['only the rest', { ...cfdi, subTotal: 55.17, total: 64 }, antes, 'es anterior'],
  ['only the rest, paid later', { ...cfdi, subTotal: 55.17, total: 64 }, despues, undefined],
  ['as paid at once', { ...cfdi, metodoPago: 'PUE', subTotal: 133.77, total: 155.17 }, despues, 'PUE'],
])('a payment on an invoice of %s', (_, factura, fechaAbono, falla) => {
  const porque = fallaDeComplemento(factura as CfdiLeido, { total: 155.17 }, { fechaAbono })
  // Any text contains '', so this line alone would let an unexpected reason pass; the next one
  // catches it.
  expect(porque ?? '').toContain(falla ?? '')
  expect(Boolean(porque)).toBe(Boolean(falla))
})

test('a payment beyond what the invoice comes to has no complement: two tills may have collected it', () => {
  const factura = { ...cfdi, subTotal: 155.17, total: 180 } as CfdiLeido
  const con = (cubierto: number) =>
    fallaDeComplemento(factura, { total: 155.17 }, { fechaAbono: despues }, cubierto)
  // 155.17 leaves room below 180; at 180 the invoice is covered to the cent.
  expect(con(155.17)).toBeUndefined()
  expect(con(180)).toContain('está de más')
})
