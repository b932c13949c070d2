/*
 * Checks which continuations `calcularSugerencias` offers for a half-typed search, in what order,
 * and when it offers none. All tests share one index, which is handed the list of articles with
 * every call; `sugerir` uses the common stock, and one test brings its own pads.
 */
import { expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { IndiceBusqueda, losPedidos } from './IndiceBusqueda'
import { calcularSugerencias } from './sugerencias'

let numero = 0
const articulo = (json: Record<string, unknown>) =>
  leerArticuloJson({ idArticulo: ++numero, stock: 1, ...json })
const indice = new IndiceBusqueda()

/**
 * The codes hold "DH", "CAM" and a 9 so that a later test can tell whether pieces of codes leak
 * into the suggestions.
 */
const articulos = [
  ...['domo', 'bala', 'ptz'].map(tipo =>
    articulo({ nombre: `Cámara ${tipo} Dahua 2MP`, sku: `DH-CAM-${tipo}9` }),
  ),
  articulo({ nombre: 'Cámara domo Hikvision', codigoBarras: '7501055300075' }),
  articulo({ nombre: 'Martillo de uña con mango de madera muy resistente' }),
  ...['Cople PVC', 'Conector PVC'].map(nombre => articulo({ nombre })),
]
const sugerir = (texto: string, recientes: string[] = []) =>
  calcularSugerencias(indice, { texto, articulos, recientes })

it('completes the last word, then goes on with the next', () => {
  expect(sugerir('cámara dah')[0]).toBe('cámara dahua')
  expect(sugerir('camara')).toContain('camara dahua')
})

it.each(['bala', 'cople'])(
  'offers nothing that leads nowhere, and no pieces of codes, after "%s"',
  escrito => {
    expect(sugerir('cámara ken')).toEqual([])
    const sugerencias = sugerir(escrito)
    expect(sugerencias).not.toEqual([])
    for (const texto of sugerencias) {
      // Each suggestion is searched in its turn and must find something.
      expect(losPedidos(indice.buscar(articulos, texto)), texto).not.toEqual([])
      expect(texto).not.toMatch(/ dh\b| cam\b|9/i)
    }
  },
)

it('goes on in whole words that aren’t there yet', () => {
  const balatas = ['Balata delantera CR-V 07-11', 'Balata izquierda Tsuru 10-16'].map(nombre =>
    articulo({ nombre }),
  )
  const seguir = (texto: string) => calcularSugerencias(indice, { texto, articulos: balatas })
  // All three are worth the same, so the shortest comes first and the others keep the order in
  // which they were met.
  expect(seguir('balata').filter(s => s.split(' ').length === 2)).toEqual([
    'balata tsuru',
    'balata delantera',
    'balata izquierda',
  ])
  expect(seguir('balatas izq tsuru')).toEqual([])
})

it('goes on from half a word as from the whole one', () => {
  const sugerencias = sugerir('mart')
  expect(sugerencias).toContain('martillo mango')
  expect(sugerencias.filter(s => /^mart /.test(s))).toEqual([])
  // The capital letter keeps the whole name out of this filter. Only words that directly follow
  // "de" in the name remain, so "mango" is missing.
  const trasDe = sugerir('martillo de').filter(s => s.startsWith('martillo'))
  expect(trasDe.sort()).toEqual(['martillo de madera', 'martillo de una'])
})

// A recent search is worth 12 against 6 for a word met once, but it is searched again first, which
// drops "domo xyz".
it('prefers recent searches that still find something', () => {
  const sugerencias = sugerir('domo', ['domo xyz', 'Domo dahua'])
  expect(sugerencias[0]).toBe('Domo dahua')
  expect(sugerencias).not.toContain('domo xyz')
})

// The name is cut after eight words, before "resistente".
it('offers the beginning of a long name', () =>
  expect(sugerir('martillo')).toContain('Martillo de uña con mango de madera muy'))

it('a code needs no completions', () => expect(sugerir('7501055300075')).toEqual([]))

it('waits for the second letter', () => expect(sugerir('c')).toEqual([]))
