/*
 * Checks the exact place of the help card for windows with and without a control, and one window
 * that has no room. Each row compares the rounded point and `libre` together, so another margin,
 * gap or search step changes the expected numbers.
 */
import { expect, it } from 'vitest'
import { colocarTarjeta } from './colocarTarjeta'

const caja = (left: number, top: number, ancho: number, alto: number) => ({
  left,
  top,
  right: left + ancho,
  bottom: top + alto,
})
const telefono = { ancho: 390, alto: 800 }
const tarjeta = { ancho: 360, alto: 220 }
const cobro = caja(0, 700, 390, 100)

// The third row comes from the search: x can only be 16, and y goes up from 566 by 16 to 374, the
// last place that clears the list ending at 360.
it.each([
  ['below its control', telefono, caja(16, 100, 358, 50), [], { x: 15, y: 162, libre: true }],
  [
    'above it, where the total stands below',
    telefono,
    caja(250, 710, 130, 60),
    [cobro],
    { x: 16, y: 478, libre: true },
  ],
  [
    'between a list of results and the total',
    telefono,
    caja(16, 60, 358, 50),
    [caja(16, 110, 358, 250), cobro],
    { x: 16, y: 374, libre: true },
  ],
  [
    'beside the column that its button stands in',
    { ancho: 1280, alto: 800 },
    caja(900, 460, 350, 60),
    [caja(884, 118, 380, 254), caja(884, 384, 380, 202), caja(16, 118, 766, 50)],
    { x: 522, y: 374, libre: true },
  ],
  [
    'over the bar at the foot, without a control',
    telefono,
    undefined,
    [cobro],
    { x: 16, y: 470, libre: true },
  ],
  [
    'in a corner without a control',
    { ancho: 1280, alto: 800 },
    undefined,
    [],
    { x: 906, y: 566, libre: true },
  ],
])('stands %s', (_, ventana, ancla, ocupados, lugar) => {
  expect(colocarTarjeta(tarjeta, ventana, ancla, ocupados)).toEqual(lugar)
})

// The card can start between y 14 and 206 and so ends between 234 and 426: wherever it stands it
// meets the list, which goes from 110 to 310.
it('says so where it would cover what is needed: with the keyboard open there is no room', () => {
  const conTeclado = { ancho: 390, alto: 440 }
  const ocupados = [caja(16, 110, 358, 200), caja(0, 340, 390, 100)]
  expect(colocarTarjeta(tarjeta, conTeclado, caja(16, 60, 358, 50), ocupados).libre).toBe(false)
})
