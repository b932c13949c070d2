import { ArchivoIlegible, type CodigoIlegible } from './ArchivoIlegible'
import { leerTabla } from './leerTabla'
import type { FilasTabla } from './tabla'

export interface PedidoTabla {
  bytes: Uint8Array
  nombre: string
  hoja: string
}

/** Some of the rows; after the last ones nothing, or why there are none. */
export interface RespuestaTabla {
  filas?: FilasTabla
  ilegible?: CodigoIlegible
  falla?: string
}

/** As `leerTabla`, beside the page: fifty thousand rows take seconds, and the till goes on meanwhile. */
export async function leerTablaAparte(bytes: Uint8Array, nombre: string, hoja: string): Promise<FilasTabla> {
  if (typeof Worker === 'undefined') return leerTabla(bytes, nombre, { hoja })
  const hilo = new Worker(new URL('./leerTablaEnHilo.ts', import.meta.url), { type: 'module' })
  const tabla: (readonly string[])[] = []
  try {
    await new Promise<void>((resolver, fallar) => {
      hilo.onmessage = ({ data: { filas, ilegible, falla } }: MessageEvent<RespuestaTabla>) => {
        if (filas) tabla.push(...filas)
        else if (ilegible) fallar(new ArchivoIlegible(ilegible))
        else if (falla) fallar(new Error(falla))
        else resolver()
      }
      hilo.onerror = ({ message }) => fallar(new Error(message))
      const pedido: PedidoTabla = { bytes, nombre, hoja }
      hilo.postMessage(pedido)
    })
  } finally {
    hilo.terminate()
  }
  return tabla
}
