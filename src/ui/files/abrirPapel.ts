import type { ArchivoElegido } from '#platform/Sistema'
import { buscarOpcional } from '#registry'
import { entregarArchivo } from './entregarArchivo'

declare module '#registry' {
  interface Servicios {
    /** Shows a PDF over the page. */
    VisorPdf: (bytes: Uint8Array, nombre: string) => Promise<void>
  }
}

/** Shows a PDF; any other paper is given to the device, which may know it. */
export async function abrirPapel(papel: ArchivoElegido): Promise<void> {
  const verPdf = papel.tipo === 'application/pdf' ? buscarOpcional('VisorPdf') : undefined
  if (verPdf) await verPdf(papel.bytes, papel.nombre)
  else await entregarArchivo(papel, 'Archivo guardado')
}
