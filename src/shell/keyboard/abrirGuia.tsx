import { teclado } from '#nav/keyboard/ControladorTeclado'
import { navegador } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { seccionesGuia } from './seccionesGuia'

const GuiaAtajos = vistaPerezosa(async () => (await import('./GuiaAtajos')).GuiaAtajos)
const NOMBRE = 'guia-atajos'

/** The keys of the screen in front; asked for while it is open, nothing happens. */
export function abrirGuia(): void {
  if (navegador.pila.some(({ nombre }) => nombre === NOMBRE)) return
  const secciones = seccionesGuia(teclado.ambitosVigentes, matchMedia('(display-mode: browser)').matches)
  void abrirDialogo(cerrar => <GuiaAtajos secciones={secciones} cerrar={cerrar} />, NOMBRE)
}
