/*
 * Turns a shortcut into its label: a table names special keys, single characters go to upper case,
 * and modifiers stand in front in a fixed order.
 */
import type { AtajoTeclado } from './ControladorTeclado'

const NOMBRES: Record<string, string> = {
  Escape: 'Esc',
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  PageUp: 'Re Pág',
  PageDown: 'Av Pág',
  Home: 'Inicio',
  End: 'Fin',
  Delete: 'Supr',
  Backspace: '⌫',
  ' ': 'Espacio',
}

/** What stands on the keys: "F2", "Alt+←". */
export function textoTecla({
  tecla,
  ctrl,
  shift,
  alt,
}: Pick<AtajoTeclado, 'tecla' | 'ctrl' | 'shift' | 'alt'>): string {
  const nombre = NOMBRES[tecla] ?? (tecla.length === 1 ? tecla.toUpperCase() : tecla)
  // Modifiers not set are falsy and drop out: ctrl and shift with "s" give "Ctrl+Shift+S".
  return [ctrl && 'Ctrl', alt && 'Alt', shift && 'Shift', nombre].filter(Boolean).join('+')
}
