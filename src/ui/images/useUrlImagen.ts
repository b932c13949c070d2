import { useEffect, useState } from 'react'
import { archivosNegocio } from '#data/media/archivosNegocio'

const TIPOS: Record<string, string> = { svg: 'image/svg+xml', avif: 'image/avif' }

/**
 * An address that an <img> can show for bytes in memory or a file of this device. Empty while it is read,
 * `undefined` when there is nothing to show.
 */
export function useUrlImagen(
  bytes: Uint8Array | undefined,
  ruta: string,
  alFallar?: (error: unknown) => void,
): string | undefined {
  const [url, setUrl] = useState<string | undefined>(() => (bytes?.length || ruta.trim() ? '' : undefined))
  // biome-ignore lint/correctness/useExhaustiveDependencies: who is told of a failure doesn't change the picture
  useEffect(() => {
    let vigente = true
    let hecha: string | undefined
    const mostrar = (datos: Uint8Array | undefined) => {
      if (!vigente) return
      const extension = ruta.split('.').pop()?.toLowerCase() ?? ''
      if (datos?.length)
        hecha = URL.createObjectURL(new Blob([datos as Uint8Array<ArrayBuffer>], { type: TIPOS[extension] }))
      setUrl(hecha)
    }
    if (bytes?.length) mostrar(bytes)
    else if (!ruta.trim()) mostrar(undefined)
    else
      archivosNegocio()
        .leer(ruta.trim())
        .then(mostrar)
        .catch(error => {
          mostrar(undefined)
          alFallar?.(error)
        })
    return () => {
      vigente = false
      if (hecha) URL.revokeObjectURL(hecha)
    }
  }, [bytes, ruta])
  return url
}
