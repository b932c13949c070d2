/** Runs beside the page: a long report takes many seconds, and the till goes on meanwhile. */

import { type DatosReporte, dibujarReporte } from './pdfReporte'

addEventListener('message', async ({ data }: MessageEvent<DatosReporte>) => {
  try {
    postMessage({ bytes: await dibujarReporte(data) })
  } catch (error) {
    postMessage({ falla: String(error) })
  }
})
