/*
 * Checks the title and the forms of payment shown for money that comes in or goes out without a
 * sale.
 */
import { expect, it } from 'vitest'
import { formasDe, textoFormas, textosDe } from './textosMovimiento'

const NADA = { efectivo: 0, tarjeta: 0, transferencia: 0, credito: 0 }
const DEPOSITO = { tipo: 'entrada', categoria: 'Saldo a favor', concepto: 'Depósito · ANA' } as const

it.each([
  [{ ...DEPOSITO, efectivo: 400 }, 'Entrada de efectivo', ''],
  [{ ...DEPOSITO, tarjeta: 400 }, 'Entrada', 'tarjeta'],
  [{ ...DEPOSITO, categoria: 'Anticipos', transferencia: 400 }, 'Anticipo', 'transferencia'],
  [{ ...DEPOSITO, efectivo: 100, tarjeta: 300 }, 'Entrada de efectivo', 'efectivo $100.00, tarjeta $300.00'],
  [{ ...DEPOSITO, tipo: 'salida' as const, transferencia: -50 }, 'Saldo a favor', 'transferencia'],
])('tells of %j where the money is', (dado, titulo, formas) => {
  const movimiento = { ...NADA, ...dado }
  // Cash alone gives no form, as the title already says it. The -50 is still named because
  // hayDinero looks at the size and not the sign.
  expect([textosDe(movimiento)[0], textoFormas(formasDe(movimiento))]).toEqual([titulo, formas])
})
