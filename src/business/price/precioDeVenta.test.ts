/*
 * Runs `precioDeVenta` on one article under varying quantity, offer, customer level, size and
 * batch cost, and checks the price and what the line says about it. The table gives prices as the
 * customer pays them, while catalogue and line are net, so `precioConIva` stands between the two.
 * A case names only the conditions that differ from a single piece sold without any.
 */
import { describe, expect, it } from 'vitest'
import { leerArticuloJson } from '../article/Articulo'
import type { Promocion } from './Promocion'
import { precioConIva, precioSinIva } from './precioConIva'
import { type CondicionesVenta, precioDeVenta } from './precioDeVenta'

/** $18.00, $15.00 from six on, and $10.00 to the shop. */
const crema = leerArticuloJson({
  idArticulo: 5,
  precioVenta: precioSinIva(18),
  precioMayoreo: precioSinIva(15),
  cantidadMinMayoreo: 6,
  precioCompra: 10,
})
/**
 * It covers all articles and has no dates, so it is in force whenever the test runs.
 */
const oferta = (valor: number, mas: Partial<Promocion> = {}): Promocion => ({
  idUuid: 'o',
  titulo: 'Hoy',
  tipo: 'porcentaje',
  valor,
  alcance: 'todos',
  idDepartamento: '',
  idsProductos: [],
  reglas: [],
  prioridad: 0,
  apagada: false,
  ...mas,
})
/**
 * This level alone brings 18 down to 15.30. It is not combined with other reductions: the
 * wholesale 15 and the 14.40 of a 20 % offer are lower, so they are charged instead.
 */
const taller = { nivelPrecio: 'taller', descuentoFijoPct: 0 }

describe('one piece', () => {
  // A size with a different price loses the wholesale price, so six at 25 stay at 25; at 18 it
  // counts as the article itself and six cost 15. The trade price of 13 is net, hence 15.08 to
  // pay. It is dropped for the size at 40, where the level leaves 34.
  it.each<[string, Partial<CondicionesVenta>, number]>([
    ['costs what stands on the shelf', {}, 18],
    ['less, where there are six', { cantidad: 6 }, 15],
    ['10 % less with an offer', { promociones: [oferta(10)] }, 16.2],
    ['and also off the wholesale price', { cantidad: 6, promociones: [oferta(10)] }, 13.5],
    ['less for a workshop', { cliente: taller }, 15.3],
    ['but never more than anybody else pays', { cliente: taller, cantidad: 6 }, 15],
    ['nor with an offer', { cliente: taller, promociones: [oferta(20)] }, 14.4],
    [
      'what its part sheet says for a workshop',
      { cliente: taller, tarifas: { precios: { taller: 13 } } },
      15.08,
    ],
    [
      'but a size with a price of its own has no part in that',
      { cliente: taller, tarifas: { precios: { taller: 13 } }, variante: { precio: precioSinIva(40) } },
      34,
    ],
    ['what its size costs', { variante: { precio: precioSinIva(25) }, cantidad: 6 }, 25],
    [
      'a size that costs the same is one of many',
      { variante: { precio: precioSinIva(18) }, cantidad: 6 },
      15,
    ],
    ['offers are for all sizes', { variante: { precio: precioSinIva(20) }, promociones: [oferta(10)] }, 18],
  ])('%s', (_caso, condiciones, pagado) => {
    const { deLinea } = precioDeVenta(crema, { cantidad: 1, ...condiciones })
    expect(precioConIva(deLinea.precioUnitario)).toBe(pagado)
    // The same shelf price at 0 %: no VAT is added to it later.
    const sinIva = precioDeVenta({ ...crema, tasaIva: '0' }, { cantidad: 1, ...condiciones })
    // At 0 % `netoDeLista` puts the full 18 into the line; at 16 % the line holds 15.517241 and
    // VAT is added later.
    expect(sinIva.deLinea.precioUnitario).toBe(pagado)
  })

  it('is never sold to a workshop for less than it cost, out of whichever batch', () => {
    // A batch cost goes before the article's 10. The workshop's 15.30 is about 13.19 net: a cost
    // of 10 leaves it alone, 14 lifts it to 14. A cost of 17 comes to 19.72 with VAT, above the
    // shelf's 18, so the level's price is not used.
    const venta = (costoLote?: number) => precioDeVenta(crema, { cantidad: 1, cliente: taller, costoLote })
    expect(venta()).toMatchObject({ costo: 10, pisoAplicado: false })
    expect(venta(14)).toMatchObject({ costo: 14, pisoAplicado: true, deLinea: { precioUnitario: 14 } })
    // Above the shelf price he pays that one, as everybody does.
    expect(precioConIva(venta(17).deLinea.precioUnitario)).toBe(18)
  })

  it('says what it would have cost, and what made it cheaper', () => {
    // The offer is taken off the price for six, so `precioLista` is 15 here. Without an offer it
    // is the shelf price of 18, even when the wholesale price is charged.
    expect(precioDeVenta(crema, { cantidad: 6, promociones: [oferta(10)] }).deLinea).toMatchObject({
      precioLista: precioSinIva(15),
      idPromocion: 'o',
      modoPromo: 'porcentaje',
      valorPromo: 10,
      etiquetaPromo: '-10% Hoy',
    })
    expect(precioDeVenta(crema, { cantidad: 6 }).deLinea).toMatchObject({
      precioLista: precioSinIva(18),
      idPromocion: undefined,
    })
  })
})

it('names the list price also where an offer came off the wholesale price', () => {
  const { lista, deLinea } = precioDeVenta(crema, { cantidad: 6, promociones: [oferta(10)] })
  expect([lista, deLinea.precioLista!].map(precio => precioConIva(precio))).toEqual([18, 15])
})
