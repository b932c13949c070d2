import { conDedo } from '../../pantalla'

/** No browser of a computer has it, nor has an iPhone. */
interface Orientacion {
  lock(hacia: 'landscape'): Promise<void>
  unlock(): void
}

const LADO_TABLETA = 600

/** Upright a phone has room for half a name: it turns sideways, where it lets itself be turned. The answer turns it back. */
export function acostarTelefono(): () => void {
  if (!conDedo() || Math.min(screen.width, screen.height) >= LADO_TABLETA) return () => {}
  const orientacion = screen.orientation as unknown as Orientacion | undefined
  if (!orientacion?.lock) return () => {}
  let llena = false
  const acostar = async () => {
    try {
      await orientacion.lock('landscape')
    } catch {
      // In a tab only what fills the screen may turn it.
      await document.documentElement.requestFullscreen({ navigationUI: 'hide' })
      llena = true
      await orientacion.lock('landscape')
    }
  }
  const soltar = async () => {
    orientacion.unlock()
    if (llena && document.fullscreenElement) await document.exitFullscreen()
  }
  const acostado = acostar()
    .catch(soltar)
    .catch(() => {})
  return () => void acostado.then(soltar).catch(() => {})
}
