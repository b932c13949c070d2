/*
 * Checks the sentences about a debt once a purchase is taken back.
 */
import { expect, it } from 'vitest'
import { textoSinCompra } from './saldoProveedor'

// The debt is the one before: 700 - 1000 leaves 300 in the shop's favour.
it.each([
  ['nothing paid', 1000, 'Ya no debes $1,000.00 a NORTE.'],
  ['partly paid', 700, 'Ya no debes $700.00 a NORTE.\nNORTE te queda a deber $300.00.'],
  ['all paid', 0, 'NORTE te queda a deber $1,000.00.'],
  ['other purchases too', 1500, 'Debes $1,500.00 a NORTE: quedan $500.00.'],
])('a purchase of a thousand pesos is taken back, %s', (_, deuda, texto) =>
  expect(textoSinCompra('NORTE', deuda, 1000)).toBe(texto),
)
