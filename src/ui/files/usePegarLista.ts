import { useContext, useLayoutEffect, useRef } from 'react'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'

/** What has several lines, and an invoice, which mostly comes in a single one. */
const esLista = (texto: string) => texto.trim().includes('\n') || texto.trim().startsWith('<')

/** Ctrl+V anywhere on a page that takes lists, wherever the cursor is. Unlike the button, it needs nobody's leave. */
export function usePegarLista(alPegar: ((texto: string) => unknown) | undefined): void {
  const entrada = useContext(ContextoEntrada)
  const vigente = useRef(alPegar)
  // With what is on screen, not a moment later.
  useLayoutEffect(() => {
    vigente.current = alPegar
  })
  useLayoutEffect(() => {
    const pegar = (evento: ClipboardEvent) => {
      const texto = evento.clipboardData?.getData('text') ?? ''
      if (!vigente.current || navegador.tope !== entrada || !esLista(texto)) return
      evento.preventDefault()
      evento.stopPropagation()
      void vigente.current(texto)
    }
    window.addEventListener('paste', pegar, true)
    return () => window.removeEventListener('paste', pegar, true)
  }, [entrada])
}
