/*
 * Checks both limits: empty, one byte, exactly 10 * 2 ** 20 bytes, and one more.
 */
import { expect, test } from 'vitest'
import { fallaDeArchivo } from './fallaDeArchivo'

test.each([
  [0, 'Archivo vacío'],
  [1, undefined],
  [10_485_760, undefined],
  [10_485_761, 'Archivo muy grande'],
])('a file of %s bytes: %s', (largo, titulo) => {
  expect(fallaDeArchivo({ nombre: 'nota.pdf', bytes: new Uint8Array(largo) })?.[0]).toBe(titulo)
})
