import { sinAcentos } from '../text/sinAcentos'
import type { OpcionDesplegable } from './Desplegable'

/** Ready to be searched with every key that somebody types. */
export function prepararOpciones<V>(opciones: readonly OpcionDesplegable<V>[]) {
  const textos = opciones.map(({ etiqueta, detalle = '', busqueda = '' }) =>
    sinAcentos(`${etiqueta} ${detalle} ${busqueda}`),
  )

  /** Those that hold every word, first the ones that begin with what was typed. */
  return (busqueda: string): readonly OpcionDesplegable<V>[] => {
    const buscado = sinAcentos(busqueda).trim()
    if (!buscado) return opciones
    const palabras = buscado.split(/\s+/)
    const primeras: OpcionDesplegable<V>[] = []
    const demas: OpcionDesplegable<V>[] = []
    for (const [n, texto] of textos.entries()) {
      if (!palabras.every(palabra => texto.includes(palabra))) continue
      ;(texto.startsWith(buscado) ? primeras : demas).push(opciones[n]!)
    }
    return [...primeras, ...demas]
  }
}
