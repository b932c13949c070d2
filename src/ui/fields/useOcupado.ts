import { when } from 'mobx'
import { useRef, useState } from 'react'
import { navegador } from '#nav/routes/navegador'
import { intentar } from '../dialogs/intentar'

/** Shorter work shows no spinner: a flicker tells nobody anything. */
const ESPERA_MS = 150

/**
 * Runs what a control does. Until its promise ends the control takes no second press, and after a moment it is
 * shown busy. What opens a page has done its work once that is there, however the page is left. A failure that nobody
 * caught is told to the user.
 */
export function useOcupado<A extends unknown[]>(accion: ((...datos: A) => unknown) | undefined) {
  const [ocupado, setOcupado] = useState(false)
  const enCurso = useRef(false)

  const ejecutar = async (...datos: A) => {
    if (enCurso.current || !accion) return
    enCurso.current = true
    const reloj = setTimeout(() => setOcupado(true), ESPERA_MS)
    const { pagina } = navegador
    const otraPagina = when(() => navegador.pagina !== pagina)
    await Promise.race([intentar(accion, ...datos), otraPagina])
    otraPagina.cancel()
    clearTimeout(reloj)
    enCurso.current = false
    setOcupado(false)
  }
  return [ocupado, ejecutar] as const
}
