import type { Pieza } from './motor'

/** What the standard fonts of a PDF can't write. */
const FALTANTES = /[^\n\r\t -~\u00A0-ÿ€‚ƒ„…†‡ˆ‰Š‹ŒŽ‘’“”•–—˜™š›œžŸ]+/
const TRAMOS = new RegExp(`(${FALTANTES.source})`)

export const FUENTE_RESPALDO = 'Roboto'

type Nodo = Record<string, unknown>
const HIJOS = ['text', 'stack', 'columns', 'ul', 'ol'] as const

const enTramos = (texto: string) =>
  texto
    .split(TRAMOS)
    .map((text, i) => (i % 2 ? { text, font: FUENTE_RESPALDO } : text))
    .filter(Boolean)

/**
 * A copy for one layout, which writes its measures into what it is given. Characters that the standard fonts lack
 * get another one; `alFaltar` then hears of it.
 */
export function copiarPieza(pieza: Pieza, alFaltar: () => void): Pieza {
  const copiar = (valor: unknown): unknown => {
    if (typeof valor === 'string') {
      if (!FALTANTES.test(valor)) return valor
      alFaltar()
      return { text: enTramos(valor) }
    }
    if (Array.isArray(valor)) return valor.map(copiar)
    if (typeof valor !== 'object' || valor === null) return valor
    const nodo: Nodo = { ...valor }
    for (const clave of HIJOS) if (nodo[clave] !== undefined) nodo[clave] = copiar(nodo[clave])
    if (nodo.table) {
      const tabla = nodo.table as { body: unknown[][]; widths?: unknown }
      const widths = Array.isArray(tabla.widths) ? [...tabla.widths] : tabla.widths
      nodo.table = { ...tabla, widths, body: tabla.body.map(fila => fila.map(copiar)) }
    }
    return nodo
  }
  return copiar(pieza) as Pieza
}
