/*
 * Pins down the file name made from a title, and the type and extension derived from what a server
 * declares.
 */
import { expect, test } from 'vitest'
import { extensionDeTipo, nombreArchivoImagen, tipoImagen } from './accionesImagen'

// Blanks trim to nothing and take the fallback, while slashes leave an underscore, which counts as
// a name.
test.each([
  ['Foto de: Martillo #3', 'Foto_de_Martillo_3'],
  ['Cinta  métrica__5m', 'Cinta_metrica_5m'],
  ['  ', 'imagen'],
  [' // ', '_'],
])('%j is saved as %s', (base, nombre) => {
  expect(nombreArchivoImagen(base)).toBe(nombre)
})

test.each([
  ['image/PNG; charset=binary', 'image/png', 'png'],
  ['text/html', 'image/jpeg', 'jpg'],
  [undefined, 'image/jpeg', 'jpg'],
  ['image/heic', 'image/heic', 'heic'],
])('a server that says %j sends %s', (dicho, tipo, extension) => {
  expect(tipoImagen(dicho)).toBe(tipo)
  expect(extensionDeTipo(tipo)).toBe(extension)
})
