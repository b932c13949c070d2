import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import type { PDFDocumentProxy } from 'pdfjs-dist'
import { useEffect, useRef, useState } from 'react'
import { abrirPdf, type PdfAbierto, textoDePagina } from '#business/paper/lector'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { CajaAviso } from '#ui/dialogs/CajaAviso'
import { useOcupado } from '#ui/fields/useOcupado'

/** How much larger than on paper a page is shown where there is room. */
const AUMENTO = 1.5

const Mesa = styled('div')(({ theme: { palette } }) => ({
  flex: '1 1 0',
  minHeight: 0,
  overflow: 'auto',
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  gap: 16,
  padding: 16,
  background: palette.background.default,
  '& canvas': {
    flexShrink: 0,
    maxWidth: '100%',
    background: '#fff',
    boxShadow: '0 1px 4px #0005',
  },
}))

interface Abierto {
  pdf: PDFDocumentProxy
  /** Of its first page: the others leave as much room until they are drawn. */
  ancho: number
  proporcion: number
}

/** Drawn when it comes into sight, so that a long report opens as fast as a ticket. */
function PaginaPdf({ pdf, numero, ancho, proporcion }: Abierto & { numero: number }) {
  const lienzo = useRef<HTMLCanvasElement>(null)
  const [texto, setTexto] = useState(`Página ${numero}`)
  useEffect(() => {
    const canvas = lienzo.current!
    const dibujar = async () => {
      const pagina = await pdf.getPage(numero)
      const viewport = pagina.getViewport({ scale: AUMENTO * devicePixelRatio })
      canvas.width = viewport.width
      canvas.height = viewport.height
      canvas.style.width = `${viewport.width / devicePixelRatio}px`
      canvas.style.aspectRatio = `${viewport.width} / ${viewport.height}`
      await pagina.render({ canvas, viewport }).promise
      setTexto(await textoDePagina(pagina))
    }
    const vista = new IntersectionObserver(
      ([entrada]) => {
        if (!entrada?.isIntersecting) return
        vista.disconnect()
        // Closed meanwhile: nobody misses it.
        dibujar().catch(() => {})
      },
      { rootMargin: '400px' },
    )
    vista.observe(canvas)
    return () => vista.disconnect()
  }, [pdf, numero])
  return (
    <canvas
      ref={lienzo}
      role="img"
      aria-label={texto}
      style={{ width: `${ancho * AUMENTO}px`, aspectRatio: proporcion }}
    />
  )
}

/** So that the arrow keys scroll at once. */
const enfocar = (mesa: HTMLElement | null) => mesa?.focus()

interface PropsPaginas {
  bytes: Uint8Array
  /** What the keys for it do: the browser's own would print the whole window. */
  alImprimir?: () => unknown
}

/** The pages of a PDF, one under the other. */
export function PaginasPdf({ bytes, alImprimir }: PropsPaginas) {
  const [, imprimir] = useOcupado(alImprimir)
  const deImprimir = { accion: imprimir, etiqueta: 'Imprimir' }
  useAtajos(
    21,
    [
      { tecla: 'F2', ...deImprimir },
      { tecla: 'p', ctrl: true, enBarra: false, ...deImprimir },
    ],
    { activo: alImprimir !== undefined },
  )
  const [abierto, setAbierto] = useState<Abierto>()
  const [falla, setFalla] = useState(false)
  useEffect(() => {
    let lector: PdfAbierto | undefined
    let vigente = true
    const abrir = async () => {
      lector = await abrirPdf(bytes)
      const { width, height } = (await lector.pdf.getPage(1)).getViewport({ scale: 1 })
      if (vigente) setAbierto({ pdf: lector.pdf, ancho: width, proporcion: width / height })
      else lector.cerrar()
    }
    abrir().catch(() => vigente && setFalla(true))
    return () => {
      vigente = false
      lector?.cerrar()
    }
  }, [bytes])
  return (
    <Mesa ref={enfocar} tabIndex={0} role="document" aria-label="Documento">
      {falla && (
        <CajaAviso tono="error">No se pudo mostrar el documento. Guárdalo y ábrelo desde ahí.</CajaAviso>
      )}
      {!abierto && !falla && <CircularProgress aria-label="Abriendo documento" />}
      {abierto &&
        Array.from({ length: abierto.pdf.numPages }, (_, i) => i + 1).map(numero => (
          <PaginaPdf key={numero} {...abierto} numero={numero} />
        ))}
    </Mesa>
  )
}
