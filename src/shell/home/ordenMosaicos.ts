import { leerJson, leerLista } from '#data/database/valores'

/** The stored order first, as far as it names what is there; what it doesn't know yet comes last. */
export function fusionarOrden(titulos: readonly string[], guardados: readonly string[]): string[] {
  return [...new Set([...guardados.filter(titulo => titulos.includes(titulo)), ...titulos])]
}

/** Takes one out and puts it where the other one stands. Places outside the list change nothing. */
export function moverTitulo(titulos: readonly string[], desde: number, hasta: number): string[] {
  const nuevos = [...titulos]
  if (titulos[desde] === undefined || titulos[hasta] === undefined) return nuevos
  const [movido] = nuevos.splice(desde, 1)
  nuevos.splice(hasta, 0, movido!)
  return nuevos
}

/** From the settings. Anything but a list of texts is no order. */
export const leerOrden = (guardado: unknown): string[] =>
  leerLista(leerJson(guardado))
    .filter(t => typeof t === 'string')
    .filter(t => t.trim())
