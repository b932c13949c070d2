import { expect, it } from 'vitest'
import { leerPromocion, promocionAJson } from '#business/price/Promocion'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { abrirCaja, alContado, responder } from '#features/pos/pruebas'
import { resumirCampanas } from './descuentosCampana'

it('each campaign tells what it sold and took off, also one that is over or sold nothing', async () => {
  const { caja, articulo } = await abrirCaja({
    modulos: { promociones: true },
    articulos: [{ nombre: 'Foco', precioVenta: 100, stock: 9 }],
  })
  await guardarEnEquipo(tx => {
    for (const [id, hasta] of [
      ['buen fin', null],
      ['verano', '2020-08-31T00:00:00.000Z'],
    ]) {
      const campana = leerPromocion({ id, titulo: id, extra: { tipo: 'porcentaje', valor: 25, hasta } })!
      tx.guardar('promociones_local', {
        id: id!,
        json: JSON.stringify(promocionAJson(campana)),
        updatedAt: id!,
      })
    }
  })
  await caja.agregarArticulo(articulo('Foco'), 2)
  await Promise.all([caja.cobrarVenta(), responder(...alContado)])
  const campanas = await resumirCampanas()
  expect(campanas.sort((una, otra) => otra.ventas - una.ventas)).toMatchObject([
    { nombre: 'buen fin', ventas: 1, vendido: 174, descuento: 58, activa: true },
    { nombre: 'verano', ventas: 0, descuento: 0, activa: false },
  ])
})
