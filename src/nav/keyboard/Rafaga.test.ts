// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { Rafaga } from './Rafaga'

const BARRAS = '7501055300075'
/** A hand, and a scanner: milliseconds from key to key. */
const [MANO, LECTOR] = [110, 10]

/** Texts that come into a search field one after the other, each so long after the last one, and then Enter. */
type Escritos = [texto: string, pausa: number, tras?: number][]

// The third value is what the search must be asked for, the fourth the one code that a product
// has. The two rows with "ABA-00001" press the same keys at the same pace; only that fourth value
// decides whether the first "A" belongs to the code.
it.each<[string, Escritos, string, string?]>([
  ['what fingers type', [['taladro', MANO]], 'taladro'],
  [
    'a code behind what was left there',
    [
      ['taladro', MANO],
      [BARRAS, LECTOR, 5000],
    ],
    BARRAS,
  ],
  [
    '… also where the scanner sends no Enter',
    [
      ['taladro', MANO],
      [BARRAS, LECTOR, 5000],
      ['', 0, 2000],
    ],
    BARRAS,
  ],
  [
    'one that came with a break',
    [
      ['750105', LECTOR],
      ['5300075', LECTOR, 150],
    ],
    BARRAS,
  ],
  [
    '… behind its first letters',
    [
      ['750', LECTOR],
      ['1055300075', LECTOR, 500],
    ],
    BARRAS,
  ],
  [
    'the shop’s own, whole',
    [
      ['A', MANO],
      ['BA-00001', LECTOR, 5000],
    ],
    'ABA-00001',
    'ABA-00001',
  ],
  [
    '… and behind something else',
    [
      ['A', MANO],
      ['BA-00001', LECTOR, 5000],
    ],
    'BA-00001',
    'BA-00001',
  ],
  [
    'a word with an ending in haste',
    [
      ['llave', MANO],
      ['s', LECTOR, 3000],
    ],
    'llaves',
  ],
  [
    'two words',
    [
      ['llave', MANO],
      [' ajustable', MANO, 3000],
    ],
    'llave ajustable',
  ],
  [
    'a quantity before a scan',
    [
      ['2*', MANO],
      [BARRAS, LECTOR, 400],
    ],
    BARRAS,
  ],
])('a search field is asked for %s', (_, escritos, buscado, conocido) => {
  // Rows without a fourth value compare with undefined, so there no code is known.
  const rafaga = new Rafaga(codigo => codigo === conocido)
  let ms = 1000
  const pulsar = (key: string, tras: number) => {
    ms += tras
    const evento = new KeyboardEvent('keydown', { key })
    // The pace is read from the event's own time, which can't be assigned directly; setting it
    // here lets seconds pass without waiting.
    Object.defineProperty(evento, 'timeStamp', { value: ms })
    rafaga.sigue(evento)
  }
  for (const [texto, pausa, tras = 0] of escritos) {
    // Added once per text, on top of the pause before its first key: 5000 and 10 put the first
    // digit 5010 ms behind "taladro". An empty text only moves the clock, so its Enter comes 2010
    // ms after the last digit.
    ms += tras
    for (const key of texto) pulsar(key, pausa)
  }
  pulsar('Enter', LECTOR)
  // Joined, the texts are what the field would hold, such as "2*7501055300075".
  expect(rafaga.sinSobras(escritos.map(([texto]) => texto).join(''))).toBe(buscado)
})

it('takes the digit of a command for none of the code that is scanned right after it', () => {
  const rafaga = new Rafaga()
  let ms = 1000
  const pulsar = (key: string, tras: number, mas: KeyboardEventInit = {}) => {
    ms += tras
    const evento = new KeyboardEvent('keydown', { key, ...mas })
    Object.defineProperty(evento, 'timeStamp', { value: ms })
    rafaga.sigue(evento)
  }
  pulsar('Enter', 0)
  pulsar('Control', 20, { ctrlKey: true })
  // The "1" comes at 1040 and the code's first digit at 1050, a scanner's pace; only Ctrl tells
  // them apart.
  pulsar('1', 20, { ctrlKey: true })
  for (const key of BARRAS) pulsar(key, LECTOR)
  pulsar('Enter', LECTOR)
  expect(rafaga.codigo).toBe(BARRAS)
})
