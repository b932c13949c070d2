import { expect, test } from 'vitest'
import { facturacionVisible, inicialesCliente, nombreVisible } from './textosCliente'

test.each([
  ['  juan   pérez  lópez ', 'JP'],
  ['ñ', 'Ñ'],
  ['Ferretería', 'FE'],
  ['  ', '?'],
])('%j has the initials %s', (nombre, iniciales) => {
  expect(inicialesCliente(nombre)).toBe(iniciales)
})

test.each([
  {
    alias: ' Don Beto ',
    nombre: 'Alberto Ruiz',
    legal: 'Ruiz SA',
    visible: 'Don Beto',
    legalVisible: 'Ruiz SA',
  },
  { alias: '', nombre: 'Ruiz SA', legal: 'RUIZ SA ', visible: 'Ruiz SA', legalVisible: '' },
  { alias: 'Ruiz sa', nombre: 'Otro', legal: 'Ruiz SA', visible: 'Ruiz sa', legalVisible: '' },
  { alias: ' ', nombre: '', legal: 'Ruiz SA', visible: '', legalVisible: 'Ruiz SA' },
])('shows $visible and bills $legalVisible', ({ alias, nombre, legal, visible, legalVisible }) => {
  const cliente = { idCliente: 1, nombreCliente: nombre, aliasCliente: alias, nombreFacturacion: legal }
  expect([nombreVisible(cliente), facturacionVisible(cliente)]).toEqual([visible, legalVisible])
})
