/*
 * Pins down how a payment is chosen and confirmed, working on EleccionPago directly without any
 * screen. Apart from the opening check of the starting key, the tests build a choice, act on it as
 * a cashier would and compare what confirmar answers. They cover counted cash, a customer's
 * balance, a payment split in two, moving by keys and the fields that belong to certain forms.
 */
import { describe, expect, it } from 'vitest'
import { claveInicialFormaPago } from '#business/document/FormaPagoElegida'
import { EleccionPago } from './EleccionPago'

// The internal form is trimmed and tells 03D from 03; a key that is not offered, such as 99, or an
// empty one starts with cash.
it.each([
  ['03', ' deposito ', '03D'],
  ['03', '', '03'],
  ['28', '', '28'],
  ['99', '', '01'],
  ['', '', '01'],
])('starts with the form of a stored payment: %s %s', (sat, interna, clave) => {
  expect(claveInicialFormaPago(sat, interna)).toBe(clave)
})

describe('cash', () => {
  // Columns are the typed text, then received, change and missing. Empty means the exact amount,
  // "1,000" is a thousand but "1,2" is 1.2, and text that is no amount counts as 0.
  it.each([
    ['', 182, 0, 0],
    ['200', 200, 18, 0],
    ['1,000', 1000, 818, 0],
    ['1,2', 1.2, 0, 180.8],
    ['200 pesos', 0, 0, 182],
    ['182.5', 182.5, 0.5, 0],
    ['100', 100, 0, 82],
  ])('%j for 182', (texto, recibido, cambio, falta) => {
    const eleccion = new EleccionPago({ total: 182 })
    eleccion.recibir(texto)
    expect([eleccion.recibido, eleccion.cambio, eleccion.falta]).toEqual([recibido, cambio, falta])
  })

  // For 730, fifties make 750, hundreds 800, and both 500 and 1000 make 1000, which is listed
  // once. Four notes of 200 are left out, as more than two of them are not expected. 2600 drops
  // the sums that hit it exactly.
  it.each([
    [35, [40, 50, 100, 200]],
    [130, [150, 200, 500, 1000]],
    [182, [200, 500, 1000]],
    [730, [750, 800, 1000]],
    [1163.48, [1200, 1500, 2000]],
    [1340, [1350, 1400, 1500, 2000]],
    [2600, [3000]],
  ])('offers the notes with which %d is paid', (total, billetes) => {
    expect(new EleccionPago({ total }).billetes).toEqual(billetes)
  })

  it('answers with the change', () => {
    const eleccion = new EleccionPago({ total: 182 })
    eleccion.recibir('200')
    expect(eleccion.confirmar()).toMatchObject({ tipoCobro: 'EFECTIVO', recibido: 200, cambio: 18 })
  })

  it('is not enough, however often somebody says yes', () => {
    const eleccion = new EleccionPago({ total: 1200 })
    eleccion.recibir('1,250')
    expect(eleccion.confirmar()).toMatchObject({ recibido: 1250, cambio: 50 })
    eleccion.recibir('125')
    // Confirming twice must fail twice: 1200 less 125 leaves 1,075 each time.
    expect([eleccion.confirmar(), eleccion.confirmar(), eleccion.error]).toEqual([
      undefined,
      undefined,
      'Faltan $1,075.00',
    ])
    // The short cash was not taken as a first part; that takes a call to pagarResto.
    expect([eleccion.clave, eleccion.parteEfectivo]).toEqual(['01', 0])
    // Given before his card was refused.
    expect(new EleccionPago({ total: 1200, recibido: 50 }).falta).toBe(1150)
  })

  it('is what his balance leaves to be paid, in any form', () => {
    const cobrador = { ofreceTerminal: true, ofreceLink: false }
    const eleccion = new EleccionPago({ total: 182, aFavor: 100, cobrador })
    eleccion.elegir('MP')
    // Using the balance removes MP from the choices, so the key falls back to the first one left,
    // cash.
    eleccion.alternarFavor()
    expect([eleccion.porPagar, eleccion.clave, eleccion.claves.includes('MP')]).toEqual([82, '01', false])
    eleccion.recibir('50')
    // The 50 becomes a fixed part and 32 is left: 100 + 50 + 32 = 182.
    eleccion.pagarResto()
    expect(eleccion.confirmar()).toMatchObject({ aFavor: 100, partes: [{ monto: 50 }, { monto: 32 }] })

    // The balance of 500 is capped at the total. With nothing left to pay, confirmar answers
    // before the card form could ask for its voucher digits.
    const entera = new EleccionPago({ total: 182, aFavor: 500 })
    entera.elegir('04')
    entera.alternarFavor()
    expect(entera.confirmar()).toMatchObject({ aFavor: 182, tipoCobro: '' })
  })

  it('pays the rest another way when somebody asks for it', () => {
    const eleccion = new EleccionPago({ total: 182, cobrador: { ofreceTerminal: true, ofreceLink: false } })
    eleccion.recibir('100')
    // Cash disappears from the choices now, since it is already the first part.
    eleccion.pagarResto()
    expect([eleccion.porPagar, eleccion.claves]).toEqual([82, ['03', '03D', '04', '28', 'MP']])
    // By the number that it had before.
    eleccion.elegirNumero(5)
    expect(eleccion.clave).toBe('28')
    // Number 1 still belongs to cash, which can no longer be chosen, so 28 stays selected and
    // lacks its voucher.
    eleccion.elegirNumero(1)
    expect(eleccion.confirmar()).toBeUndefined()
    expect(eleccion.error).toContain('4 dígitos')
    // Non-digits are dropped before the cut to four: "12-345" becomes 12345, then 1234.
    eleccion.escribirVoucher('12-345')
    expect(eleccion.confirmar()).toEqual({
      formaPagoSat: '01',
      tipoCobro: 'MIXTO',
      terminacionTarjeta: '1234',
      folioPago: '',
      partes: [
        { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: 100 },
        { formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO', monto: 82 },
      ],
    })
  })
})

it('goes round with the arrows and by number, terminal and link included', () => {
  const eleccion = new EleccionPago({ cobrador: { ofreceTerminal: true, ofreceLink: true } })
  // Seven choices: from index 0 one step back is (0 - 1 + 7) % 7 = 6, the link; one step on from
  // there returns to 0.
  eleccion.mover(-1)
  expect(eleccion.confirmar()).toMatchObject({
    cobrarConLink: true,
    cobrarConTerminal: false,
    formaPagoSat: '04',
  })
  eleccion.mover(1)
  expect(eleccion.clave).toBe('01')
  eleccion.elegirNumero(6)
  expect(eleccion.clave).toBe('MP')
  // A number that nothing has leaves the choice as it was.
  eleccion.elegirNumero(9)
  expect(eleccion.clave).toBe('MP')
})

it('keeps folio and voucher to the forms that ask for them', () => {
  const inicial = { formaPagoSat: '03', folioPago: 'x'.repeat(45), terminacionTarjeta: '12-34' }
  const eleccion = new EleccionPago({ inicial })
  expect(eleccion.confirmar()).toMatchObject({ folioPago: 'x'.repeat(40), terminacionTarjeta: '' })
  // Switching forms erases nothing: the voucher digits were kept all along, and confirmar hands
  // over just what the chosen form asks for.
  eleccion.elegir('04')
  expect(eleccion.confirmar()).toMatchObject({ folioPago: '', terminacionTarjeta: '1234' })
  eleccion.elegir('01')
  // Without a total no cash is counted, so recibido and cambio must be absent from the answer.
  expect(eleccion.confirmar()).toEqual({
    formaPagoSat: '01',
    tipoCobro: 'EFECTIVO',
    terminacionTarjeta: '',
    folioPago: '',
  })
})
