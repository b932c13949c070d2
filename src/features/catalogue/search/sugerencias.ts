import type { Articulo } from '#business/article/Articulo'
import { pareceCodigo } from './coincidencias'
import type { IndiceBusqueda } from './IndiceBusqueda'
import { MARCAS_CONOCIDAS, SINONIMOS_BASE } from './sinonimos'
import { compactarCodigo, normalizarTexto, tokenizarBusqueda } from './textosBusqueda'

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
const VACIAS = new Set('de la el y con para en del los las'.split(' '))

interface Consulta {
  texto: string
  articulos: readonly Articulo[]
  recientes?: readonly string[]
  incluirDescripcion?: boolean
}

interface Oferta {
  readonly puntos: number
  /** Whose name it is. */
  readonly articulo?: Articulo
  readonly esReciente?: boolean
}

function buscarAciertoCodigo(articulos: readonly Articulo[], q: string): Articulo | undefined {
  const compacta = compactarCodigo(q)
  return articulos.find(
    ({ codigoBarras, sku, skuProveedor, claveProveedor }) =>
      (codigoBarras !== '' && normalizarTexto(codigoBarras) === q) ||
      [sku, skuProveedor, claveProveedor].some(
        codigo => codigo !== '' && compactarCodigo(codigo) === compacta,
      ),
  )
}

/** Up to six ways to go on from what was typed and, where one product clearly stands out, that product. */
export function calcularSugerencias(indice: IndiceBusqueda, consulta: Consulta): ResultadoSugerencias {
  const { articulos, incluirDescripcion } = consulta
  const texto = consulta.texto.trim()
  const q = normalizarTexto(texto)
  const tokens = tokenizarBusqueda(q)
  if (texto.length < 2 || articulos.length === 0 || tokens.length === 0) return SIN_SUGERENCIAS
  const hallados = indice.buscarYOrdenar(articulos, texto, { incluirDescripcion })
  const porCodigo = pareceCodigo(texto)
    ? buscarAciertoCodigo(indice.filtrarArticulos(articulos, texto), q)
    : undefined
  if (porCodigo) return { ...SIN_SUGERENCIAS, aciertoDirecto: porCodigo }
  // Nothing leads on from a search that finds nothing.
  if (hallados.length === 0) return SIN_SUGERENCIAS
  return {
    aciertoDirecto: indice.mejorCoincidencia(hallados, texto),
    ...construirSugerencias(indice, consulta, texto, q, tokens),
  }
}

function construirSugerencias(
  indice: IndiceBusqueda,
  { articulos, recientes = [] }: Consulta,
  texto: string,
  q: string,
  tokens: readonly string[],
): Omit<ResultadoSugerencias, 'aciertoDirecto'> {
  const ofertas = new Map<string, Oferta>()
  const vistos = new Set<string>()
  const ofrecer = (propuesta: string, puntos: number, deDonde: Omit<Oferta, 'puntos'> = {}) => {
    const s = propuesta.trim().replace(/\s+/g, ' ')
    const n = normalizarTexto(s)
    if (s.length < 2 || n === q || vistos.has(n) || !n.startsWith(q)) return
    vistos.add(n)
    ofertas.set(s, { puntos, ...deDonde })
  }

  for (const reciente of recientes) {
    const n = normalizarTexto(reciente)
    const sirve =
      n.startsWith(q) && n.length > q.length && indice.filtrarArticulos(articulos, reciente).length > 0
    if (sirve) ofrecer(reciente, 12, { esReciente: true })
  }

  const candidatos = indice.candidatos(articulos, tokens, CANDIDATOS)
  const frecuencias = new Map<string, number>()
  for (const { nombre } of candidatos) {
    for (const palabra of tokenizarBusqueda(nombre)) {
      if (palabra.length < 2 || VACIAS.has(palabra) || tokens.includes(palabra)) continue
      // How a search spells 1 1/2": nobody else does.
      if (/^\d+pulg$/.test(palabra)) continue
      frecuencias.set(palabra, (frecuencias.get(palabra) ?? 0) + 1)
    }
  }

  const palabras = texto.split(/\s+/)
  const ultima = normalizarTexto(palabras.at(-1)!)
  const terminarCon = (palabra: string) => [...palabras.slice(0, -1), palabra].join(' ')
  if (ultima.length >= 2) {
    for (const [palabra, veces] of frecuencias) {
      if (palabra.startsWith(ultima) && palabra !== ultima) ofrecer(terminarCon(palabra), veces + 7)
    }
    for (const marca of MARCAS_CONOCIDAS) {
      if (marca.startsWith(ultima) && frecuencias.has(marca)) ofrecer(terminarCon(marca), 9)
    }
  }
  for (const [palabra, veces] of frecuencias)
    if (!palabra.startsWith(ultima)) ofrecer(`${texto} ${palabra}`, veces + 5)
  for (const sinonimo of SINONIMOS_BASE.get(tokens.at(-1)!) ?? []) {
    if (frecuencias.has(sinonimo)) ofrecer(`${texto} ${sinonimo}`, 4)
  }
  for (const articulo of candidatos.slice(0, NOMBRES)) {
    ofrecer(articulo.nombre.trim().split(/\s+/).slice(0, 8).join(' '), 8, { articulo })
  }

  const enOrden = [...ofertas].sort(([a, { puntos: p }], [b, { puntos: r }]) => r - p || a.length - b.length)
  const mejores: typeof enOrden = []
  for (const oferta of enOrden) {
    if (mejores.length === MAXIMO) break
    const [sugerencia, { articulo, esReciente }] = oferta
    // "Cople" finds a "conector" too, but nothing is both.
    if (articulo || esReciente || indice.algunoTiene(candidatos, sugerencia)) mejores.push(oferta)
  }
  return {
    sugerencias: mejores.map(([sugerencia]) => sugerencia),
    articuloPorSugerencia: new Map(mejores.flatMap(([s, { articulo }]) => (articulo ? [[s, articulo]] : []))),
  }
}
