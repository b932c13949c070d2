import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto, raizDe } from '#business/article/textosBusqueda'
import { empiezaAsi } from './coincidencias'
import type { IndiceBusqueda } from './IndiceBusqueda'

/** One list for all that lead nowhere: it is known by itself. */
export const SIN_SUGERENCIAS: readonly string[] = []

const MAXIMO = 6
const CANDIDATOS = 250
const NOMBRES = 25
const PALABRAS_POR_NOMBRE = 8
const VACIAS = new Set('de la el y con para en del los las por sin'.split(' '))

interface Consulta {
  texto: string
  articulos: readonly Articulo[]
  recientes?: readonly string[]
  incluirDescripcion?: boolean
}

/** Whole words of a name as they are written: neither sizes nor pieces between dashes lead on. */
const palabrasDe = (nombre: string) =>
  normalizarTexto(nombre)
    .split(/\s+/)
    .filter(palabra => /^[a-z]{3,}$/.test(palabra) && !VACIAS.has(palabra))

/** Up to six ways to go on from what was typed, the best first. */
export function calcularSugerencias(
  indice: IndiceBusqueda,
  { articulos, recientes = [], texto: escrito, incluirDescripcion }: Consulta,
): readonly string[] {
  const texto = escrito.trim()
  const q = normalizarTexto(texto)
  if (q.length < 2) return SIN_SUGERENCIAS
  const { articulos: hallados, como } = indice.buscar(articulos, texto, { incluirDescripcion })
  // A code needs none, and nothing leads on from what nothing has.
  if (como !== 'palabras') return SIN_SUGERENCIAS

  const puntos = new Map<string, number>()
  const vistos = new Set<string>()
  const ofrecer = (propuesta: string, valen: number) => {
    const n = normalizarTexto(propuesta)
    if (n === q || vistos.has(n) || !n.startsWith(q)) return
    vistos.add(n)
    puntos.set(propuesta, valen)
  }

  for (const reciente of recientes) {
    const sigue = normalizarTexto(reciente).startsWith(q)
    if (sigue && indice.buscar(articulos, reciente).como === 'palabras') ofrecer(reciente.trim(), 12)
  }

  // What a synonym finds isn't also what was typed: nothing is both "cople" and "conector".
  const candidatos = hallados.slice(0, CANDIDATOS).filter(({ nombre }) => empiezaAsi(texto, nombre))
  const veces = new Map<string, number>()
  const escritas = q.split(/\s+/)
  const ultima = escritas.at(-1)!
  /** "izq" is "izquierdo" already, and "oya" the "olla". */
  const yaEsta = (palabra: string) =>
    escritas.some(
      escrita => raizDe(escrita) === raizDe(palabra) || (escrita !== ultima && palabra.startsWith(escrita)),
    )
  const anteriores = texto.split(/\s+/).slice(0, -1)
  for (const { nombre } of candidatos) {
    const suyas = new Set(palabrasDe(nombre))
    // Half a word goes on as the whole one: "valv" as "valvula esfera".
    const entera = suyas.has(ultima) ? ultima : [...suyas].find(palabra => palabra.startsWith(ultima))
    for (const palabra of suyas) {
      // "válvula de" is one "de esfera", whoever makes it.
      const sinSentido = VACIAS.has(ultima) && !normalizarTexto(nombre).includes(` ${ultima} ${palabra}`)
      if (sinSentido || yaEsta(palabra)) continue
      const sigue = palabra.startsWith(ultima) ? [palabra] : [entera ?? ultima, palabra]
      const propuesta = [...anteriores, ...sigue].join(' ')
      veces.set(propuesta, (veces.get(propuesta) ?? (sigue.length > 1 ? 5 : 7)) + 1)
    }
  }
  for (const [propuesta, valen] of veces) ofrecer(propuesta, valen)
  for (const { nombre } of candidatos.slice(0, NOMBRES))
    ofrecer(nombre.trim().split(/\s+/).slice(0, PALABRAS_POR_NOMBRE).join(' '), 8)

  return [...puntos]
    .sort(([a, p], [b, r]) => r - p || a.length - b.length)
    .slice(0, MAXIMO)
    .map(([sugerencia]) => sugerencia)
}
