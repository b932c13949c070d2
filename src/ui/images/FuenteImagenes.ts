import { buscarOpcional } from '#registry'

/** Where the pictures of the cloud come from; the store of pictures on this device registers it. */
export interface FuenteImagenes {
  /** The address that shows a reference of the cloud's storage. */
  direccion(referencia: string): string
  /** Path of the copy on this device. */
  copiaLocal(referencia: string): string | undefined
  readonly enLinea: boolean
}

declare module '#registry' {
  interface Servicios {
    FuenteImagenes: FuenteImagenes
  }
}

/** A path on this device, as every reference that isn't a web address or the picture itself. */
export const esRutaLocal = (referencia: string): boolean =>
  /^(?!https?:\/\/|data:|blob:)\S/i.test(referencia.trim())

export const direccionImagen = (referencia: string): string =>
  buscarOpcional('FuenteImagenes')?.direccion(referencia) ?? referencia

/**
 * When they failed: a list would ask for a missing picture with every scroll. After a while it is tried again, since the
 * internet may be back.
 */
const fallidas = new Map<string, number>()
const PAUSA_MS = 5 * 60_000

export const imagenFallo = (url: string): boolean =>
  Date.now() - (fallidas.get(url) ?? Number.NEGATIVE_INFINITY) < PAUSA_MS

/** `etiqueta` tells which screen wanted it. */
export function registrarFalloImagen(error: unknown, etiqueta: string, url: string): void {
  const sabido = fallidas.has(url)
  fallidas.set(url, Date.now())
  if (sabido) return
  const detalle = error instanceof Error ? `${error.name}: ${error.message}` : String(error)
  buscarOpcional('ConsolaSistema')?.logWarn({
    fuente: 'Imagen',
    mensaje: `${etiqueta} no cargó | url: ${url} | error crudo: ${detalle}`,
  })
}
