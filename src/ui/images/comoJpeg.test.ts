/*
 * Checks which quality `comoJpeg` settles on, using a fake canvas whose weight follows the
 * quality.
 */
import { expect, test } from 'vitest'
import { PESO_IMAGEN } from '#data/media/subirMedio'
import { comoJpeg } from './comoJpeg'

/** Weighs so much at its best, and less with each step down. */
const lienzo = (peso: number) => ({
  convertToBlob: async ({ quality = 1 }: { quality?: number } = {}) =>
    new Blob([new Uint8Array(Math.round(peso * quality))]),
})

test('a photo that would be too heavy for the cloud gets lighter; any other stays as good as it is', async () => {
  // 1,000,000 * 0.85, the first quality tried, so the loop stopped after one step.
  expect((await comoJpeg(lienzo(1_000_000))).length).toBe(850_000)
  const pesada = await comoJpeg(lienzo(2_000_000))
  expect(pesada.length).toBeLessThanOrEqual(PESO_IMAGEN)
  expect(pesada.length).toBeGreaterThan(PESO_IMAGEN / 2)
})
