/*
 * Measures the search against the tables in the folder "mostrador": each file there is one test,
 * and its products are the whole catalogue that is searched. A text passes when one of the first
 * three results bears a name that it was written behind.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { IndiceBusqueda } from './IndiceBusqueda'

const TABLAS = join(import.meta.dirname, 'mostrador')

/** A line is a product as the shop writes it, and behind "<" what people type who want it, or one like it. */
function leerTabla(archivo: string) {
  const lineas = readFileSync(join(TABLAS, archivo), 'utf8').trim().split('\n')
  const buscados = new Map<string, string[]>()
  const articulos = lineas.map((linea, i) => {
    const [nombre = '', textos = ''] = linea.split(' < ')
    // A text behind several names gathers them all, and finding one of them is enough.
    for (const texto of textos ? textos.split('; ') : [])
      buscados.set(texto, [...(buscados.get(texto) ?? []), nombre])
    return leerArticuloJson({ idArticulo: i + 1, nombre, sku: `A-${1000 + i}`, stock: (i * 7) % 5 })
  })
  return { articulos, buscados }
}

it.each(readdirSync(TABLAS))(
  'finds what people ask for at the counter among the first three (%s)',
  archivo => {
    const { articulos, buscados } = leerTabla(archivo)
    const indice = new IndiceBusqueda()
    const fallas = [...buscados].flatMap(([texto, nombres]) => {
      const hallados = indice.buscar(articulos, texto).articulos.slice(0, 3)
      return hallados.some(a => nombres.includes(a.nombre))
        ? []
        : `${texto} → ${hallados.map(a => a.nombre).join(' · ') || 'nada'}`
    })
    // Of 100 texts 3 may fail, and a fourth breaks the test. A table without any gives 0 / 0,
    // which is NaN and fails too.
    expect(fallas.length / buscados.size, fallas.join('\n')).toBeLessThanOrEqual(0.03)
  },
)
