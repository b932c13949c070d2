import { leerJson, leerObjeto, leerRealFlexible, leerTexto } from '#data/database/valores'

/** A size of tape: a flag that is printed on, and a tail that goes round the cable. */
export interface Rollo {
  readonly nombre: string
  readonly anchoMm: number
  readonly banderaMm: number
  /** 0 where it has none. */
  readonly colaMm: number
  /** Labels on a new one. */
  readonly etiquetas?: number
}

export const ROLLO_USUAL: Rollo = {
  nombre: 'T12.5*74+35 WHITE Cable',
  anchoMm: 12.5,
  banderaMm: 74,
  colaMm: 35,
  etiquetas: 65,
}

/** In the order in which they are offered. */
export const ROLLOS: readonly Rollo[] = [
  ROLLO_USUAL,
  { nombre: '12 x 40 mm', anchoMm: 12, banderaMm: 40, colaMm: 0 },
  { nombre: '12 x 30 mm', anchoMm: 12, banderaMm: 30, colaMm: 0 },
  { nombre: '12 x 22 mm', anchoMm: 12, banderaMm: 22, colaMm: 0 },
]

/** By the code on the chip of the roll. */
const POR_CODIGO: Readonly<Record<string, Rollo>> = { '6972842743787': ROLLO_USUAL }

const mm = (medida: number) => (Number.isInteger(medida) ? String(medida) : medida.toFixed(1))

/** 12.5 x 74 + 35 mm */
export const textoMedida = ({ anchoMm, banderaMm, colaMm }: Rollo): string =>
  `${mm(anchoMm)} x ${mm(banderaMm)}${colaMm > 0 ? ` + ${mm(colaMm)}` : ''} mm`

export function rolloAMedida(banderaMm: number, colaMm: number): Rollo {
  const medidas = { anchoMm: 12, banderaMm, colaMm }
  return { nombre: textoMedida({ nombre: '', ...medidas }), ...medidas }
}

export function leerRollo(texto: unknown): Rollo | undefined {
  const json = leerObjeto(typeof texto === 'string' ? leerJson(texto) : texto)
  if (!Object.keys(json).length) return undefined
  const numero = (campo: string, usual: number) => leerRealFlexible(json[campo]) ?? usual
  return {
    nombre: leerTexto(json.nombre),
    anchoMm: numero('anchoMm', 12.5),
    banderaMm: numero('banderaMm', 74),
    colaMm: numero('colaMm', 0),
    etiquetas: leerRealFlexible(json.etiquetas),
  }
}

export type RollosConocidos = Readonly<Record<string, Rollo>>

/** What somebody has said about a code counts before what the program knows. */
export function rolloPorCodigo(codigo: string, asociados: RollosConocidos): Rollo | undefined {
  const limpio = codigo.trim()
  if (!limpio) return undefined
  return [asociados, POR_CODIGO].find(rollos => Object.hasOwn(rollos, limpio))?.[limpio]
}
