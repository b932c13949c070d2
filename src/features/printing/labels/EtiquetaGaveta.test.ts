/*
 * Checks the vehicle text of a drawer label against a part with more vehicles than fit on it,
 * entered out of order and one of them twice.
 */
import { expect, it } from 'vitest'
import { fichaDePrueba, vehiculoDePrueba } from '#features/autoparts/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { datosEtiquetaGaveta } from './EtiquetaGaveta'

it('names on a drawer each vehicle once, by make and model', async () => {
  const { articulo } = await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: [{ nombre: 'Balata' }],
  })
  const nuevo = async (marca: string, modelo: string) =>
    (await vehiculoDePrueba({ marca, modelo, anioDesde: 2010, anioHasta: 2010 })).idUuid
  const [versa, jetta, aveo, march] = [
    await nuevo('NISSAN', 'VERSA'),
    await nuevo('VOLKSWAGEN', 'JETTA'),
    await nuevo('CHEVROLET', 'AVEO'),
    await nuevo('NISSAN', 'MARCH'),
  ]
  // Five rows name four vehicles. MARCH, in front and behind, must be merged before the cut to
  // three, or it would push VERSA out; JETTA comes last by make and is dropped.
  await fichaDePrueba(articulo('Balata'), { numero_parte: 'GP-1' }, [
    { idVehiculo: versa, posicion: 'trasera' },
    { idVehiculo: jetta },
    { idVehiculo: march, posicion: 'trasera' },
    { idVehiculo: march, posicion: 'delantera' },
    { idVehiculo: aveo },
  ])
  expect(datosEtiquetaGaveta(articulo('Balata')).aplicaciones).toBe(
    'CHEVROLET AVEO 2010 / NISSAN MARCH 2010 / NISSAN VERSA 2010',
  )
})
