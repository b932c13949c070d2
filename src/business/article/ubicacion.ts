const NOMBRES = { P: 'PASILLO', A: 'ANAQUEL', N: 'NIVEL', G: 'GAVETA' }
export type Letra = keyof typeof NOMBRES
/** In the order in which people name them. */
const LETRAS = Object.keys(NOMBRES) as Letra[]

/** "P12" and "Pasillo 12", but no other word that begins so, such as "Patio". */
const FORMAS = Object.fromEntries(
  LETRAS.map(letra => [letra, new RegExp(`^(?:${NOMBRES[letra]} +|${letra} *(?=\\d|[A-Z]{1,2}\\d*$))(.+)$`)]),
) as Record<Letra, RegExp>
const ENTRE_PARTES = new RegExp(`[-,/]| (?=${Object.values(NOMBRES).join('|')})`)

/** "P12", "Pasillo 12" and "12" are the same aisle. */
export function normalizarUbicacion(valor: string | undefined, letra: Letra): string {
  const limpia = valor?.trim().toUpperCase() ?? ''
  return FORMAS[letra].exec(limpia)?.[1] ?? limpia
}

type Lugares = { readonly [letra in Letra]?: string }

const partir = (ubicacion: string) =>
  ubicacion
    .toUpperCase()
    .split(ENTRE_PARTES)
    .map(parte => parte.trim())
    .filter(Boolean)

function desglosar(ubicacion: string): Lugares {
  const partes = partir(ubicacion)
  const lugares: { [letra in Letra]?: string } = {}
  for (const parte of partes)
    for (const letra of LETRAS) {
      const lugar = FORMAS[letra].exec(parte)?.[1]
      if (lugar) lugares[letra] = lugar
    }
  if (Object.keys(lugares).length) return lugares
  const sonCodigos = partes.length > 1 && partes.every(p => p.length < 4) && partes.some(p => /^\d+$/.test(p))
  return sonCodigos ? Object.fromEntries(LETRAS.map((letra, i) => [letra, partes[i]])) : {}
}

/** Many products lie in few places. */
const desglosadas = new Map<string, Lugares>()

/**
 * What a location such as "P3-A12-N2-G5" or "Pasillo 3, anaquel 12" says of aisle (P), shelf (A), level (N) or drawer
 * (G). Without their letters, as in "A-3-2", they stand in this order.
 */
export function parteUbicacion(ubicacion: string, letra: Letra): string {
  let lugares = desglosadas.get(ubicacion)
  if (!lugares) {
    lugares = desglosar(ubicacion)
    desglosadas.set(ubicacion, lugares)
  }
  return lugares[letra] ?? ''
}

/** What lies on one shelf, whatever its level or drawer: "P3-A12"; a place that names none is one by itself. */
export function anaquelDe(ubicacion: string): string {
  const P = parteUbicacion(ubicacion, 'P')
  const A = parteUbicacion(ubicacion, 'A')
  const [primera, segunda] = partir(ubicacion)
  const sinLetras = P && primera === P && segunda === A
  return sinLetras ? `${P}-${A}` : componerUbicacion({ P, A }) || ubicacion.trim().toUpperCase()
}

/** Twelve characters each, forty in all: what the column of a location takes. */
const LARGO = { parte: 12, todo: 40 }

/** "3", "a12" and "Gaveta 7" are P3-A12-G7. A word that its letter wouldn't bring back is written out: "PASILLO CENTRAL". */
export function componerUbicacion(lugares: Lugares): string {
  const partes = LETRAS.flatMap(letra => {
    const valor = normalizarUbicacion(lugares[letra], letra)
      .replaceAll(/[-,/]+/g, ' ')
      .trim()
      .slice(0, LARGO.parte)
    if (!valor) return []
    const corta = `${letra}${valor}`
    return parteUbicacion(corta, letra) === valor ? corta : `${NOMBRES[letra]} ${valor}`
  })
  return partes.join('-').slice(0, LARGO.todo)
}

/** "P1-A18" for "Pasillo 1, anaquel 18", where there is no room for more; what that wouldn't tell whole stays as it is. */
export function ubicacionCorta(ubicacion: string): string {
  const entera = ubicacion.trim()
  const lugares = LETRAS.map(letra => [letra, parteUbicacion(ubicacion, letra)] as const)
  const corta = componerUbicacion(Object.fromEntries(lugares))
  const diceTodo =
    partir(corta).length === partir(entera).length &&
    lugares.every(([letra, lugar]) => parteUbicacion(corta, letra) === lugar)
  return diceTodo && corta.length < entera.length ? corta : entera
}
