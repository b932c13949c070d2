import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { contarFilas } from './partirReporte'
import { datosReporte, pdfReporte } from './pdfReporte'

/** Fewer rows are drawn before another thread has begun. */
const LARGO = 500

/** A long report is drawn beside the page, which goes on meanwhile; nothing where `cancelado` ended first. */
export async function pdfAparte(
  reporte: DocumentoReporte,
  cancelado: Promise<void>,
): Promise<Uint8Array | undefined> {
  if (contarFilas(reporte) < LARGO) return pdfReporte(reporte)
  const datos = await datosReporte(reporte)
  const hilo = new Worker(new URL('./pdfEnHilo.ts', import.meta.url), { type: 'module' })
  const hecho = new Promise<Uint8Array>((resolver, fallar) => {
    hilo.onmessage = ({ data: { bytes, falla } }) => (bytes ? resolver(bytes) : fallar(new Error(falla)))
    hilo.onerror = ({ message }) => fallar(new Error(message))
  })
  hilo.postMessage(datos)
  return Promise.race([hecho, cancelado.then(() => undefined)]).finally(() => hilo.terminate())
}
