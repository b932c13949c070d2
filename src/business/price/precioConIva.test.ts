import { expect, test } from 'vitest'
import { articuloAFila, leerArticuloFila } from '#features/catalogue/filaArticulo'
import { leerArticuloJson } from '../article/Articulo'
import { precioConIva, precioSinIva } from './precioConIva'

test.each([0.01, 6.99, 7, 12.5, 99.9, 1234.56])(
  'a price of %d with VAT is the same after a trip to the cloud',
  precio => {
    const guardado = { ...leerArticuloJson({ nombre: 'Foco' }), precioVenta: precioSinIva(precio) }
    expect(precioConIva(guardado.precioVenta)).toBe(precio)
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
