import { when } from 'mobx'
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { abrirPdf, unirPdfs } from '#business/paper/lector'
import type { Progreso } from '#ui/dialogs/Progreso'
import { contarFilas, partirReporte } from './partirReporte'
import { type DatosReporte, datosReporte, pdfReporte } from './pdfReporte'

/** Fewer rows are drawn before another thread has begun. */
const LARGO = 500
/** Some seventy pages: more of them at once fill a small computer's memory. */
const POR_VEZ = 2500

async function contarPaginas(bytes: Uint8Array): Promise<number> {
  const { pdf, cerrar } = await abrirPdf(bytes)
  cerrar()
  return pdf.numPages
}

/** A long report is drawn beside the page, which goes on meanwhile; nothing where the user has stopped it. */
export async function pdfAparte(
  reporte: DocumentoReporte,
  progreso: Progreso,
): Promise<Uint8Array | undefined> {
  if (contarFilas(reporte) < LARGO) return pdfReporte(reporte)
  const hilo = new Worker(new URL('./pdfEnHilo.ts', import.meta.url), { type: 'module' })
  const dibujar = (datos: DatosReporte) =>
    new Promise<Uint8Array>((resolver, fallar) => {
      hilo.onmessage = ({ data: { bytes, falla } }) => (bytes ? resolver(bytes) : fallar(new Error(falla)))
      hilo.onerror = ({ message }) => fallar(new Error(message))
      hilo.postMessage(datos)
    })
  const partes = partirReporte(reporte, POR_VEZ)
  const dibujadas: Uint8Array[] = []
  let paginasAntes = 0
  const todas = async () => {
    for (const [i, parte] of partes.entries()) {
      const datos = await datosReporte({ ...parte.reporte, subtitulo: reporte.subtitulo }, fraccion =>
        progreso.avanzar((i + fraccion) / partes.length),
      )
      if (progreso.cancelado) return undefined
      const bytes = await dibujar(partes.length > 1 ? { ...datos, paginasAntes } : datos)
      dibujadas.push(bytes)
      if (partes.length > 1) paginasAntes += await contarPaginas(bytes)
      progreso.avanzar((i + 1) / partes.length)
    }
    return unirPdfs(dibujadas)
  }
  const cancelado = when(() => progreso.cancelado)
  try {
    return await Promise.race([todas(), cancelado.then(() => undefined)])
  } finally {
    cancelado.cancel()
    hilo.terminate()
  }
}
