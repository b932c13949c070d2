/*
 * Opens and closes the list of screens left in the background, discards one or all of them after a
 * question, and supplies the age and icon that describe one. It holds no state of its own: the
 * screens belong to `ServicioPendientes`, and whether the list is open is read from the
 * navigator's stack.
 */
import { moduloDelCatalogo } from '#nav/access/modulos'
import { buscarPagina } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { buscar } from '#registry'
import { abrirDialogo, confirmar } from '#ui/dialogs/dialogos'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import type { PantallaPendiente } from './PantallaPendiente'

const HojaPendientes = vistaPerezosa(async () => (await import('./HojaPendientes')).HojaPendientes)
/**
 * The dialog is opened and found again by this name; with two different ones a second call would
 * open another list instead of closing the first.
 */
const NOMBRE = 'pantallas-segundo-plano'

/** The list of screens in the background; asked for again it closes. */
export function abrirPantallasSegundoPlano(): void {
  const abierta = navegador.pila.find(({ nombre }) => nombre === NOMBRE)
  if (abierta) navegador.cerrarEntrada(abierta)
  else void abrirDialogo(cerrar => <HojaPendientes cerrar={cerrar} />, NOMBRE)
}

export async function descartarPendiente({ id, titulo }: PantallaPendiente): Promise<void> {
  const si = await confirmar(
    'Descartar pendiente',
    `¿Descartar «${titulo}»? Se perderá el avance guardado en segundo plano.`,
    { confirmar: 'Descartar', destructiva: true },
  )
  if (si) buscar('ServicioPendientes').quitar(id)
}

export async function cerrarTodosPendientes(): Promise<void> {
  const servicio = buscar('ServicioPendientes')
  const cuantas = servicio.lista.length
  // With nothing to lose there is no question.
  if (cuantas === 0) return
  const cuales = cuantas === 1 ? 'la pantalla' : `las ${cuantas} pantallas`
  const si = await confirmar(
    'Cerrar todo',
    `¿Cerrar ${cuales} en segundo plano? Se perderá el avance guardado.`,
    { confirmar: 'Cerrar todo', destructiva: true },
  )
  if (si) servicio.quitarTodas()
}

/** How long ago a screen was left; nothing when that isn't known. */
export function antiguedadPendiente({ actualizadoEnMs }: Pick<PantallaPendiente, 'actualizadoEnMs'>): string {
  // Zero and negative times count as unknown.
  if (actualizadoEnMs < 1) return ''
  // Rounded down: 59,999 ms are 0 minutes and read "Ahora". So does a time ahead of the clock,
  // whose minutes are negative.
  const minutos = Math.floor((Date.now() - actualizadoEnMs) / 60_000)
  if (minutos < 1) return 'Ahora'
  if (minutos < 60) return `Hace ${minutos} min`
  // 1439 minutes give "Hace 23 h", 1440 give "Hace 1 d".
  return minutos < 1440 ? `Hace ${Math.floor(minutos / 60)} h` : `Hace ${Math.floor(minutos / 1440)} d`
}

const ICONOS: Record<string, string> = {
  '/agregar-articulo': 'inventory_2_outlined',
  '/ingreso-mercancia': 'local_shipping_outlined',
}

/** The sign by which its page or area is known, so that one finds it among ten. */
export function iconoDePendiente({ ruta }: Pick<PantallaPendiente, 'ruta'>): string {
  const { icono, modulo = '' } = buscarPagina(ruta) ?? {}
  // From the most particular to the most general: the table above, the page's own icon, its
  // module's, then a neutral one. A route without a page falls through to the last steps with an
  // empty module.
  return ICONOS[ruta] ?? icono ?? moduloDelCatalogo(modulo)?.icono ?? 'layers_outlined'
}
