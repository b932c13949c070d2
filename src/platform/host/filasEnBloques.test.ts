/*
 * Packs 900 rows into three blocks, cuts the bytes at awkward places and expects the same rows
 * back, from a byte stream and from an ordinary one.
 */
import { expect, test } from 'vitest'
import { empaquetarBloque, leerBloques } from './filasEnBloques'

/** One row longer than the space to read into, between many short ones. */
const filas = Array.from({ length: 900 }, (_, id) => ({
  id,
  texto: 'ñ'.repeat(id === 400 ? 800_000 : id % 50),
}))
const bytes = Buffer.concat([0, 300, 600].map(i => empaquetarBloque(filas.slice(i, i + 300))))

test.each(['bytes', undefined] as const)(
  'reads rows from parts of any length (stream type %s)',
  async type => {
    // The first cut falls inside the four bytes of the length, the second just behind them. The
    // last part is empty.
    const partes = [0, 3, 5, 70_000, bytes.length].map((inicio, i, todos) =>
      bytes.subarray(inicio, todos[i + 1]),
    )
    const flujo = new ReadableStream({
      type: type as 'bytes',
      start(control) {
        // Copied, because a byte stream takes over the memory it is given, and both runs share
        // `bytes`. It also refuses empty parts.
        for (const parte of partes) if (parte.length) control.enqueue(new Uint8Array(parte))
        control.close()
      },
    })
    const leidas = []
    for await (const bloque of leerBloques(flujo)) leidas.push(...bloque)
    expect(leidas).toEqual(filas)
  },
)
