/*
 * Runs the command bar, the shortcut guide, the home screen's keys and the quick lock against the
 * real keyboard controller and navigator, with small made-up scopes and roles. The bar and guide
 * tests hand their scopes in, through a controller of their own or a plain list, while the home
 * and lock tests register the services that the code looks up. Popups go into the one shared
 * `navegador`, so their state counts in the same assertions as the scopes.
 */
import '#app/lugares'
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { moduloActivo } from '#nav/access/modulos'
import { RolActual } from '#nav/access/RolActual'
import type { ServicioModulos } from '#nav/access/ServicioModulos'
import { type AmbitoTeclado, type AtajoTeclado, ControladorTeclado } from '#nav/keyboard/ControladorTeclado'
import { abrirEmergente, cerrarTope, navegador } from '#nav/routes/navegador'
import { registrar, vaciarRegistro } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { bloqueoRapido } from './bloqueoRapido'
import { entradasBarra } from './entradasBarra'
import { seccionesGuia } from './seccionesGuia'
import { atajosInicio } from './useAtajosInicio'

// Services are found by name in a registry that outlives a test, so what one test registers must
// not answer in the next.
afterEach(vaciarRegistro)

/**
 * `extra` is spread last, so a test can override any default, the action included.
 */
const atajo = (tecla: string, etiqueta: string, extra: Partial<AtajoTeclado> = {}): AtajoTeclado => ({
  tecla,
  etiqueta,
  accion: vi.fn(),
  ...extra,
})
const ambito = (prioridad: number, titulo: string, ...atajos: AtajoTeclado[]): AmbitoTeclado => ({
  id: titulo,
  titulo,
  prioridad,
  atajos,
  ocultaBarra: false,
  teclasLibres: [],
})

it('shows the keys of the screen in front, then those that always work, each once', () => {
  const teclado = new ControladorTeclado()
  teclado.ganchos.hayShell = () => true
  const ver = () => entradasBarra(teclado).map(({ tecla, descripcion }) => `${tecla} ${descripcion}`)
  teclado.poner(ambito(10, 'Caja', atajo('F2', 'Cobrar'), atajo('Escape', 'Salir')))
  // Caja's own Escape comes first in the list and takes the place of the built-in "Esc Volver",
  // since a key is kept only where it first appears.
  const deCaja = ['F2 Cobrar', 'Esc Salir', 'F1 Ayuda', 'F8 Teclas', 'F9 Ir a…', 'F12 Pendientes']
  expect(ver()).toEqual(deCaja)
  // A search field's own key doesn't take those of its page away.
  teclado.poner(ambito(30, 'Buscador', atajo('Escape', 'Limpiar', { enBarra: false })))
  // Buscador has the higher priority, 30 against 10, but its single key is kept off the bar, so
  // the scope is passed over when the bar picks whose keys to show.
  expect(ver()).toEqual(deCaja)

  void abrirEmergente(() => null, { tipo: 'modal' })
  void abrirEmergente(() => null, { tipo: 'dialogo' })
  teclado.poner(ambito(25, 'Pago', atajo('Enter', 'Confirmar')))
  // Pago's 25 beats Caja's 10. An open popup takes F9 and F12 away, and with no Escape among the
  // scope's own keys the built-in way back appears.
  expect(ver()).toEqual(['Enter Confirmar', 'F1 Ayuda', 'F8 Teclas', 'Esc Volver'])
  // The customer is holding his card to the terminal.
  navegador.tope!.retiene = () => true
  expect(ver()).toEqual(['Enter Confirmar', 'F1 Ayuda', 'F8 Teclas'])
  navegador.tope!.retiene = undefined
  teclado.poner({ ...ambito(30, 'Guía'), ocultaBarra: true })
  // Guía ties with Buscador at 30; one hiding scope at the top priority is enough to empty the
  // bar.
  expect(ver()).toEqual([])
  cerrarTope()
})

it('names no way back at the entrance, where there is none', () => {
  const teclado = new ControladorTeclado()
  teclado.poner(ambito(10, 'Acceso', atajo('F2', 'Entrar')))
  // Without a `hayShell` hook there is neither F9 nor F12.
  expect(entradasBarra(teclado).map(({ descripcion }) => descripcion)).toEqual(['Entrar', 'Ayuda', 'Teclas'])
})

it('lists in the guide only keys that reach the program', () => {
  const ambitos = [ambito(10, 'Productos', atajo('F4', 'Nuevo'), atajo('n', 'Nuevo', { ctrl: true }))]
  const teclas = (enPestana: boolean) =>
    seccionesGuia(ambitos, enPestana)
      .flatMap(({ entradas }) => entradas)
      .filter(([descripcion]) => descripcion.startsWith('Nuevo'))
      .map(([, suyas]) => suyas)
  // The second F4 is the guide's fixed entry "Nuevo / Agregar", which passes the same filter by
  // its first word.
  expect(teclas(true)).toEqual(['F4', 'F4'])
  expect(teclas(false)).toEqual(['F4', 'Ctrl+N', 'F4 / Ctrl+N'])
})

// F3 is in each row because it skips the filters. The second and third rows have equal switches,
// so F5 is decided by the role alone, and the first and last differ only in switches.
it.each([
  ['ADMINISTRADOR', { nueva_venta: true, productos: true }, ['F2', 'F3', 'F4', 'F10']],
  ['COBRADOR', { nueva_venta: true, historial_ventas: true }, ['F3', 'F5', 'F10']],
  ['INSTALADOR', { nueva_venta: true, historial_ventas: true }, ['F3', 'F10']],
  ['ADMINISTRADOR', {}, ['F3', 'F10']],
])('gives %s with %o his keys on the home screen', (rol, interruptores, teclas) => {
  registrar('RolActual', new RolActual()).fijarRol(rol)
  const activo = (clave: string) => moduloActivo(interruptores, clave)
  registrar('ServicioModulos', { activo } as ServicioModulos)
  expect(atajosInicio().map(({ tecla }) => tecla)).toEqual(teclas)
})

it('locks nothing where there is no PIN, and says where to make one', async () => {
  registrar('ServicioSesion', new ServicioSesion())
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  registrar('EstadoAcceso', new EstadoAcceso())
  expect(bloqueoRapido()).toBe(false)
  sesion.activarUsuarioLocal()
  // The customer is holding his card to the terminal: nobody walks away from that.
  void abrirEmergente(() => null, { tipo: 'dialogo' })
  navegador.tope!.retiene = () => true
  // True means only that the key was dealt with: here a notice was shown and nothing was locked.
  expect([bloqueoRapido(), avisos.banner?.mensaje]).toEqual([true, expect.stringContaining('terminar')])
  cerrarTope()
  expect(bloqueoRapido()).toBe(true)
  // The lock isn't awaited by `bloqueoRapido`, so its message arrives after the return value.
  await vi.waitFor(() => expect(JSON.stringify(avisos)).toContain('Créalo en Perfil'))
  expect(sesion.tieneSesion).toBe(true)
})
