/*
 * Checks what is said when a purchase of 1,000 comes off a supplier's debt: with 700 owed before,
 * the 300 already paid is owed back.
 */
import { expect, it } from 'vitest'
import { textoSinCompra } from './saldoProveedor'

it.each([
  ['nothing paid', 1000, 'Ya no debes $1,000.00 a NORTE.'],
  ['partly paid', 700, 'Ya no debes $700.00 a NORTE.\nNORTE te debe $300.00 que ya le pagaste.'],
  ['all paid', 0, 'NORTE te debe $1,000.00 que ya le pagaste.'],
  ['other purchases too', 1500, 'Debes $1,500.00 a NORTE: quedan $500.00.'],
])('a purchase of a thousand pesos is taken back, %s', (_, deuda, texto) =>
  expect(textoSinCompra('NORTE', deuda, 1000)).toBe(texto),
)
