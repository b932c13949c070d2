/*
 * Checks how one taxed document shows net or gross figures, by the shop's preference or by the
 * argument that overrides it.
 */
import { expect, test } from 'vitest'
import { registrar } from '#registry'
import { cifrasVistas } from './cifrasVistas'

test('a shop that types its prices without VAT sees a document so, but with it beside prices as they are paid', () => {
  registrar('PreferenciasApp', { tecleaPreciosConIva: false } as never)
  const de = (comoSePagan?: boolean) =>
    cifrasVistas([{ cantidad: 2, precioUnitario: 50 }], { subtotal: 100, ivaMonto: 16 }, comoSePagan)
  expect(de()).toMatchObject({ importes: [100], precios: [50], sinIva: true })
  // 100 plus 16 of VAT, over 2 pieces.
  expect(de(true)).toMatchObject({ importes: [116], precios: [58], sinIva: false })
})
