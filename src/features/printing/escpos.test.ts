/*
 * Checks the printer's bytes against pictures small enough to work out by hand. One helper draws
 * RGBA points from rows of text, the other fills an area with one colour, and both feed
 * `bandasImagen`. Short blocks are compared whole, long ones by their length and first bytes.
 */
import { expect, it } from 'vitest'
import { bandasImagen, comandosCabeza, type FamiliaCabeza, type MapaBits, umbralIntensidad } from './escpos'

/** "#" is black, "." white, " " transparent black. */
function imagen(...filas: string[]): MapaBits {
  const puntos = [...filas.join('')].flatMap(punto => {
    const luz = punto === '.' ? 255 : 0
    return [luz, luz, luz, punto === ' ' ? 127 : 255]
  })
  return { ancho: filas[0]!.length, alto: filas.length, rgba: Uint8ClampedArray.from(puntos) }
}
const lisa = (ancho: number, alto: number, rgba: number[]): MapaBits => ({
  ancho,
  alto,
  rgba: Uint8ClampedArray.from({ length: ancho * alto * 4 }, (_, i) => rgba[i % 4]!),
})

// Row 9 falls in the second byte of its column: 0x80 >> (9 % 8) is 0x40. The last point has alpha
// 127, one below the limit, and stays white.
it('writes columns of 24 points, the top one first', () => {
  const filas = ['#.', '.#', ...Array<string>(7).fill('..'), '# ']
  expect(bandasImagen(imagen(...filas)).map(bloque => [...bloque])).toEqual([
    [27, 51, 24],
    [27, 42, 33, 2, 0, 0x80, 0x40, 0, 0x40, 0, 0, 10],
    [27, 50],
  ])
})

// 50 rows make bands of 24, 24 and 2. Each takes 5 + 300 * 3 + 1 = 906 bytes, and its width is
// sent as 44 + 1 * 256. Two black rows give 0xc0.
it('cuts a picture into bands and fills the last one', () => {
  const bloques = bandasImagen(lisa(300, 50, [0, 0, 0, 255]))
  expect(bloques.map(b => b.length)).toEqual([3, 906, 906, 906, 2])
  expect([...bloques[3]!.subarray(0, 8)]).toEqual([27, 42, 33, 44, 1, 0xc0, 0, 0])
})

// The black point at the end of row 0 lies just before the start of row 1 in memory, yet must not
// spread there. The margin adds one empty column, hence a width of 5.
it('widens strokes by one point, and never into the next line', () => {
  const [, banda] = bandasImagen(imagen('#..#', '....'), { engrosar: true, margen: 1 })
  expect([...banda!.subarray(3)]).toEqual([5, 0, 0, 0, 0, 0x80, 0, 0, 0x80, 0, 0, 0, 0, 0, 0x80, 0, 0, 10])
})

it.each([
  [
    [100, 100, 100, 255],
    [0, 1, 2],
  ],
  [
    [180, 180, 180, 255],
    [1, 2],
  ],
  [[0, 0, 0, 127], []],
])('prints %j at the levels %j', (color, niveles) => {
  const imprime = (nivel: number) =>
    bandasImagen(lisa(1, 1, color), { umbral: umbralIntensidad(nivel) })[1]![5] === 0x80
  expect([0, 1, 2].filter(imprime)).toEqual(niveles)
})

// Density 7 is outside the three levels and falls back to the middle one, 3.
it.each<[FamiliaCabeza, number, number, number[]]>([
  ['GENERAL', 2, 1, []],
  ['EPSON', 2, 0, [29, 40, 75, 2, 0, 49, 6]],
  ['EPSON', 7, 1, [29, 40, 75, 2, 0, 49, 3, 29, 40, 75, 2, 0, 50, 3]],
  ['POS80', 0, 1, [18, 35, 8]],
  ['TERMICA', 1, 0, [27, 55, 7, 120, 2]],
  ['TERMICA', 1, 1, [27, 55, 3, 120, 20]],
])('sets the head of %s (%d, %d)', (familia, densidad, velocidad, bytes) => {
  expect([...comandosCabeza({ familia, densidad, velocidad })]).toEqual(bytes)
})

it('refuses a picture without its points', () => {
  expect(() => bandasImagen({ ancho: 2, alto: 2, rgba: new Uint8ClampedArray(4) })).toThrow('(2 x 2)')
})
