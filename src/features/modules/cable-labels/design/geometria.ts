import { PUNTOS_CABEZAL } from '../printer/filas'
import type { Rollo } from '../Rollo'

const PUNTOS_POR_MM = 8

/** Halves away from zero. */
const enPuntos = (mm: number) => Math.sign(mm) * Math.round(Math.abs(mm) * PUNTOS_POR_MM)

/** Where the text stands on the tape, in dots from its left end. */
interface Geometria {
  readonly largo: number
  readonly inicio: number
  readonly fin: number
}

export interface Colocacion {
  readonly colaPrimero: boolean
  /** In millimetres. */
  readonly desfase: number
}

/** The text stays on the tape, however far it is moved. */
export function geometriaEtiqueta(
  { banderaMm, colaMm }: Pick<Rollo, 'banderaMm' | 'colaMm'>,
  { colaPrimero, desfase }: Colocacion,
): Geometria {
  const largo = enPuntos(banderaMm + colaMm)
  const bandera = enPuntos(banderaMm)
  const cola = largo - bandera
  if (cola < 0) throw new Error('La cola del rollo no puede medir menos que 0.')
  const inicio = Math.min(Math.max((colaPrimero ? cola : 0) + enPuntos(desfase), 0), cola)
  return { largo, inicio, fin: inicio + bandera }
}

export interface Diseno {
  readonly linea1: string
  readonly linea2: string
  /** So that it is read from either side, once the flag is folded. */
  readonly dobleCara: boolean
}

/** A stretch of the tape with text. */
interface Area {
  readonly desde: number
  readonly hasta: number
  /** Upside down. */
  readonly girada: boolean
}

export function areasDeTexto({ inicio, fin }: Geometria, dobleCara: boolean, colaMm: number): Area[] {
  if (!dobleCara || colaMm <= 0) return [{ desde: inicio, hasta: fin, girada: false }]
  const mitad = (inicio + fin) / 2
  return [
    { desde: inicio, hasta: mitad, girada: false },
    { desde: mitad, hasta: fin, girada: true },
  ]
}

export const ENTRELINEA = 1.05
const MARGEN_LARGO = 32
const MARGEN_ALTO = 12
const LETRA_MINIMA = 8

/** The largest letters with which all lines fit; from 8 dots down they may stand out. */
export function letraQueCabe(
  lineas: number,
  largo: number,
  anchoCon: (letra: number) => number,
  alto = PUNTOS_CABEZAL,
): number {
  const altoLibre = alto - MARGEN_ALTO
  let letra = (altoLibre / lineas) * 0.9
  const cabe = () => anchoCon(letra) <= largo - MARGEN_LARGO && letra * ENTRELINEA * lineas <= altoLibre
  while (letra > LETRA_MINIMA && !cabe()) letra -= 1
  return letra
}
