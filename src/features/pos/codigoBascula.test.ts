/*
 * Checks how a 13-digit scale label becomes an article and its kilos, and how label settings are
 * read. Labels are built from twelve digits plus a computed check digit, then looked up among two
 * sample articles under weight or price settings. Cases that must give nothing sit beside those
 * that succeed.
 */
import { expect, it } from 'vitest'
import { precioConIva, precioSinIva } from '#business/price/precioConIva'
import { articuloDeCodigoBascula, digitoControlEan13, leerConfigEtiqueta } from './codigoBascula'
import { articuloDePrueba } from './pruebas'

const etiqueta = (doce: string) => doce + digitoControlEan13(doce)
/**
 * Priced so that a kilo costs 91 with VAT: a label of 04550 reads as 45.50, and 45.50 / 91 gives
 * 0.5 kilos.
 */
const queso = articuloDePrueba({ idArticulo: 1, nombre: 'Queso', plu: 42, precioVenta: precioSinIva(91) })
/**
 * Found through its key, which equals the five printed digits; its zero price leaves a price label
 * without kilos.
 */
const jamon = articuloDePrueba({ idArticulo: 2, nombre: 'Jamón', sku: '00077', precioVenta: 0 })
const peso = leerConfigEtiqueta(undefined)
const precio = leerConfigEtiqueta({ modo: 'precio' })

it.each([
  ['kilos', peso, etiqueta('200004201250'), 'Queso', 1.25],
  ['a price with VAT, turned into kilos', precio, etiqueta('200004204550'), 'Queso', 0.5],
  ['no PLU, but the shop’s key', peso, etiqueta('200007700500'), 'Jamón', 0.5],
  ['a price without a price per kilo', precio, etiqueta('200007704550'), undefined],
  ['no weight', peso, etiqueta('200004200000'), undefined],
  ['another prefix', peso, etiqueta('210004201250'), undefined],
  ['a wrong check digit', peso, `200004201250${(digitoControlEan13('200004201250') + 1) % 10}`, undefined],
  ['labels switched off', leerConfigEtiqueta({ activa: false }), etiqueta('200004201250'), undefined],
  [
    'four digits for the PLU',
    leerConfigEtiqueta({ digitos_plu: 4, decimales: 3 }),
    etiqueta('200042001250'),
    'Queso',
    1.25,
  ],
])('%s', (_caso, config, codigo, nombre?: string, kilos?: number) => {
  const leido = articuloDeCodigoBascula(config, codigo, [queso, jamon], precioConIva)
  // An unread label leaves both sides undefined, so one assertion covers hits and misses.
  expect(leido && [leido.articulo.nombre, leido.kilos]).toEqual(nombre && [nombre, kilos])
})

it('leaves a code alone that is an article’s own, or that two articles share', () => {
  const codigo = etiqueta('200004201250')
  const propio = articuloDePrueba({ idArticulo: 3, codigoBarras: codigo })
  expect(articuloDeCodigoBascula(peso, codigo, [queso, propio], precioConIva)).toBeUndefined()
  expect(
    articuloDeCodigoBascula(peso, codigo, [queso, { ...queso, idArticulo: 4 }], precioConIva),
  ).toBeUndefined()
})

it('falls back on sound settings, field by field', () => {
  // '31' doesn't start with 2, ' 21' is trimmed and merged with '21', and 9 decimals exceed 3, so
  // price mode's 2 applies.
  expect(leerConfigEtiqueta({ prefijos: ['31', ' 21', '21'], modo: 'precio', decimales: 9 })).toEqual({
    activa: true,
    prefijos: ['21'],
    modo: 'precio',
    digitosPlu: 5,
    decimales: 2,
  })
})
