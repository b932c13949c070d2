import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto, raizDe } from '#business/article/textosBusqueda'
import { empiezaAsi } from './coincidencias'
import type { IndiceBusqueda } from './IndiceBusqueda'

export interface ResultadoSugerencias {
  /** Completions of what was typed, the best first. */
  readonly sugerencias: readonly string[]
  /** The product that the text designates on its own. */
  readonly aciertoDirecto?: Articulo
  /** For completions that are the name of one product, that product. */
  readonly articuloPorSugerencia: ReadonlyMap<string, Articulo>
}

export const SIN_SUGERENCIAS: ResultadoSugerencias = { sugerencias: [], articuloPorSugerencia: new Map() }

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

/** Up to six ways to go on from what was typed and, where one product clearly stands out, that product. */
export function calcularSugerencias(
  indice: IndiceBusqueda,
  { articulos, recientes = [], texto: escrito, incluirDescripcion }: Consulta,
): ResultadoSugerencias {
  const texto = escrito.trim()
  const q = normalizarTexto(texto)
  if (q.length < 2) return SIN_SUGERENCIAS
  const { articulos: hallados, como, claro } = indice.buscar(articulos, texto, { incluirDescripcion })
  if (como === 'codigo') return { ...SIN_SUGERENCIAS, aciertoDirecto: claro ? hallados[0] : undefined }
  // Nothing leads on from what nothing has.
  if (como !== 'palabras') return SIN_SUGERENCIAS

  const puntos = new Map<string, number>()
  const deQuien = new Map<string, Articulo>()
  const vistos = new Set<string>()
  const ofrecer = (propuesta: string, valen: number, articulo?: Articulo) => {
    const n = normalizarTexto(propuesta)
    if (n === q || vistos.has(n) || !n.startsWith(q)) return
    vistos.add(n)
    puntos.set(propuesta, valen)
    if (articulo) deQuien.set(propuesta, articulo)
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
  for (const { nombre } of candidatos)
    for (const palabra of new Set(palabrasDe(nombre))) veces.set(palabra, (veces.get(palabra) ?? 0) + 1)
  const anteriores = texto.split(/\s+/).slice(0, -1)
  for (const [palabra, cuantas] of veces) {
    if (yaEsta(palabra)) continue
    if (palabra.startsWith(ultima)) ofrecer([...anteriores, palabra].join(' '), cuantas + 7)
    else ofrecer(`${texto} ${palabra}`, cuantas + 5)
  }
  for (const articulo of candidatos.slice(0, NOMBRES))
    ofrecer(articulo.nombre.trim().split(/\s+/).slice(0, PALABRAS_POR_NOMBRE).join(' '), 8, articulo)

  const sugerencias = [...puntos]
    .sort(([a, p], [b, r]) => r - p || a.length - b.length)
    .slice(0, MAXIMO)
    .map(([sugerencia]) => sugerencia)
  return {
    sugerencias,
    aciertoDirecto: claro ? hallados[0] : undefined,
    articuloPorSugerencia: new Map(sugerencias.flatMap(s => (deQuien.has(s) ? [[s, deQuien.get(s)!]] : []))),
  }
}
