/*
 * Runs the two price rules on tables of small articles, one rule by quantity and one by customer
 * level, and then adds several customer prices up as a ticket. The expected prices are net; VAT
 * enters where a customer's price is brought to whole cents.
 */
import { describe, expect, it } from 'vitest'
import { calcularTotales, precioPagado } from '../document/totales'
import { precioPorCantidad, precioPorNivel } from './reglasPrecio'

const refresco = { precioVenta: 10, precioCompra: 6, precioMayoreo: 8.5, cantidadMinMayoreo: 12 }

describe('price by quantity', () => {
  // The minimum has a tolerance of 0.0001: 11.99995 + 0.0001 reaches 12, so the wholesale price
  // holds. With an ordinary price of 8, the 8.5 for many is ignored, and a negative price counts
  // as 0.
  it.each([
    [refresco, 6, 10, false],
    [refresco, 12, 8.5, true],
    [refresco, 11.99995, 8.5, true],
    [{ ...refresco, cantidadMinMayoreo: undefined }, 50, 10, false],
    [{ ...refresco, precioMayoreo: 0 }, 50, 10, false],
    // Its price was lowered below what many cost before.
    [{ ...refresco, precioVenta: 8 }, 12, 8, false],
    [{ precioVenta: -3, precioCompra: 0 }, 1, 0, false],
  ])('%o × %d', (articulo, cantidad, precio, mayoreo) => {
    expect(precioPorCantidad(articulo, cantidad)).toEqual({ precio, mayoreo })
  })
})

describe('price by customer level', () => {
  const descuentos = { descuentoMecanico: 10, descuentoTaller: 20, descuentoFlotilla: 30 }
  const balata = { precioVenta: 100, precioCompra: 50 }
  const nivel = (nivelPrecio: string, descuentoFijoPct = 0) => ({ nivelPrecio, descuentoFijoPct })

  // Round prices come back unchanged because they are whole cents with VAT too: 72.5 is 84.10. The
  // cost of 120 doesn't raise the public price, since that case returns before the floor is looked
  // at.
  it.each([
    ['no customer', balata, undefined, {}, 100, false],
    ['public, even below cost', { ...balata, precioCompra: 120 }, nivel('publico'), {}, 100, false],
    ['public with a discount of its own', balata, nivel('publico', 5), {}, 95, false],
    ['level discount', balata, nivel('mecanico'), {}, 90, false],
    ['the higher discount counts', balata, nivel('mecanico', 15), {}, 85, false],
    ['never below cost', { ...balata, precioCompra: 95 }, nivel('mecanico'), {}, 95, true],
    ['trade price before discounts', balata, nivel('taller'), { taller: 72.5 }, 72.5, false],
    ['fleet falls back to the workshop price', balata, nivel('flotilla'), { taller: 70 }, 70, false],
    [
      'with VAT: 18 pesos',
      { ...balata, precioVenta: 17.241379, precioCompra: 1 },
      nivel('mecanico'),
      {},
      15.517241,
      false,
    ],
    ['an unknown level has none', balata, nivel('MECANICO'), {}, 100, false],
  ])('%s', (_caso, articulo, cliente, gremio, precio, pisoAplicado) => {
    // The result's `nivel` is left out of the comparison.
    expect(precioPorNivel(articulo, cliente, { descuentos, precios: gremio })).toMatchObject({
      precio,
      pisoAplicado,
    })
  })

  it('several parts come to what their prices add up to', () => {
    const lineas = [80.76, 48.64, 58.55].map(precioVenta => {
      const { precio } = precioPorNivel({ precioVenta, precioCompra: 0 }, nivel('mecanico'), { descuentos })
      return { cantidad: 1, precioUnitario: precio }
    })
    // Each is rounded by itself: 80.76 less 10 % is 72.684, with VAT 84.31344, so 84.31. The
    // ticket must then come to 84.31 + 50.78 + 61.13.
    expect(lineas.map(precioPagado)).toEqual([84.31, 50.78, 61.13])
    expect(calcularTotales(lineas, { aplicaIva: true, tasaIva: 16 }).total).toBe(196.22)
  })
})
