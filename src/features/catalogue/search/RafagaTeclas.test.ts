/*
 * Feeds keystrokes with made-up times to `RafagaTeclas` and checks whether the whole field or just
 * the last burst is taken. `teclear` returns the field's text, which `leer` then compares with the
 * burst.
 */
import { expect, it } from 'vitest'
import { RafagaTeclas } from './RafagaTeclas'

/** Types a text key by key, `pausa` milliseconds apart. */
function teclear(rafaga: RafagaTeclas, antes: string, texto: string, pausa: number, inicio: number) {
  let escrito = antes
  for (const [i, key] of [...texto].entries()) {
    // The first key falls on `inicio`, so the average gap is exactly `pausa`.
    rafaga.tecla({ key, timeStamp: inicio + i * pausa })
    escrito += key
  }
  return escrito
}

it('takes a scanned code out of what stood there before', () => {
  const rafaga = new RafagaTeclas()
  const escrito = teclear(rafaga, '', 'taladro', 120, 0)
  expect(rafaga.leer(escrito)).toBe('taladro')
  expect(rafaga.leer(teclear(rafaga, escrito, '7501055300075', 10, 5000))).toBe('7501055300075')
})

it('takes the whole code where it replaces what was selected', () => {
  const rafaga = new RafagaTeclas()
  teclear(rafaga, '', 'balata', 120, 0)
  expect(rafaga.leer(teclear(rafaga, '', '7501055300075', 10, 5000))).toBe('7501055300075')
})

it('takes the whole code of a scanner that stammers', () => {
  const rafaga = new RafagaTeclas()
  const mitad = teclear(rafaga, '', '750105', 10, 0)
  // The first part ends at 50 and this begins at 200: a gap of 150 keeps one burst.
  expect(rafaga.leer(teclear(rafaga, mitad, '5300075', 10, 200))).toBe('7501055300075')
  const inicio = teclear(rafaga, '', '750', 10, 5000)
  // Here the gap is 480, so the burst holds just ten digits and the whole field has to pass as a
  // barcode.
  expect(rafaga.leer(teclear(rafaga, inicio, '1055300075', 10, 5500))).toBe('7501055300075')
})

it('takes the whole of the shop’s own code, too, where it is known', () => {
  const rafaga = new RafagaTeclas()
  // The `A` is in the field but was never a keystroke, so `conoce` decides.
  const escrito = teclear(rafaga, 'A', 'BA-00001', 10, 5000)
  expect(rafaga.leer(escrito, codigo => codigo === 'ABA-00001')).toBe('ABA-00001')
  expect(rafaga.leer(escrito, codigo => codigo === 'BA-00001')).toBe('BA-00001')
})

it('leaves what fingers add', () => {
  const rafaga = new RafagaTeclas()
  const escrito = teclear(rafaga, '', 'llave', 90, 0)
  expect(rafaga.leer(teclear(rafaga, escrito, ' ajustable', 90, 3000))).toBe('llave ajustable')
  // One key has no pace to measure; the minimum length of six rules it out.
  expect(rafaga.leer(teclear(rafaga, escrito, 's', 10, 9000))).toBe('llaves')
  expect(rafaga.leer(teclear(rafaga, escrito, ' ajustable', 90, 12_000))).toBe('llave ajustable')
})
