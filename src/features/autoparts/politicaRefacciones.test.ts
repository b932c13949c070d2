/*
 * Checks how loosely typed settings are read.
 */
import { expect, it } from 'vitest'
import { leerPoliticaRefacciones } from './politicaRefacciones'

it('takes what a shop has settled, and the usual value where that is none', () => {
  // Text "20" counts as a number, 91 is over the limit of 90 and gives way to 10, 45.9 loses its
  // fraction, and an empty legend stays empty.
  const leida = leerPoliticaRefacciones({
    descuento_taller_pct: '20',
    descuento_mecanico_pct: 91,
    dias_devolucion_casco: 45.9,
    dias_vigencia_encargo: 0,
    leyenda_partes_electricas: '',
    devolucion_electrica_rol: ' PROHIBIDO ',
  })
  expect(leida).toMatchObject({
    descuento_taller_pct: 20,
    descuento_mecanico_pct: 10,
    dias_devolucion_casco: 45,
    dias_vigencia_encargo: 15,
    leyenda_partes_electricas: '',
    devolucion_electrica_rol: 'prohibido',
  })
})
