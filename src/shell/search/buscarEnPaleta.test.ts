/*
 * Checks the palette search from the bottom up: first how text is normalised and words are cut to
 * a common root, then how whole entries are ranked and when a result counts as weak. Ranking runs
 * against a small shared list, and tests that need particular words bring their own.
 */
import { describe, expect, it } from 'vitest'
import { buscarEnPaleta } from './buscarEnPaleta'
import { normalizarBusqueda, raizPalabra } from './palabras'

const entrada = (titulo: string, seccion = '', palabrasClave = '') => ({ titulo, seccion, palabrasClave })

const entradas = [
  entrada('Ver clientes guardados', 'Clientes', 'listar expediente cartera'),
  entrada('Kits', 'Productos', 'paquetes combos'),
  entrada('Cobranza y abonos', 'Ventas', 'cobrar abono credito cxc recibo fiado me deben'),
  entrada('Deuda a proveedores', 'Proveedores', 'debo pagar'),
  entrada('Corte de caja', 'Ventas', 'arqueo cierre'),
]
/**
 * Keeps only the titles, in ranked order, so index 0 is the best match.
 */
const titulos = (consulta: string, lista = entradas, limite = 12) =>
  buscarEnPaleta(lista, consulta, limite).entradas.map(({ titulo }) => titulo)

// Capitals, accents and signs go and spaces close up; a text of signs alone ends up empty, which
// later counts as no question.
it.each([
  ['¿Cómo hago un CORTE?', 'como hago un corte'],
  ['Almacén / Proveedores', 'almacen proveedores'],
  ['  Señal-2 ß', 'senal 2'],
  ['?', ''],
])('reads %j as %j', (texto, normalizado) => expect(normalizarBusqueda(texto)).toBe(normalizado))

// Each row is one family: the roots of its words go into a Set, and a size of 1 means they all
// came out equal. Besides endings this covers spelling by ear, as in 'aser', and the synonyms
// 'kits' and 'paquete'.
it.each([
  ['cobrar cobro cobré cobrando cobros cobrarle cobraron'],
  ['cajón cajones'],
  ['configurar configuración configuraciones'],
  ['inventario imbentario imventarios'],
  ['hacer aser'],
  ['venta benta ventas'],
  ['llegó yego llegaron'],
  ['kits paquete'],
])('hears the same in %s', palabras =>
  expect(new Set(palabras.split(' ').map(palabra => raizPalabra(normalizarBusqueda(palabra)))).size).toBe(1),
)

// The counterpart to the families above: a root cut too short would merge these words, so each has
// to find its own entry first.
it.each(['caja cajón cajero', 'ver versión', 'kit quitar', 'son sonido'])('tells %s apart', palabras => {
  const lista = palabras.split(' ').map(palabra => entrada(palabra))
  for (const { titulo } of lista) expect(titulos(titulo, lista)[0]).toBe(titulo)
})

describe('ranking', () => {
  // 'clietnes' has two letters swapped, and 'cerrar caja' has to reach 'cierre' among the search
  // words. 'me debe' must prefer 'me deben' to the 'debo' of the supplier entry.
  it.each([
    ['fiado', 'Cobranza y abonos'],
    ['kit', 'Kits'],
    ['clietnes', 'Ver clientes guardados'],
    ['cerrar caja', 'Corte de caja'],
    ['¿quién me debe?', 'Cobranza y abonos'],
  ])('%s finds %s first', (consulta, primera) => expect(titulos(consulta)[0]).toBe(primera))

  it.each(['', ' ¿? ', 'zzzz', 'wxkq'])('%j finds nothing', consulta => expect(titulos(consulta)).toEqual([]))

  it('takes a key held down for no word that sounds like it', () => {
    const corte = [entrada('Hacer corte de caja', 'Caja')]
    // A stray letter after a good word must not cost the match.
    expect(titulos('corte z', corte)).toHaveLength(1)
    expect(titulos('zzzz', corte)).toEqual([])
  })

  it('tells a guess from an answer', () => {
    expect(buscarEnPaleta(entradas, 'fiado', 12).debil).toBe(false)
    // One missing letter still leaves a likeness, but a score under 0.55 is reported as a guess.
    expect(buscarEnPaleta([entrada('Algo', '', 'zapoteca')], 'zapotca', 12).debil).toBe(true)
    expect(buscarEnPaleta(entradas, 'zzzz', 12).debil).toBe(true)
    // Signs hold no words, so the result is empty without being weak; Sugerencias starts its timer
    // only on a weak one.
    expect(buscarEnPaleta(entradas, '¿?', 12).debil).toBe(false)
  })

  it('cuts after sorting, and sorts equals by their title', () => {
    const iguales = ['Nota c', 'Nota á', 'Nota b'].map(titulo => entrada(titulo))
    expect(titulos('nota', iguales, 2)).toEqual(['Nota á', 'Nota b'])
  })
})
