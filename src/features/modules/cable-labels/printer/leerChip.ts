import { deDosBytes } from './paquetes'

/** What the chip of a roll says about it. */
export interface ChipRollo {
  readonly codigo: string
  /** Labels on the whole roll … */
  readonly total: number
  /** … and those that have been printed. */
  readonly usadas: number
}

/** Its own identity, which nobody needs. */
const IDENTIDAD = 8

/** Nothing where the roll has none. */
export function leerChip(datos: readonly number[]): ChipRollo | undefined {
  if (!datos[0] || datos.length <= IDENTIDAD) return undefined
  let lugar = IDENTIDAD
  const texto = () => {
    const desde = lugar + 1
    lugar = Math.min(desde + (datos[lugar] ?? 0), datos.length)
    return new TextDecoder().decode(Uint8Array.from(datos.slice(desde, lugar))).trim()
  }
  const numero = () => {
    if (lugar + 2 > datos.length) return 0
    lugar += 2
    return deDosBytes(datos[lugar - 2], datos[lugar - 1])
  }
  const codigo = texto()
  texto()
  return { codigo, total: numero(), usadas: numero() }
}

export const quedanEnRollo = ({ total, usadas }: ChipRollo): number =>
  Math.min(Math.max(total - usadas, 0), total)
