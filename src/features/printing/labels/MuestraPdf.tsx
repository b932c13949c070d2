import { styled } from '@mui/material/styles'
import { useEffect, useRef } from 'react'
import { dibujarPaginas } from '#business/paper/lector'

/** Sharp on every screen. */
const PUNTOS = 720

const Hoja = styled('canvas')({
  display: 'block',
  width: '100%',
  maxWidth: 360,
  margin: '0 auto',
  background: '#fff',
  borderRadius: 4,
  boxShadow: '0 1px 4px #0005',
})

interface PropsMuestra {
  /** What the picture shows, for those who don't see it. */
  etiqueta: string
  dibujar: () => Promise<Uint8Array>
  /** Another text for each other picture. */
  version: string
}

/** The first page of a document that is still being set up. */
export function MuestraPdf({ etiqueta, dibujar, version }: PropsMuestra) {
  const lienzo = useRef<HTMLCanvasElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the function is new each time, `version` tells whether its picture is
  useEffect(() => {
    let vigente = true
    const pintar = async () => {
      const [pagina] = await dibujarPaginas(await dibujar(), { ancho: PUNTOS, paginas: 1 })
      if (!vigente || !pagina || !lienzo.current) return
      lienzo.current.width = pagina.ancho
      lienzo.current.height = pagina.alto
      const datos = new ImageData(pagina.rgba as Uint8ClampedArray<ArrayBuffer>, pagina.ancho)
      lienzo.current.getContext('2d')?.putImageData(datos, 0, 0)
    }
    // Without a picture everything else goes on.
    pintar().catch(() => {})
    return () => {
      vigente = false
    }
  }, [version])
  return <Hoja ref={lienzo} width={PUNTOS} height={PUNTOS / 2} role="img" aria-label={etiqueta} />
}
