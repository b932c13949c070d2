import type { Articulo } from '#business/article/Articulo'
import { compactarCodigo } from '#features/catalogue/search/textosBusqueda'
import { leerDinero } from '#ui/text/formato'

type TipoCoincidenciaEscaneo = 'ninguno' | 'barras' | 'qr' | 'clave' | 'nombre'

interface ResultadoEscaneo {
  readonly tipo: TipoCoincidenciaEscaneo
  readonly articulos: readonly Articulo[]
}

/** "3*7501…" is three of them; "3*" alone has no code. */
export function separarCantidad(texto: string): { cantidad: number; codigo: string; dada: boolean } {
  const partes = /^\s*([\d.,]{1,10})\s*\*\s*(.*)$/.exec(texto)
  const cantidad = leerDinero(partes?.[1] ?? '') ?? 0
  return cantidad > 0
    ? { cantidad, codigo: partes![2]!.trim(), dada: true }
    : { cantidad: 1, codigo: texto.trim(), dada: false }
}

const CLAVES = ['sku', 'skuProveedor', 'claveProveedor'] as const

/** By one of its keys, written as it stands or without dashes and dots. The first kind of key that fits decides. */
function porClave(clave: string, articulos: readonly Articulo[]): Articulo[] {
  const buscada = clave.trim().toLowerCase()
  const compacta = compactarCodigo(buscada)
  for (const campo of CLAVES) {
    const hallados = articulos.filter(articulo => {
      const valor = articulo[campo].trim().toLowerCase()
      return valor !== '' && (valor === buscada || (compacta !== '' && compactarCodigo(valor) === compacta))
    })
    if (hallados.length > 0) return hallados
  }
  return []
}

interface CatalogoEscaneo {
  readonly todos: readonly Articulo[]
  readonly conBarras: (codigo: string) => readonly Articulo[]
  /** The product search: keys and names. */
  readonly buscarTexto: (texto: string) => readonly Articulo[]
}

/**
 * Which articles a scanned or typed text means: a bar code, a key, a PLU, the "name|key" of one of our QR labels, else a
 * piece of a name.
 */
export function resolverEscaneo(
  texto: string,
  { todos, conBarras, buscarTexto }: CatalogoEscaneo,
): ResultadoEscaneo {
  const limpio = texto.trim()
  const [nombreQr = '', claveQr] = limpio.split('|').map(parte => parte.trim())
  const esQr = claveQr !== undefined
  const resultado = (tipo: TipoCoincidenciaEscaneo, hallados: readonly Articulo[]) =>
    hallados.length > 0 ? { tipo, articulos: hallados } : undefined

  const clave = claveQr ?? (/\s/.test(limpio) ? '' : limpio)
  const nombre = (esQr && nombreQr) || limpio.replaceAll('|', ' ').trim()
  return (
    resultado('barras', esQr || !limpio ? [] : conBarras(limpio)) ??
    resultado(esQr ? 'qr' : 'clave', clave ? porClave(clave, buscarTexto(clave)) : []) ??
    resultado('clave', /^\d+$/.test(clave) ? todos.filter(({ plu }) => plu === Number(clave)) : []) ??
    resultado('nombre', nombre.length >= 2 ? buscarTexto(nombre) : []) ?? { tipo: 'ninguno', articulos: [] }
  )
}

/** A single match that isn't a guess by name goes straight into the sale. */
export const coincidenciaUnica = ({ tipo, articulos }: ResultadoEscaneo) =>
  tipo !== 'nombre' && articulos.length === 1 ? articulos[0] : undefined
