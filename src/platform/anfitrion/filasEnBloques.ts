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

/** Reads them as they arrive, so that the page never stands still for long. */
export async function leerBloques(flujo: ReadableStream<Uint8Array>): Promise<FilaSql[]> {
  const filas: FilaSql[] = []
  const lector = flujo.getReader()
  let pendiente = new Uint8Array()
  let desde = performance.now()
  for (;;) {
    const { done, value } = await lector.read()
    if (done) return filas
    pendiente = juntar(pendiente, value)
    for (let largo = largoBloque(pendiente); largo !== undefined; largo = largoBloque(pendiente)) {
      const bloque = desempaquetar(pendiente.subarray(bytesLargo, largo)) as FilaSql[]
      for (const fila of bloque) filas.push(fila)
      pendiente = pendiente.subarray(largo)
      if (performance.now() - desde < msSinCeder) continue
      // The page draws and answers keys in between.
      await new Promise(seguir => setTimeout(seguir))
      desde = performance.now()
    }
  }
}

function juntar(a: Uint8Array, b: Uint8Array) {
  if (!a.length) return b as Uint8Array<ArrayBuffer>
  const junto = new Uint8Array(a.length + b.length)
  junto.set(a)
  junto.set(b, a.length)
  return junto
}

/** Of the first block with its length, once all of it is there. */
function largoBloque({ buffer, byteOffset, length }: Uint8Array): number | undefined {
  if (length < bytesLargo) return undefined
  const largo = bytesLargo + new DataView(buffer, byteOffset).getUint32(0)
  return largo <= length ? largo : undefined
}
