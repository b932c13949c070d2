/*
 * Sells under a running campaign with another already over beside it, and checks the summary
 * before and after the campaigns are deleted.
 */
import { expect, it } from 'vitest'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { guardarCampana } from '#business/price/pruebas'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { resumirCampanas } from './descuentosCampana'

it('each campaign tells what it sold and took off, also one that is over or sold nothing', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { promociones: true },
    articulos: [{ nombre: 'Foco', precioVenta: 100, stock: 9 }],
  })
  await guardarCampana('buen fin', { valor: 25 })
  await guardarCampana('verano', { valor: 25, hasta: new Date(2020, 7, 31) })
  await caja.agregarArticulo(articulo('Foco'), 2)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  // Whatever else is taken off the whole ticket is no discount of the campaign.
  await caja.agregarArticulo(articulo('Foco'), 2)
  caja.actual.fijarDescuento('50')
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  const campanas = await resumirCampanas()
  // A lamp costs 116 with VAT, two cost 232, and a quarter less is 174. The second ticket loses 50
  // more and comes to 124: 174 + 124 = 298 sold, but 58 + 58 = 116 as discount.
  expect(campanas.sort((una, otra) => otra.ventas - una.ventas)).toMatchObject([
    { nombre: 'buen fin', ventas: 2, vendido: 298, descuento: 116, activa: true },
    { nombre: 'verano', ventas: 0, descuento: 0, activa: false },
  ])

  // The sales outlive the campaign. The one that sold nothing disappears from the summary.
  await obtenerCampanas().borrar(obtenerCampanas().todos)
  expect(await resumirCampanas()).toMatchObject([{ ventas: 2, descuento: 116, activa: false }])
})
