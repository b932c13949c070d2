/*
 * Checks that amounts with VAT survive being kept without it: prices on their way through a cloud
 * row and back, costs after rounding to four decimals. The amounts with VAT are compared exactly,
 * so a cent of difference fails.
 */
import { expect, test } from 'vitest'
import { redondear4 } from '#data/database/valores'
import { articuloAFila, leerArticuloFila } from '#features/catalogue/filaArticulo'
import { leerArticuloJson } from '../article/Articulo'
import { costoCobrado, precioConIva, precioSinIva } from './precioConIva'

test.each([0.01, 6.99, 7, 12.5, 99.9, 1234.56])(
  'a price of %d with VAT is the same after a trip to the cloud',
  precio => {
    const guardado = { ...leerArticuloJson({ nombre: 'Foco' }), precioVenta: precioSinIva(precio) }
    expect(precioConIva(guardado.precioVenta)).toBe(precio)
    // With the local article as second argument both 6.99 and 7 have to come back, though net they
    // are both 6.03 in whole cents.
    const devuelto = leerArticuloFila(articuloAFila(guardado), guardado)
    expect(precioConIva(devuelto.precioVenta)).toBe(precio)
  },
)

test.each([0.5, 6.5, 7, 12.5, 99.9, 1250])(
  'a price of %d with VAT is the same at a till that only knows it from the cloud',
  precio => {
    const neto = precioSinIva(precio)
    const mayoreo = { precioMayoreo: neto, cantidadMinMayoreo: 10 }
    const articulo = { ...leerArticuloJson({ nombre: 'Foco' }), precioVenta: neto, ...mayoreo }
    expect(leerArticuloFila(articuloAFila(articulo))).toMatchObject({
      precioVenta: neto,
      precioMayoreo: neto,
    })
  },
)

test('what a supplier charges for one is the same once it was kept without VAT, and so are a thousand', () => {
  for (const iva of [0, 0.08, 0.16])
    for (let centavos = 1; centavos <= 200_000; centavos += 7) {
      const costo = centavos / 100
      // 22.50 at 16 % is kept as 19.3966. Times 1.16 that is 22.500056, and `costoCobrado` returns
      // 22.50 because it leads back to 19.3966.
      expect(costoCobrado(redondear4(costo / (1 + iva)), iva)).toBe(costo)
    }
  // By the invoice of screws that cost less than a cent.
  expect(costoCobrado(0.0333, 0)).toBe(0.0333)
  // Kept as 0.0287. The whole cents, 0.03, would lead to 0.0259 instead, so the result stays at
  // four decimals.
  expect(costoCobrado(redondear4(0.0333 / 1.16), 0.16)).toBe(0.0333)
})
