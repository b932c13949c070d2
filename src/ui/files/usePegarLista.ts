import { useContext, useLayoutEffect, useRef } from 'react'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'

/**
 * Ctrl+V anywhere on a page that takes lists: what has several lines is one, wherever the cursor is. Unlike the button, it
 * needs nobody's leave.
 */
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
      if (!vigente.current || navegador.tope !== entrada || !texto.trim().includes('\n')) return
      evento.preventDefault()
      evento.stopPropagation()
      void vigente.current(texto)
    }
    window.addEventListener('paste', pegar, true)
    return () => window.removeEventListener('paste', pegar, true)
  }, [entrada])
}
