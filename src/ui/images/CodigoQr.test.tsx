/*
 * Checks that a QR drawn by CodigoQr can be decoded again. The component is rendered to static
 * markup, its path is painted by hand into an RGBA pixel buffer, and the zxing reader must return
 * the same link from it.
 */
import { readFile } from 'node:fs/promises'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, it } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { CodigoQr } from './CodigoQr'

/**
 * Pixels per side of one QR square in the painted bitmap.
 */
const POR_CUADRO = 4

it('is read by the camera of a phone', async () => {
  const wasm = new URL(import.meta.resolve('zxing-wasm/reader/zxing_reader.wasm'))
  // Copying into a new Uint8Array gives a buffer that holds exactly the file, since a Node Buffer
  // may be a view into a larger one.
  const { buffer } = new Uint8Array(await readFile(wasm))
  await prepareZXingModule({ overrides: { wasmBinary: buffer }, fireImmediately: true })

  const link = 'https://pagos.example/checkout/v1/redirect?pref_id=1234567-8b3c-4f0e'
  const dibujo = renderToStaticMarkup(<CodigoQr texto={link} etiqueta="Link" />)
  const [, orilla, todo] = /viewBox="-(\d+) -\d+ (\d+) /.exec(dibujo)!.map(Number) as [number, number, number]
  const ancho = todo * POR_CUADRO
  const data = new Uint8ClampedArray(ancho * ancho * 4).fill(255)
  for (const [, x, y, largo] of dibujo.matchAll(/M(\d+) (\d+)h(\d+)v1/g))
    for (let fila = 0; fila < POR_CUADRO; fila++) {
      const desde = ((Number(y) + orilla) * POR_CUADRO + fila) * ancho + (Number(x) + orilla) * POR_CUADRO
      for (let i = 0; i < Number(largo) * POR_CUADRO; i++) data.fill(0, (desde + i) * 4, (desde + i) * 4 + 3)
    }
  const [leido] = await readBarcodes({ width: ancho, height: ancho, data, colorSpace: 'srgb' } as ImageData)
  expect(leido?.text).toBe(link)
})
