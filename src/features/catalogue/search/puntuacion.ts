import type { Articulo } from '#business/article/Articulo'
import { coincideMegapixeles, coincidenPalabras } from './coincidencias'
import {
  type FormaArticulo,
  PIEZA_CODIGO,
  PIEZA_NOMBRE,
  TOKEN_BASE,
  TOKEN_CODIGO,
  TOKEN_NOMBRE,
} from './FormaArticulo'
import { formasPropias } from './NormalizadorBusqueda'
import { lugares } from './TablaBusqueda'
import { distanciaEdicion } from './textosBusqueda'
import { type TerminoBuscado, UNIDAD } from './Vocabulario'

const PUNTAJE = lugares(PIEZA_NOMBRE | PIEZA_CODIGO, TOKEN_NOMBRE | TOKEN_CODIGO | TOKEN_BASE, 0)

/** More than a product in stock is worth: what was typed comes before what only a synonym finds. */
export const PUNTOS_PROPIOS = 100

/** A number ends where its digits do: 1 is one inch, and neither 1 1/2 nor 16. */
const empiezaCon = (palabra: string, propia: string): boolean =>
  palabra.startsWith(propia) && !(/^\d+$/.test(propia) && /^\d/.test(palabra.slice(propia.length)))

/** Is a word of a product the term itself, whatever its ending or its unit, and no synonym of it? */
export const esPropia = (propias: readonly string[], palabra: string): boolean =>
  propias.some(propia => empiezaCon(palabra, propia) || (palabra.length >= 3 && propia.startsWith(palabra)))

/** A term with what ranking asks of it; words are judged when a product that was found has them. */
export class TerminoPuntuado {
  private puntos = new Uint8Array(0)
  private afines = new Uint8Array(0)
  private propias: readonly string[] | undefined
  private sonPropias = new Uint8Array(0)

  constructor(
    readonly buscado: TerminoBuscado,
    private expansiones: readonly string[],
    private palabras: readonly string[],
  ) {}

  /** 80 for the word itself, less the more it differs, 0 for another word. */
  puntosDe(numero: number): number {
    if (numero >= this.puntos.length) this.puntos = new Uint8Array(this.palabras.length)
    const conocidos = this.puntos[numero]!
    if (conocidos) return conocidos - 1
    const palabra = this.palabras[numero]!
    let mejor = 0
    for (const e of this.expansiones) {
      if (e === palabra) mejor = 80
      else if (palabra.startsWith(e) || e.startsWith(palabra)) mejor = Math.max(mejor, 55)
      else if (mejor < 35 && coincidenPalabras(palabra, e)) {
        mejor = Math.max(mejor, 8, 35 - 6 * distanciaEdicion(palabra, e))
      }
      if (mejor === 80) break
    }
    this.puntos[numero] = mejor + 1
    return mejor
  }

  /** See `esPropia`. */
  esPropia(numero: number): boolean {
    if (numero >= this.sonPropias.length) this.sonPropias = new Uint8Array(this.palabras.length)
    const conocida = this.sonPropias[numero]!
    if (conocida) return conocida === 2
    this.propias ??= formasPropias(this.buscado.texto)
    const propia = esPropia(this.propias, this.palabras[numero]!)
    this.sonPropias[numero] = propia ? 2 : 1
    return propia
  }

  esAfin(numero: number): boolean {
    if (numero >= this.afines.length) this.afines = new Uint8Array(this.palabras.length)
    const conocido = this.afines[numero]!
    if (conocido) return conocido === 2
    const palabra = this.palabras[numero]!
    const afin = this.expansiones.some(e => coincidenPalabras(e, palabra))
    this.afines[numero] = afin ? 2 : 1
    return afin
  }
}

export interface Consulta {
  q: string
  terminos: readonly string[]
  /** Terms as a product must have them: a synonym that is itself asked for doesn't count twice. */
  presentes: readonly TerminoBuscado[]
  puntuados: readonly TerminoPuntuado[]
}

/** In which fields a term stands. */
export function lugaresDe(forma: FormaArticulo, buscado: TerminoBuscado): number {
  const { juicios, frases } = buscado
  const { palabras } = forma
  let donde = 0
  let hayUnidad = false
  for (let j = 0; j < palabras.length; j++) {
    const palabra = palabras[j]!
    const juicio = juicios[palabra >>> 8]!
    donde |= PUNTAJE[juicio]! & palabra
    if (juicio & UNIDAD) hayUnidad = true
  }
  const enNombre = (donde & (PIEZA_NOMBRE | TOKEN_NOMBRE)) !== 0
  return enNombre || !(hayUnidad || frases.length > 0) ? donde : donde | lugaresDeFrases(forma, buscado)
}

/** How well a product matches a search: the more, the better. */
export function puntuarArticulo(
  { stock }: Articulo,
  forma: FormaArticulo,
  { q, puntuados }: Consulta,
): number {
  const { nombre, sku, skuProveedor, claveProveedor, claveSat, palabras } = forma
  let puntaje = stock > 0 ? 50 : -30
  if (nombre === q) puntaje += 600
  else if (nombre.includes(q)) puntaje += 480
  if (sku === q || skuProveedor === q || claveProveedor === q) puntaje += 380
  if (claveSat && claveSat === q) puntaje += 360
  let todosEnNombre = puntuados.length > 0
  for (const termino of puntuados) {
    const donde = lugaresDe(forma, termino.buscado)
    if (donde & (PIEZA_NOMBRE | TOKEN_NOMBRE)) puntaje += 130
    else {
      todosEnNombre = false
      if (donde & (PIEZA_CODIGO | TOKEN_CODIGO)) puntaje += 75
      else if (donde & TOKEN_BASE) puntaje += 35
    }
    let mejor = 0
    let propia = false
    for (let j = 0; j < palabras.length && !(propia && mejor === 80); j++) {
      if (!(palabras[j]! & TOKEN_NOMBRE)) continue
      mejor = Math.max(mejor, termino.puntosDe(palabras[j]! >>> 8))
      propia ||= termino.esPropia(palabras[j]! >>> 8)
    }
    if (propia) puntaje += PUNTOS_PROPIOS
    puntaje += mejor + (termino.buscado.texto.length >= 4 && mejor >= 55 ? 8 : 0)
  }
  return todosEnNombre ? puntaje + 250 : puntaje
}

/** What no single word tells, like "3/16": for ranking it counts in which field the term stands. */
function lugaresDeFrases(forma: FormaArticulo, { texto, frases }: TerminoBuscado): number {
  const esta = (campo: string) =>
    campo !== '' && (frases.some(frase => campo.includes(frase)) || coincideMegapixeles(texto, campo))
  const { nombre, sku, skuProveedor, claveProveedor } = forma
  const codigos = [sku, skuProveedor, claveProveedor]
  if (esta(nombre)) return PIEZA_NOMBRE
  if (codigos.some(esta)) return PIEZA_CODIGO
  return esta([nombre, ...codigos].join(' ')) ? TOKEN_BASE : 0
}
