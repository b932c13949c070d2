/*
 * Checks how a search text, a VIN or a customer's name for a car is matched to the vehicles of a
 * list, and what remains to search for afterwards. Most cases share one small list, whose year
 * ranges the expected results rest on; where similar models must be told apart, a test builds its
 * own. Expected texts are the labels that users see, so a change of wording fails here, too.
 */
import { expect, it } from 'vitest'
import { hallarVehiculo, leerIntencion, sinVehiculo } from './leerIntencion'

/**
 * The version stays empty because a VIN is compared with it: only a vehicle registered from a
 * number carries one there.
 */
const vehiculo = (marca: string, modelo: string, anioDesde: number, anioHasta: number, motor = '') => ({
  marca,
  modelo,
  anioDesde,
  anioHasta,
  motor,
  versionSubmodelo: '',
})
/**
 * The two Versas differ in their years alone, and the seven Fords are one more than the six that
 * may be suggested.
 */
const vehiculos = [
  vehiculo('NISSAN', 'TSURU III', 1992, 2017, '1.6L'),
  vehiculo('NISSAN', 'VERSA', 2012, 2019, '1.6L'),
  vehiculo('NISSAN', 'VERSA', 2020, 2026, '1.6L'),
  vehiculo('VOLKSWAGEN', 'JETTA A4', 1999, 2015, '2.0L'),
  vehiculo('ITALIKA', 'FT150', 2010, 2026, '150CC'),
  vehiculo('MERCEDES-BENZ', 'SPRINTER', 2007, 2018),
  ...Array.from({ length: 7 }, (_, i) => vehiculo('FORD', `F-${i}50`, 2000, 2010)),
]
/**
 * Flattened to four texts, so that a row of the table can be compared at once; the first year
 * tells the two Versas apart.
 */
const leer = (texto: string) => {
  // Plays a shop with a single part code: any beginning of CGL125 counts as a code, while "abc123"
  // does not and is read as a plate.
  const { tipo, rotulo, sugeridos, altas } = leerIntencion(texto, vehiculos, escrito =>
    'CGL125'.startsWith(escrito),
  )
  return [tipo, rotulo, sugeridos.map(v => `${v.modelo} ${v.anioDesde}`).join(', '), altas.join(', ')]
}

// For "versa 2021" both Versas get 40 points for the word, and the one of 2020 to 2026 gets 20
// more for the year, so it comes first. The last two VINs differ only in the ninth sign, the check
// digit.
it.each([
  ['balata tsuru 2004', 'vehiculoYmm', 'Vehículo (marca/año)', 'TSURU III 1992', ''],
  ['versa 2021', 'vehiculoYmm', 'Vehículo (marca/año)', 'VERSA 2020, VERSA 2012', ''],
  ['filtro vw jetta', 'textoLibre', 'Búsqueda de pieza', 'JETTA A4 1999', ''],
  ['mercedes benz', 'textoLibre', 'Búsqueda de pieza', 'SPRINTER 2007', ''],
  ['balata delantera', 'textoLibre', 'Búsqueda de pieza', '', ''],
  ['ft150', 'codigoParte', 'Número de parte', 'FT150 2010', ''],
  ['CGL125', 'codigoParte', 'Número de parte', '', ''],
  ['abc123', 'placa', 'Placa detectada', '', ''],
  // The letter of the year begins anew after thirty: what the shop sells for tells which, or the user does.
  ['3N1EB31SXSK300001', 'vin', 'VIN · NISSAN · 2025 o 1995', 'TSURU III 1992, VERSA 2020', ''],
  ['3VWEB31S9AK300001', 'vin', 'VIN · VOLKSWAGEN · 2010', 'JETTA A4 1999', ''],
  ['3VWEB31S7SK300001', 'vin', 'VIN · VOLKSWAGEN · 2025 o 1995', '', '2025, 1995'],
  ['3VWEB31S8SK300001', 'vin', 'VIN no válido', '', ''],
])('understands "%s"', (texto, ...esperado) => expect(leer(texto)).toEqual(esperado))

it('knows a car again that was registered from its number, and takes no other one for it', () => {
  const [vw, ajeno] = ['3VWEB31S7SK300001', '1M8GDM9AXKP042788']
  const registrados = [
    { ...vehiculo('VOLKSWAGEN', 'VIN 1995', 1995, 1995), versionSubmodelo: vw },
    { ...vehiculo('POR CONFIRMAR', 'VIN 1989', 1989, 1989), versionSubmodelo: ajeno },
    // Somebody has told since what model it is.
    { ...vehiculo('NISSAN', 'PATHFINDER', 2005, 2012), versionSubmodelo: '3N1EB31SXSK300001' },
  ]
  // Here nothing counts as a part code, so the results come from the vehicles alone.
  const leido = (vin: string) => {
    const { rotulo, sugeridos, altas } = leerIntencion(vin, [...vehiculos, ...registrados], () => false)
    return [rotulo, sugeridos.map(({ modelo }) => modelo), altas]
  }
  expect(leido(vw)).toEqual(['VIN · VOLKSWAGEN · 1995', ['VIN 1995'], []])
  expect(leido(ajeno)).toEqual(['VIN · 1989', ['VIN 1989'], []])
  // The Pathfinder of 2005 to 2012 covers neither 2025 nor 1995; it is found by its number alone.
  expect(leido('3N1EB31SXSK300001').slice(1)).toEqual([['PATHFINDER'], []])
  expect(leido('3VWEB31S9SK300002')).toEqual(['VIN · VOLKSWAGEN · 2025 o 1995', [], [2025, 1995]])
  // The car named "VIN 1995" would win by its year, were it not left out of searches by words.
  expect(leido('balata volkswagen 1995')[1]).toEqual(['JETTA A4'])
})

it.each([
  ['cr-v 2018', 'CR-V'],
  ['balatas honda crv', 'CR-V'],
  ['f150', 'F-150 / LOBO'],
  ['np 300', 'NP300'],
  ['mazda 3 2016', 'MAZDA 3'],
  ['italika 150', 'FT150'],
  ['pulsar 200', 'PULSAR NS200'],
  ['balatas chevy 2012', 'CHEVY'],
  ['150', undefined],
])('knows the model of "%s", with or without its hyphen or blank', (texto, modelo) => {
  // All have the same years, so only the words can decide.
  const suyos = [
    ['HONDA', 'CR-V'],
    ['HONDA', 'CITY'],
    ['FORD', 'F-150 / LOBO'],
    ['CHEVROLET', 'AVEO'],
    ['CHEVROLET', 'CHEVY'],
    ['NISSAN', 'NP300'],
    ['HINO', 'SERIE 300'],
    ['MAZDA', 'MAZDA 3'],
    ['MAZDA', 'CX-5'],
    ['ITALIKA', 'DM200'],
    ['ITALIKA', 'FT150'],
    ['BAJAJ', 'PULSAR NS160'],
    ['BAJAJ', 'PULSAR NS200'],
  ].map(([marca = '', suyo = '']) => vehiculo(marca, suyo, 2010, 2026))
  const intencion = leerIntencion(texto, suyos, () => false)
  expect(intencion.sugeridos.map(uno => uno.modelo)).toEqual(modelo ? [modelo] : [])
  // Nothing of it is left to search for once that one is chosen.
  if (modelo) expect(sinVehiculo(intencion, intencion.sugeridos[0]!)).toBe(/balatas/.exec(texto)?.[0] ?? '')
})

it('suggests six of many', () =>
  expect(leerIntencion('ford 2005', vehiculos, () => false).sugeridos).toHaveLength(6))

it.each([
  ['balata tsuru 2004', 'balata'],
  ['balatas para un tsuru del 2004', 'balatas'],
  ['Filtro Nissan Tsuru', 'Filtro'],
  ['tsuru 95 clutch', '95 clutch'],
])('goes on searching "%s" for "%s" once the vehicle is chosen', (texto, queda) =>
  expect(
    sinVehiculo(
      leerIntencion(texto, vehiculos, () => false),
      vehiculos[0]!,
    ),
  ).toBe(queda),
)

// Stricter than a search: two Versas without a year give nothing, and a bare 150 needs its make
// beside it.
it.each([
  ['NISSAN VERSA', 2015, 'VERSA 2012'],
  ['NISSAN VERSA', undefined, undefined],
  ['NISSAN TSURU', 2020, undefined],
  ['NISSAN SENTRA', 2005, undefined],
  ['Jetta', 2005, 'JETTA A4 1999'],
  ['FT150', undefined, 'FT150 2010'],
  ['CAMIONETA 3', 2015, undefined],
  // Numbers of a fleet, and no Jetta nor F-150.
  ['JET 3', 2005, undefined],
  ['150', undefined, undefined],
  ['ITALIKA 150', undefined, 'FT150 2010'],
  ['', 2015, undefined],
])('knows which vehicle a customer’s "%s" of %s is', (nombre, anio, esperado) => {
  const hallado = hallarVehiculo(nombre, anio, vehiculos)
  expect(hallado && `${hallado.modelo} ${hallado.anioDesde}`).toBe(esperado)
})
