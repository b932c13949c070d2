/*
 * Runs printed labels through the whole path from settings to kilos, then checks how odd settings
 * are repaired. Each case names the settings, the code, the article and the PLU and kilos
 * expected; a case without those two must be refused as no scale label.
 */
import { expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { precioSinIva } from '#business/price/precioConIva'
import { digitoControl } from '#nav/keyboard/codigoBarras'
import { kilosDe, leerCodigoBascula, leerConfigEtiqueta } from './codigoBascula'

/**
 * Completes twelve digits with their check digit, without which a code is refused.
 */
const etiqueta = (doce: string) => doce + digitoControl(doce)
const queso = leerArticuloJson({ nombre: 'Queso', precioVenta: precioSinIva(91) })
const jamon = leerArticuloJson({ nombre: 'Jamón', precioVenta: 0 })
const peso = leerConfigEtiqueta(undefined)
const precio = leerConfigEtiqueta({ modo: 'precio' })

// With five PLU digits, 20 00042 04550 reads as prefix, PLU and 45.50 pesos; at 91 a kilo that is
// 0.5 kg.
it.each([
  ['kilos', peso, etiqueta('200004201250'), queso, '00042', 1.25],
  ['a price with VAT, turned into kilos', precio, etiqueta('200004204550'), queso, '00042', 0.5],
  ['a price without a price per kilo', precio, etiqueta('200007704550'), jamon, '00077', 0],
  ['no weight', peso, etiqueta('200004200000'), queso, '00042', 0],
  ['another prefix', peso, etiqueta('210004201250'), queso],
  ['a wrong check digit', peso, `200004201250${(digitoControl('200004201250') + 1) % 10}`, queso],
  ['labels switched off', leerConfigEtiqueta({ activa: false }), etiqueta('200004201250'), queso],
  [
    'four digits for the PLU',
    leerConfigEtiqueta({ digitos_plu: 4, decimales: 3 }),
    etiqueta('200042001250'),
    queso,
    '0042',
    1.25,
  ],
])('%s', (_caso, config, codigo, articulo, plu?: string, kilos?: number) => {
  const leido = leerCodigoBascula(config, codigo)
  expect(leido && [leido.plu, kilosDe(leido, articulo)]).toEqual(plu && [plu, kilos])
})

it('falls back on sound settings, field by field', () => {
  // "31" doesn't begin with 2, " 21" and "21" are one prefix once trimmed, and 9 decimals exceed
  // the limit of 3, so price mode's 2 apply.
  expect(leerConfigEtiqueta({ prefijos: ['31', ' 21', '21'], modo: 'precio', decimales: 9 })).toEqual({
    activa: true,
    prefijos: ['21'],
    modo: 'precio',
    digitosPlu: 5,
    decimales: 2,
  })
})
