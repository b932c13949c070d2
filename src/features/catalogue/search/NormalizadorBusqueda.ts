import { obtener } from '#registry'
import {
  GRUPOS_FRACCION,
  MARCAS_CONOCIDAS,
  SINONIMOS_BASE,
  SINONIMOS_FERRETERIA,
  SINONIMOS_INVERSOS,
} from './sinonimos'
import { distanciaEdicion, formaResolucion, normalizarTexto, variantesMegapixeles } from './textosBusqueda'

declare module '#registry' {
  interface Servicios {
    NormalizadorBusqueda: NormalizadorBusqueda
  }
}

export const esMarca = (texto: string): boolean => MARCAS_CONOCIDAS.has(normalizarTexto(texto))

/** The word of the synonym table that the text is, or is a slip of. */
function corregirTermino(texto: string): string {
  const limpio = normalizarTexto(texto)
  if (!limpio || SINONIMOS_BASE.has(limpio)) return formaResolucion(limpio)
  let mejor = limpio
  let menor = 99
  for (const clave of SINONIMOS_BASE.keys()) {
    const distancia = distanciaEdicion(limpio, clave)
    if (distancia < menor) {
      menor = distancia
      mejor = clave
    }
  }
  return formaResolucion(menor <= 1 || (limpio.length >= 7 && menor <= 2) ? mejor : limpio)
}

/** Other spellings of a size, a gauge or a schedule; the word itself comes first. */
function variantesMedida(texto: string): string[] {
  const v = normalizarTexto(texto)
  if (!v) return []
  const variantes = new Set([v, ...(GRUPOS_FRACCION.get(v) ?? [])])
  const calibre = /^cal(\d{1,2})$/.exec(v)?.[1]
  if (calibre) {
    for (const forma of [`awg${calibre}`, `${calibre}awg`, `thw${calibre}`, `c${calibre}`])
      variantes.add(forma)
  }
  const cedula = /^ced(40|80)$/.exec(v)?.[1]
  if (cedula) variantes.add(`sch${cedula}`).add(`c${cedula}`)
  return [...variantes]
}

/** Trade words that stand for another one. */
function palabrasDeOficio(texto: string): string[] {
  const v = normalizarTexto(texto)
  const inversas = [...SINONIMOS_FERRETERIA].filter(([, sinonimos]) => sinonimos.includes(v))
  return [...(SINONIMOS_FERRETERIA.get(v) ?? []), ...inversas.map(([clave]) => clave)]
}

/** The word itself however it is written: corrected, in the singular, as a size in another unit. */
export function formasPropias(termino: string): readonly string[] {
  const s = normalizarTexto(termino)
  return [s, formaResolucion(s), corregirTermino(s), ...variantesMegapixeles(s), ...variantesMedida(s)]
}

/** What a word of a search also stands for; one for the whole program, which remembers. */
export class NormalizadorBusqueda {
  private expansiones = new Map<string, readonly string[]>()

  /** Spelling variants of a word, the word itself first. */
  expandirTermino(termino: string): readonly string[] {
    const conocida = this.expansiones.get(termino)
    if (conocida) return conocida
    const expansion = this.expandir(termino)
    if (this.expansiones.size > 5000) this.expansiones.clear()
    this.expansiones.set(termino, expansion)
    return expansion
  }

  private expandir(termino: string): string[] {
    const s = normalizarTexto(termino)
    if (!s) return []
    const resolucion = formaResolucion(s)
    const corregido = corregirTermino(s)
    const terminos = new Set([s, resolucion, corregido])
    const agregar = (nuevos: Iterable<string> | undefined) => {
      for (const nuevo of nuevos ?? []) if (nuevo) terminos.add(nuevo)
    }
    if (/^\d{3,4}p$/.test(resolucion)) terminos.add(resolucion.slice(0, -1))
    const marca = esMarca(s)
    if (!marca) {
      for (const sinonimos of [SINONIMOS_BASE, SINONIMOS_INVERSOS]) {
        agregar(sinonimos.get(corregido) ?? sinonimos.get(s))
      }
    }
    if (s.endsWith('s') && s.length >= 4) terminos.add(s.slice(0, -1))
    agregar(variantesMegapixeles(s))
    if (!marca) {
      agregar(variantesMedida(s))
      agregar(palabrasDeOficio(s))
    }
    return [...terminos]
  }
}

export const obtenerNormalizadorBusqueda = (): NormalizadorBusqueda =>
  obtener('NormalizadorBusqueda', () => new NormalizadorBusqueda())
