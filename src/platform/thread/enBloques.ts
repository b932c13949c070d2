import type { FilaSql } from '../BaseSqlite'
import { empaquetarBloque } from '../host/filasEnBloques'

const filasSinBloques = 50
const bytesPorBloque = 200_000

export interface FilasLeidas {
  /** Packed for the page. */
  bloques: Uint8Array<ArrayBuffer>[]
  /** The last ones as they are; few rows are all in here. */
  resto: FilaSql[]
}

export function enBloques(filas: Iterable<FilaSql>): FilasLeidas {
  const bloques: FilasLeidas['bloques'] = []
  let porBloque = filasSinBloques
  let resto: FilaSql[] = []
  for (const fila of filas) {
    if (resto.length === porBloque) {
      const bloque = empaquetarBloque(resto)
      porBloque = Math.ceil((resto.length * bytesPorBloque) / bloque.length)
      bloques.push(bloque)
      resto = []
    }
    resto.push(fila)
  }
  return { bloques, resto }
}
