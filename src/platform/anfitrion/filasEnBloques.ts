import type { FilaSql } from '../BaseSqlite'
import { desempaquetar, empaquetar } from './mensajes'

const bytesLargo = 4
const msSinCeder = 12

/** Rows of a long answer travel in blocks, each behind its length. */
export function empaquetarBloque(filas: readonly FilaSql[]): Uint8Array<ArrayBuffer> {
  const datos = empaquetar(filas)
  const bloque = new Uint8Array(bytesLargo + datos.length)
  new DataView(bloque.buffer).setUint32(0, datos.length)
  bloque.set(datos, bytesLargo)
  return bloque
}

/** Reads them as they arrive, and lets the page draw and answer keys in between. */
export async function leerBloques(flujo: ReadableStream<Uint8Array>): Promise<FilaSql[]> {
  const filas: FilaSql[] = []
  const lector = flujo.getReader()
  // One piece of memory for everything that comes: fresh memory costs more than copying.
  let espacio = new Uint8Array(1 << 20)
  let bytes = 0
  let desde = performance.now()
  for (;;) {
    const { done, value } = await lector.read()
    if (done) return filas
    if (bytes + value.length > espacio.length) {
      const mayor = new Uint8Array(2 * (bytes + value.length))
      mayor.set(espacio.subarray(0, bytes))
      espacio = mayor
    }
    espacio.set(value, bytes)
    bytes += value.length

    let leidos = 0
    while (leidos + bytesLargo <= bytes) {
      const inicio = leidos + bytesLargo
      const fin = inicio + new DataView(espacio.buffer, leidos).getUint32(0)
      if (fin > bytes) break
      for (const fila of desempaquetar(espacio.subarray(inicio, fin)) as FilaSql[]) filas.push(fila)
      leidos = fin
      if (performance.now() - desde < msSinCeder) continue
      await new Promise(seguir => setTimeout(seguir))
      desde = performance.now()
    }
    espacio.copyWithin(0, leidos, bytes)
    bytes -= leidos
  }
}
