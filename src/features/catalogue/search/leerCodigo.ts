import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { redondear6 } from '#data/database/valores'
import { esBarrasEntero } from '#nav/keyboard/codigoBarras'
import { buscar } from '#registry'
import { type CodigoEntero, hallarEntero, partirLectura } from './codigoEntero'
import { obtenerIndiceBusqueda } from './IndiceBusqueda'

/** What was scanned, or typed into a field for codes. No articles: nobody knows it. */
interface CodigoLeido extends CodigoEntero {
  readonly texto: string
  /** Without the quantity before it. */
  readonly codigo: string
  /** Pieces, or what the scale weighed. */
  readonly cantidad: number
  /** It was typed ("3*…") or weighed: 1 is no mere default. */
  readonly cantidadDada: boolean
  /** A whole code fits; else what was found is a guess that the user must confirm. */
  readonly exacto: boolean
}

/**
 * Which articles a scanned or typed text stands for. Every place that takes codes reads them here, so that a label that
 * sells is also received, counted and given back. Ask only after `cargarCodigos`.
 */
export function leerCodigo(texto: string): CodigoLeido {
  const { nombre, codigo, cantidad, dada } = partirLectura(texto)
  const entero = hallarEntero(codigo)
  const { kilos } = entero ?? {}
  return {
    texto,
    codigo,
    cantidad: kilos === undefined ? cantidad : redondear6(cantidad * kilos),
    cantidadDada: dada || kilos !== undefined,
    exacto: entero !== undefined,
    ...(entero ?? { articulos: esBarrasEntero(nombre) ? [] : suponer(nombre) }),
  }
}

/** Nothing stands for a name that several have. */
type PorNombre = ReadonlyMap<string, Articulo | undefined>
/** Many are looked for in one catalogue. */
const porNombres = new WeakMap<readonly Articulo[], PorNombre>()

function leerNombres(articulos: readonly Articulo[]): PorNombre {
  const porNombre = new Map<string, Articulo | undefined>()
  for (const articulo of articulos) {
    const nombre = normalizarTexto(articulo.nombre)
    porNombre.set(nombre, porNombre.has(nombre) ? undefined : articulo)
  }
  porNombres.set(articulos, porNombre)
  return porNombre
}

/** The only one of them that is called just what was typed: such a name is as good as a code. */
export const tocayoDe = (texto: string, articulos: readonly Articulo[]): Articulo | undefined =>
  (porNombres.get(articulos) ?? leerNombres(articulos)).get(normalizarTexto(texto))

/** By a piece of the name, or the beginning of a code. */
function suponer(texto: string) {
  if (texto.length < 2) return []
  const { articulos, como } = obtenerIndiceBusqueda().buscar(buscar('ListaArticulos').todos, texto)
  return como === 'codigo' || como === 'palabras' ? articulos : []
}
