/*
 * Checks the texts by which a customer is shown: his initials, the name on his card, and the
 * billing and other names, which stay empty where they would only repeat the shown one.
 */
import { expect, test } from 'vitest'
import { facturacionVisible, inicialesCliente, nombreVisible, otroNombre } from './textosCliente'

test.each([
  ['  juan   pérez  lópez ', 'JP'],
  ['ñ', 'Ñ'],
  ['Ferretería', 'FE'],
  ['  ', '?'],
])('%j has the initials %s', (nombre, iniciales) => {
  expect(inicialesCliente(nombre)).toBe(iniciales)
})

// Names are compared trimmed and without regard to case, so "RUIZ SA " adds nothing to "Ruiz SA".
// In the last row nothing is left to show, so the billing name counts as new.
test.each([
  {
    alias: ' Don Beto ',
    nombre: 'Alberto Ruiz',
    legal: 'Ruiz SA',
    visible: 'Don Beto',
    legalVisible: 'Ruiz SA',
    otro: 'Alberto Ruiz',
  },
  { alias: '', nombre: 'Ruiz SA', legal: 'RUIZ SA ', visible: 'Ruiz SA', legalVisible: '', otro: '' },
  { alias: 'Ruiz sa', nombre: 'Otro', legal: 'Ruiz SA', visible: 'Ruiz sa', legalVisible: '', otro: 'Otro' },
  { alias: ' ', nombre: '', legal: 'Ruiz SA', visible: '', legalVisible: 'Ruiz SA', otro: 'Ruiz SA' },
])('shows $visible and bills $legalVisible', ({ alias, nombre, legal, visible, legalVisible, otro }) => {
  const cliente = { idCliente: 1, nombreCliente: nombre, aliasCliente: alias, nombreFacturacion: legal }
  expect([nombreVisible(cliente), facturacionVisible(cliente), otroNombre(cliente)]).toEqual([
    visible,
    legalVisible,
    otro,
  ])
})
