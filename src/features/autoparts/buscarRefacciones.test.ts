/*
 * Runs the search, the vehicle fit, the filter and the readers of locations and texts against one
 * small index of four parts. The parts and the index are built once and shared, so a change to one
 * fixture can move results in several tests. Expected lists are in order, because ranking is part
 * of what is checked.
 */
import { expect, it, test } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { leerFichaRefaccion } from '#business/article/FichaRefaccion'
import { parteUbicacion, pasilloDeArticulo } from '#business/article/ubicacion'
import { leerVehiculoVenta } from '#business/document/VehiculoVenta'
import { aplicarFiltroRefaccion, buscarPorCodigo, SIN_FILTRO } from './buscarRefacciones'
import { evaluarFitPieza } from './fit'
import { IndiceRefacciones } from './IndiceRefacciones'
import { leerAplicacionVehicular, leerCodigoEquivalente, leerVehiculoCatalogo } from './registrosRefacciones'
import { normalizarCodigo, normalizarTextoRefaccion, variantesPalabra } from './textos'

const articulo = (idArticulo: number, nombre: string, ubicacion = '') =>
  leerArticuloJson({ idArticulo, nombre, ubicacion })

const balata = articulo(1, 'Balata delantera')
const zapata = articulo(2, 'Zapata', 'P3-A1')
const bujia = articulo(3, 'Bujía')
const foco = articulo(4, 'Foco')
/**
 * With an empty search text the results keep this order, which the vehicle tests rely on.
 */
const articulos = [balata, zapata, bujia, foco]
/**
 * One code in four guises: part 1 has it as its part number, 2 as its OEM number, 3 with a letter
 * in front and 4 with a letter behind, as an equivalent. Only parts 1 and 4 have an application
 * for the vehicle.
 */
const indice = new IndiceRefacciones({
  fichas: [
    leerFichaRefaccion({ numero_parte: ' bp-1234 ', marcaPieza: 'brembo', ubicacion_pasillo: 'p3' }, 1),
    leerFichaRefaccion({ oem_principal: 'BP1234', tipo_garantia: 'sin_garantia_electrica' }, 2),
    leerFichaRefaccion({ numero_parte: 'XBP1234', es_universal: true }, 3),
  ],
  equivalentes: [leerCodigoEquivalente({ idArticulo: 4, codigo: 'bp 1234 x' })],
  vehiculos: [
    leerVehiculoCatalogo({ id: 'v', marca: 'nissan', modelo: 'tsuru', anioDesde: 1992, anioHasta: 2017 }),
  ],
  aplicaciones: [
    leerAplicacionVehicular({ idArticulo: 1, idVehiculo: 'v', posicion: 'delantera', anio_desde: 2006 }),
    leerAplicacionVehicular({ idArticulo: 4, idVehiculo: 'v', posicion: '', notas: 'Con aire' }),
  ],
})
const nombres = (lista: readonly Articulo[]) => lista.map(a => a.nombre).join(', ')
const vehiculo = (json: Record<string, unknown> = {}) => leerVehiculoVenta({ idVehiculo: 'v', ...json })

test('the whole code comes first, then the maker’s number, then pieces of it', () => {
  // Foco starts with the code and gets 75. Bujía merely contains it, but is also found by its
  // words and is universal: 50 + 40 + 20 = 110, so it stands before Foco.
  expect(nombres(buscarPorCodigo(articulos, 'bp 1234', indice))).toBe('Balata delantera, Zapata, Bujía, Foco')
  // Two letters are no code; they may still be part of a text.
  expect(nombres(buscarPorCodigo(articulos, '12', indice))).toBe('Bujía, Balata delantera, Zapata')
})

test('customers’ words and vehicles find a part, too', () => {
  // Foco goes on the same vehicle, but no variant of "pastillas" names it: each word typed has to
  // be met.
  expect(buscarPorCodigo(articulos, 'pastillas tsuru', indice)).toEqual([balata])
  // The application of part 1 starts in 2006, so 2005 rules it out. Part 4 names no years of its
  // own and takes those of the vehicle, 1992 to 2017.
  expect(buscarPorCodigo(articulos, '', indice, vehiculo({ anio: 2005 }))).toEqual([bujia, foco])
  // Part 1 is for the front. An application without a position, as that of part 4, doesn't exclude
  // any.
  expect(buscarPorCodigo(articulos, '', indice, vehiculo({ anio: 2010, posicion: 'trasera' }))).toEqual([
    bujia,
    foco,
  ])
})

it.each([
  [1, {}, 'compatible'],
  [1, { anio: 2018 }, undefined],
  [2, {}, undefined],
  [3, { idVehiculo: '' }, 'universal'],
  [4, { anio: 2000 }, 'revisarNotas'],
])('does part %i fit %o? %s', (id, json, esperado) =>
  expect(evaluarFitPieza(id, vehiculo(json), indice)).toBe(esperado),
)

test('the filter reads sheet and location', () => {
  const filtrar = (filtro: Partial<typeof SIN_FILTRO>) =>
    aplicarFiltroRefaccion(articulos, { ...SIN_FILTRO, ...filtro }, indice)
  // The aisle of one comes from its sheet, that of the other from the article's own location,
  // "P3-A1".
  expect(filtrar({ pasillo: 'P3' })).toEqual([balata, zapata])
  expect(filtrar({ marca: 'Brembo' })).toEqual([balata])
  expect(filtrar({ soloElectricas: true })).toEqual([zapata])
  expect(pasilloDeArticulo(zapata)).toBe('3')
})

it.each([
  ['p3 - a12', '3', '12'],
  ['Pasillo 3, anaquel 12', '3', '12'],
  ['PASILLO 3 ANAQUEL 12', '3', '12'],
  ['A-3-2', 'A', '3'],
  ['N2', '', ''],
  ['A-P', '', ''],
  ['Patio de atrás', '', ''],
  ['', '', ''],
])('"%s" is aisle "%s", shelf "%s"', (ubicacion, pasillo, anaquel) => {
  // Without the letters P and A the order decides, as in "A-3-2". A word that merely begins with P
  // is no aisle.
  expect([parteUbicacion(ubicacion, 'P'), parteUbicacion(ubicacion, 'A')]).toEqual([pasillo, anaquel])
})

test('texts of the trade', () => {
  // Codes lose accented letters altogether, while texts keep them without the accent.
  expect(normalizarCodigo('Ñ-10 á')).toBe('10')
  expect(normalizarTextoRefaccion(' ÑANDÚ Batería ')).toBe('nandu bateria')
  expect([...variantesPalabra('Balatas')]).toEqual(['balatas', 'balata', 'pastilla', 'pastillas'])
  expect([...variantesPalabra('kit')]).toEqual(['kit', 'clutch', 'embrague', 'kit embrague'])
})
