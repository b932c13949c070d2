/*
 * Sets up one vehicle, 2012 to 2018, and six parts that relate to it differently, then compares
 * the mark each part bears with whether a list keeps it. The two can differ, so both are written
 * into one string. The order of search results is checked on the same parts.
 */
import { beforeEach, expect, it } from 'vitest'
import { leerVehiculoVenta } from '#business/document/VehiculoVenta'
import { nuevoUuid } from '#data/database/ids'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { articuloDePrueba } from '#features/pos/pruebas'
import { fichaDePrueba, vehiculoDePrueba } from '../pruebas'
import { FitVehiculo, textoFitPieza } from './FitVehiculo'

beforeEach(() => abrirBaseDePrueba())

it('judges a part by years, position and notes, and puts what was made for the vehicle first', async () => {
  const { idUuid: idVehiculo } = await vehiculoDePrueba({ anioDesde: 2012, anioHasta: 2018 })
  // Verdicts are kept by product UUID, so each part needs its own.
  const pieza = () => articuloDePrueba({ idUuid: nuevoUuid() })
  const [suyos, propios, traseras] = [pieza(), pieza(), pieza()]
  const [universal, nada, ajena] = [pieza(), pieza(), pieza()]
  // Both entries end before 2015, which makes that year "Para otros años"; with no year given both
  // apply, and the one note decides the mark.
  await fichaDePrueba(suyos, {}, [
    { idVehiculo, anioDesde: 2012, anioHasta: 2014, posicion: 'delantera', notas: 'SIN ABS' },
    { idVehiculo, posicion: 'unica', anioDesde: 2012, anioHasta: 2013 },
  ])
  // Names no years, so the vehicle's own decide: 2015 is compatible, 2019 gets no mark.
  await fichaDePrueba(propios, {}, [{ idVehiculo }])
  await fichaDePrueba(traseras, {}, [{ idVehiculo, posicion: 'trasera' }])
  await fichaDePrueba(universal, { es_universal: true })
  const otro = await vehiculoDePrueba({})
  await fichaDePrueba(ajena, {}, [{ idVehiculo: otro.idUuid }])
  const juicios = (datos: object) => {
    const fit = new FitVehiculo(() => leerVehiculoVenta(datos))
    // A trailing " -" means that the list drops the part.
    return [suyos, propios, traseras, universal, nada, ajena].map(
      articulo => `${textoFitPieza(fit.de(articulo))}${fit.admite(articulo) ? '' : ' -'}`,
    )
  }
  const [notas, deOtro] = ['Revisar notas · SIN ABS', ' -']
  expect(juicios({ idVehiculo })).toEqual([notas, 'Compatible', 'Compatible', 'Universal', ' -', deOtro])
  expect(juicios({ idVehiculo, anio: 2015, posicion: 'delantera' })).toEqual([
    'Para otros años -',
    'Compatible',
    'Para otra posición -',
    'Universal',
    ' -',
    deOtro,
  ])
  // The front ones come in pairs.
  expect(juicios({ idVehiculo, posicion: 'delantera_izq' })[0]).toBe(notas)
  // Of a part without years nobody has said that it doesn't fit others: a list keeps it, and no mark vouches for it.
  expect(juicios({ idVehiculo, anio: 2019 })).toEqual([
    'Para otros años -',
    '',
    '',
    'Universal',
    ' -',
    deOtro,
  ])
  const todas = [nada, universal, ajena, suyos, propios]
  const enOrden = (datos: object) => new FitVehiculo(() => leerVehiculoVenta(datos)).ordenar(todas)
  // Parts that aren't admitted follow in the order they were found, so nothing disappears from a
  // search.
  expect(enOrden({ idVehiculo })).toEqual([propios, suyos, universal, nada, ajena])
  // Without a vehicle the very same array comes back, not a copy.
  expect(enOrden({})).toBe(todas)
  // A plate alone names no catalogue vehicle, so only the universal part is admitted.
  expect(juicios({ placa: 'ABC123' })).toEqual([' -', ' -', ' -', 'Universal', ' -', ' -'])
})
