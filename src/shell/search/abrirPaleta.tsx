/*
 * Opens the command palette as a named dialog, loading its component lazily, and then runs the
 * command it closed with.
 */
import { navegador } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { ComandoPaleta } from './comandosPaleta'

const PaletaComandos = vistaPerezosa(async () => (await import('./PaletaComandos')).PaletaComandos)
const NOMBRE = 'paleta-comandos'

/** The palette, once; what is chosen there runs when it has gone. */
export async function abrirPaleta(): Promise<void> {
  // The name is also the key by which an open palette is recognised on the navigator's stack.
  if (navegador.pila.some(({ nombre }) => nombre === NOMBRE)) return
  const comando = await abrirDialogo<ComandoPaleta>(cerrar => <PaletaComandos cerrar={cerrar} />, NOMBRE)
  // Leaving without a choice gives undefined, and nothing runs.
  await comando?.accion()
}
