/*
 * Checks that tills get the same names whatever order their cuts arrive in.
 */
import { expect, it } from 'vitest'
import { nombrarCajas } from './nombrarCajas'

it.each([
  [
    'tells nameless tills apart',
    ['yo:', 'b:', 'a:', 'b:'],
    ['', 'Otra caja 1', 'Otra caja 2', 'Otra caja 1'],
  ],
  ['numbers nobody who is alone', ['yo:', 'a:', 'b:Bodega'], ['', 'Otra caja', 'Bodega']],
  ['knows a till by the name that it got later', ['a:', 'a:Mostrador'], ['Mostrador', 'Mostrador']],
])('%s', (_, dichos, nombres) => {
  const cierres = dichos.map((dicho, i) => {
    const [equipo = '', caja = ''] = dicho.split(':')
    return { idUuid: `0${i}`, equipo, caja }
  })
  // The list goes in reversed, so only idUuid can give the order: 'b' at 01 comes before 'a' at 02
  // and becomes 'Otra caja 1'.
  expect(cierres.map(nombrarCajas(cierres.toReversed(), 'yo'))).toEqual(nombres)
})
