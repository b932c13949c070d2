/*
 * Holds the printer's byte formats to written-out values: packets framed and read back, the chip
 * of a roll, a picture turned into rows and rows into packets. The expected bytes don't come from
 * the functions under test, so a mistake made alike in writing and reading still shows.
 */
import { describe, expect, it } from 'vitest'
import { convertirImagen, paquetesDeFilas } from './filas'
import { leerChip } from './leerChip'
import { escribirPaquete, LectorPaquetes } from './paquetes'

const bytes = (hex: string) => Uint8Array.from(hex.split(' '), byte => Number.parseInt(byte, 16))

describe('a message', () => {
  it('is framed and checked', () => {
    // The check byte is code, length and data xored: 40 ^ 01 ^ 0A = 4B.
    expect(escribirPaquete({ codigo: 0x40, datos: [10] })).toEqual(bytes('55 55 40 01 0A 4B AA AA'))
    expect(() => escribirPaquete({ codigo: 1, datos: Array(256).fill(0) })).toThrow('demasiado largo (256)')
  })

  it.each([
    ['with a stray byte before it', ['00 55 55 4A 01 03 48 AA AA'], 1],
    ['cut in two, even in its header', ['12 55', '55 4A 01', '03 48 AA AA'], 1],
    ['behind one that is broken', ['55 55 4A 01 03 49 AA AA 55 55 4A 01 03 48 AA AA'], 1],
    ['that never ends', ['55 55 4A 09 03'], 0],
  ])('is found %s', (_, llegadas, cuantos) => {
    // One reader for all parts of a case, since it keeps the unfinished bytes between calls; the
    // last case waits for 9 + 7 bytes and has five.
    const lector = new LectorPaquetes()
    const leidos = llegadas.flatMap(parte => lector.leer(bytes(parte)))
    expect(leidos).toEqual(Array(cuantos).fill({ codigo: 0x4a, datos: [3] }))
  })
})

it('a chip tells its roll, and a short answer that there is none', () => {
  const identidad = [1, 2, 3, 4, 5, 6, 7, 8]
  expect(leerChip([...identidad, 2, 0x41, 0x42, 1, 0x53, 0, 65, 0, 70, 9])).toEqual({
    codigo: 'AB',
    total: 65,
    usadas: 70,
  })
  expect(leerChip([0, ...identidad])).toBeUndefined()
  expect(leerChip(identidad)).toBeUndefined()
  // The text claims nine bytes and one is there: it is cut at the end, and both numbers fall back
  // to 0.
  expect(leerChip([...identidad, 9, 0x41])).toEqual({ codigo: 'A', total: 0, usadas: 0 })
})

describe('a picture', () => {
  const blanca = (largo: number) => new Uint8ClampedArray(largo * 96 * 4).fill(255)

  it('leaves the printer sideways, its lower edge first', () => {
    const rgba = blanca(2)
    // Top left black, bottom left pure red, bottom right black but hardly there.
    rgba.set([0, 0, 0, 255], 0)
    // Red counts as dark: 299 * 255 / 1000 gives 76, below 160. As the lowest dot of the first
    // column it becomes the highest bit of the first byte.
    rgba.set([255, 0, 0, 255], 95 * 2 * 4)
    rgba.set([0, 0, 0, 127], (95 * 2 + 1) * 4)
    const [primera, segunda] = convertirImagen(rgba, 2)
    expect([...primera!]).toEqual([0x80, ...Array(10).fill(0), 0x01])
    expect([...segunda!]).toEqual(Array(12).fill(0))
    expect(() => convertirImagen(rgba, 3)).toThrow('96 x 3')
  })

  it('travels with equal rows told once', () => {
    const filas = convertirImagen(blanca(300), 300)
    expect(paquetesDeFilas(filas)).toEqual([
      { codigo: 0x84, datos: [0, 0, 255] },
      { codigo: 0x84, datos: [0, 255, 45] },
    ])
    // All 96 dots burn, so each third of four bytes counts 32.
    const llena = new Uint8Array(12).fill(255)
    expect(paquetesDeFilas([llena])[0]!.datos.slice(0, 6)).toEqual([0, 0, 32, 32, 32, 1])
  })
})
