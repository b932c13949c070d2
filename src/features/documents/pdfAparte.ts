import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { dibujarEnHilo } from '#business/paper/enHilo'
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
  return dibujarEnHilo(hilo, datos, cancelado)
}
