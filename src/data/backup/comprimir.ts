type Bytes = Uint8Array<ArrayBuffer>
/** From 0 to 1. */
export type AlAvanzar = (fraccion: number) => void

/** Gzip, in the machine's own code and beside the page. */
export async function comprimir(partes: AsyncIterable<Bytes> | Iterable<Bytes>): Promise<Bytes> {
  const { readable, writable } = new CompressionStream('gzip')
  const [salida] = await Promise.all([new Response(readable).arrayBuffer(), escribir(writable, partes)])
  return new Uint8Array(salida)
}

async function escribir(destino: WritableStream<Bytes>, partes: AsyncIterable<Bytes> | Iterable<Bytes>) {
  const escritor = destino.getWriter()
  try {
    for await (const parte of partes) await escritor.write(parte)
    await escritor.close()
  } catch (error) {
    await escritor.abort(error)
    throw error
  }
}

/** What was compressed, a piece at a time; `alAvanzar` hears how much of it has been taken. */
export async function* descomprimir(bytes: Bytes, alAvanzar?: AlAvanzar): AsyncGenerator<Bytes> {
  // Its end tells how long it was.
  const total =
    bytes.length < 4 ? 0 : new DataView(bytes.buffer, bytes.byteOffset).getUint32(bytes.length - 4, true)
  let tomados = 0
  const lector = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip')).getReader()
  for (;;) {
    const { done, value } = await lector.read()
    if (done) return
    yield value
    tomados += value.length
    alAvanzar?.(tomados / total)
  }
}
