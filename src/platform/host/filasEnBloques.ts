import type { FilaSql } from '../BaseSqlite'
import { ceder } from '../ceder'
import { desempaquetar, empaquetar } from './mensajes'

const bytesLargo = 4

/** Rows of a long answer travel in blocks, each behind its length. */
export function empaquetarBloque(filas: readonly FilaSql[]): Uint8Array<ArrayBuffer> {
  const datos = empaquetar(filas)
  const bloque = new Uint8Array(bytesLargo + datos.length)
  new DataView(bloque.buffer).setUint32(0, datos.length)
  bloque.set(datos, bytesLargo)
  return bloque
}

/** The rows of one block that came whole. */
export const leerBloque = (bloque: Uint8Array) => desempaquetar(bloque.subarray(bytesLargo)) as FilaSql[]

/** The rows of each block as it arrives. */
export async function* leerBloques(
  flujo: ReadableStream<Uint8Array<ArrayBuffer>>,
): AsyncGenerator<FilaSql[]> {
  const lector = abrirLector(flujo)
  // All of it passes through the same piece of memory: fresh memory for each part costs more than reading it.
  let espacio = new Uint8Array(1 << 19)
  let bytes = 0
  for (;;) {
    const { done, value } = await lector.read(espacio.subarray(bytes))
    if (done) return
    espacio = new Uint8Array(value.buffer)
    bytes += value.length
    let leidos = 0
    while (leidos + bytesLargo <= bytes) {
      const inicio = leidos + bytesLargo
      const fin = inicio + new DataView(espacio.buffer, leidos).getUint32(0)
      if (fin > bytes) break
      yield desempaquetar(espacio.subarray(inicio, fin)) as FilaSql[]
      await ceder()
      leidos = fin
    }
    espacio.copyWithin(0, leidos, bytes)
    bytes -= leidos
    if (bytes < espacio.length) continue
    // A single row may be longer than that.
    const mayor = new Uint8Array(2 * bytes)
    mayor.set(espacio)
    espacio = mayor
  }
}

type Lector = Pick<ReadableStreamBYOBReader, 'read'>

function abrirLector(flujo: ReadableStream<Uint8Array<ArrayBuffer>>): Lector {
  try {
    return flujo.getReader({ mode: 'byob' })
  } catch {
    return copiarAlLeer(flujo.getReader())
  }
}

/** Older browsers hand over each part in memory of its own. */
function copiarAlLeer(lector: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>): Lector {
  let resto = new Uint8Array()
  return {
    async read(espacio: Uint8Array<ArrayBuffer>) {
      while (!resto.length) {
        const { done, value } = await lector.read()
        if (done) return { done, value: undefined }
        resto = value
      }
      const parte = resto.subarray(0, espacio.length)
      resto = resto.subarray(parte.length)
      espacio.set(parte)
      return { done: false, value: espacio.subarray(0, parte.length) }
    },
  } as Lector
}
