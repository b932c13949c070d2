/*
 * Draws a barcode with the writer, reads it back with the reader, and expects textoImpreso to give
 * the very digits that were drawn.
 */
import { readFile } from 'node:fs/promises'
import { expect, it } from 'vitest'
import { prepareZXingModule as prepararLector, readBarcodes } from 'zxing-wasm/reader'
import { prepareZXingModule as prepararEscritor, writeBarcode } from 'zxing-wasm/writer'
import { textoImpreso } from './leerImagen'

/**
 * The bytes come from the installed package, so neither module has to fetch its binary.
 */
const wasm = async (archivo: string) => ({
  overrides: { wasmBinary: new Uint8Array(await readFile(new URL(import.meta.resolve(archivo)))).buffer },
  fireImmediately: true as const,
})

it.each([
  ['UPCE', '04963406'],
  ['EAN8', '12345670'],
  ['EAN13', '7501055300075'],
] as const)('the camera reads a code of the kind %s as a scanner types it', async (format, codigo) => {
  await prepararEscritor(await wasm('zxing-wasm/writer/zxing_writer.wasm'))
  await prepararLector(await wasm('zxing-wasm/reader/zxing_reader.wasm'))
  const { image } = await writeBarcode(codigo, { format, scale: 3 })
  // For UPCE the eight digits come from the extra data, not from text.
  expect((await readBarcodes(image!)).map(textoImpreso)).toEqual([codigo])
})
