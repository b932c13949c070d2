import { navegador } from '#nav/routes/navegador'
import { ACEPTAR_TERMINOS } from '#nav/routes/rutas'
import { mostrarAviso } from '#ui/dialogs/avisos'

/** What can't be broken off, as a charge at the terminal or a restored backup, has to end first. */
export function siguePendiente(): boolean {
  const { retenido, tope } = navegador
  // Whoever doesn't accept the terms leaves the till to somebody else.
  if (!retenido || tope?.nombre === ACEPTAR_TERMINOS) return false
  mostrarAviso('Espera un momento', 'Primero tiene que terminar lo que está en curso.')
  return true
}
