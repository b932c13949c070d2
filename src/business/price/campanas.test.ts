/*
 * Checks which promotion wins for an article, at what unit price, and whether one is in force.
 * Cases spread three fixtures into the variants they need, and the table passes them to
 * `mejorPromocion` with a list price. List price and result are both without VAT, so `pagado`
 * turns what a customer pays into the figure that is compared.
 */
import { describe, expect, it } from 'vitest'
import { asignarNumero } from '#data/database/ids'
import { mejorPromocion, promocionVigente } from './campanas'
import type { Promocion } from './Promocion'
import { precioSinIva } from './precioConIva'

const base: Promocion = {
  idUuid: 'a',
  titulo: 'A',
  tipo: 'porcentaje',
  valor: 15,
  alcance: 'todos',
  idDepartamento: '',
  idsProductos: [],
  reglas: [],
  prioridad: 0,
  apagada: false,
}
/** What customers pay: the catalogue keeps prices without VAT. */
const pagado = precioSinIva
const propia: Promocion = {
  ...base,
  idUuid: 'b',
  tipo: 'monto',
  valor: 17.4,
  alcance: 'productos',
  idsProductos: ['5'],
}
/**
 * With a rule present, the rule picks the articles and `alcance` is not asked. At a list price of
 * 100 the customer would pay 116, so 120 saves nothing: its saving is held at 0, which still beats
 * the starting -1 but no real saving.
 */
const fija: Promocion = {
  ...base,
  idUuid: 'f',
  titulo: 'F',
  reglas: [{ id: 'r', idProducto: '5', modo: 'precioFijo', valor: 120 }],
}

describe('mejorPromocion', () => {
  it.each<[string, Promocion[], number, number, string | undefined]>([
    ['the narrower one wins on equal savings', [base, propia], 100, 85, 'b'],
    ['priority counts into that', [{ ...base, prioridad: 25 }, propia], 100, 85, 'a'],
    ['the first wins when all is equal', [base, { ...base, idUuid: 'c' }], 100, 85, 'a'],
    [
      'pieces for the price of one change no unit price',
      [{ ...base, tipo: 'nxm', valor: 3 }],
      100,
      100,
      undefined,
    ],
    ['a fixed price may raise the price', [fija], 100, pagado(120), 'f'],
    [
      'a fixed price is what is paid',
      [{ ...fija, reglas: [{ ...fija.reglas[0]!, valor: 12 }] }],
      pagado(18),
      pagado(12),
      'f',
    ],
    ['nor below nothing', [{ ...fija, reglas: [{ ...fija.reglas[0]!, valor: -5 }] }], pagado(18), 0, 'f'],
    ['so are pesos off', [{ ...propia, valor: 1.5 }], pagado(18), pagado(16.5), 'b'],
    ['but never more than it costs', [{ ...propia, valor: 30 }], pagado(18), 0, 'b'],
    ['but loses to any saving', [fija, base], 100, 85, 'a'],
    ['no price falls below zero', [{ ...base, valor: 150 }], 100, 0, 'a'],
    ['a hundred cost a hundred times $12.33', [base], 12.5, pagado(12.33), 'a'],
    ['with VAT where the price has it: 18 pesos', [{ ...base, valor: 10 }], 17.241379, 15.517241, 'a'],
    ['other articles keep their price', [{ ...propia, idsProductos: ['6'] }], 100, 100, undefined],
    ['and keep it to the last decimal', [{ ...propia, idsProductos: ['6'] }], 6.034483, 6.034483, undefined],
    [
      'a department has its own',
      [{ ...base, alcance: 'departamento', idDepartamento: 'lacteos' }],
      100,
      85,
      'a',
    ],
    ['switched off', [{ ...base, apagada: true }], 100, 100, undefined],
  ])('%s', (_caso, promociones, lista, precio, id) => {
    // The article carries its department as a number, the promotion as an id, so the number has to
    // come from `asignarNumero` for the same id. No moment is passed; the fixtures have no dates,
    // so the clock does not matter.
    const mejor = mejorPromocion(
      { idUuid: '5', idDepartamento: asignarNumero('taxonomia', 'lacteos') },
      promociones,
      lista,
    )
    expect(mejor).toMatchObject({ precio, precioLista: lista })
    expect(mejor.idPromocion).toBe(id)
  })

  // A label rounded to 13 % would promise more than the 12.5 % taken off.
  it.each([
    [12.5, '-12.5% A'],
    [15, '-15% A'],
  ])('promises no more than it takes off: %d', (valor, etiqueta) => {
    expect(mejorPromocion({ idUuid: '5' }, [{ ...base, valor }], 100).etiqueta).toBe(etiqueta)
  })

  it('is in force from its first to its last instant', () => {
    const hasta = new Date(2025, 0, 31)
    expect(promocionVigente({ ...base, hasta }, hasta)).toBe(true)
    // The end is an instant, not a whole day: nine in the morning of the 31st is already past its
    // midnight.
    expect(promocionVigente({ ...base, hasta }, new Date(2025, 0, 31, 9))).toBe(false)
  })
})
