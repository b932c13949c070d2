/*
 * Drives conectarHistorial with a made-up window whose history moves late, as a real one does, and
 * compares three things after each scene: the stack of pages, the address and the place in the
 * history. Opening and closing pages changes the stack at once, while the window moves only when
 * quieta lets the timers run. The gap between the two is what many of the scenes are about. The
 * stack is shared by the tests, so each one begins by clearing it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { guardarVersionTerminos } from '#data/settings/terminos'
import { RolActual } from '#nav/access/RolActual'
import { abrirEmergente, abrirRuta, cerrarTope, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { conectarHistorial } from './historial'

beforeEach(vaciarRegistro)

/** A browser's history as it behaves: moving takes its time and then is told. */
class Ventana extends EventTarget {
  location = { hash: '' }
  niveles = [{ state: null as unknown, hash: '' }]
  lugar = 0
  /** So many levels are remembered. */
  tope = 50
  /**
   * Inside a getter "this" is the history object itself, so it reaches the window through this
   * field; the arrow functions have the window as their own "this".
   */
  history = {
    ventana: this,
    get state() {
      return this.ventana.niveles[this.ventana.lugar]!.state
    },
    replaceState: (state: unknown, _: string, hash: string) => this.poner(this.lugar, state, hash),
    pushState: (state: unknown, _: string, hash: string) => this.poner(this.lugar + 1, state, hash),
    // The target is worked out when the timer runs, not when the step is asked for: two steps
    // begun together add up, unlike two calls of traverseTo to the same key.
    go: (pasos: number) => void setTimeout(() => this.mover(this.lugar + pasos)),
    back: () => this.history.go(-1),
  }
  navigation = {
    ventana: this,
    get currentEntry() {
      return { index: this.ventana.lugar }
    },
    entries: () => this.niveles.map((_, lugar) => ({ key: String(lugar) })),
    traverseTo: (clave: string) => {
      setTimeout(() => this.mover(Number(clave)))
      // With neither promise in the answer, the caller has to cope with their absence.
      return {}
    },
  }

  private poner(lugar: number, state: unknown, hash: string) {
    // Replacing takes out the one level at this place; a new level also drops all that lay ahead
    // of it, as in a browser.
    this.niveles.splice(lugar, lugar === this.lugar ? 1 : Infinity, { state, hash })
    this.lugar = lugar
    this.location.hash = hash
    // With room for 3, a fourth level pushes out the first, and the place goes from 3 to 2.
    if (this.niveles.length > this.tope) {
      this.niveles.shift()
      this.lugar--
    }
  }

  private mover(lugar: number) {
    const nivel = this.niveles[lugar]
    // A step beyond either end does nothing and tells nobody.
    if (!nivel) return
    this.lugar = lugar
    this.location.hash = nivel.hash
    this.dispatchEvent(Object.assign(new Event('popstate'), { state: nivel.state }))
  }

  /** The same address once more takes the place of the level that is there. */
  escribir(hash: string) {
    // The state is null, by which the program tells a typed address from a level it made itself.
    this.poner(this.lugar + (hash === this.location.hash ? 0 : 1), null, hash)
    this.mover(this.lugar)
  }

  /** The same, as Firefox does it: nobody is told of a step. */
  repetir() {
    this.poner(this.lugar, null, this.location.hash)
  }
}

describe('the browser’s history', () => {
  let ventana: Ventana
  let soltar: () => void
  const quieta = () => vi.runAllTimersAsync()
  const vista = () => [navegador.pila.map(({ ruta }) => ruta), ventana.location.hash, ventana.lugar]

  beforeEach(async () => {
    instalarPlataforma(await plataformaDePrueba())
    await guardarVersionTerminos()
    vi.useFakeTimers()
    registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
    registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
    registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
    // The home page must be on the stack before the connection is made, as that compares stack and
    // history right away.
    void limpiarYAbrirRuta('/')
    ventana = new Ventana()
    soltar = conectarHistorial(ventana as unknown as Window)
  })
  afterEach(() => {
    // Otherwise the old connection would go on following the stack through the next test.
    soltar()
    vi.useRealTimers()
  })

  it('goes one step back at a time, through pages and dialogs', async () => {
    void abrirRuta('/ayuda', { consulta: { tema: 'caja' } })
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    // Three entries need two levels above the first, hence place 2; a dialog has a level but
    // leaves the address alone.
    expect(vista()).toEqual([['/', '/ayuda?tema=caja', 'dialogo'], '#/ayuda?tema=caja', 2])
    ventana.history.back()
    await quieta()
    expect(vista()).toEqual([['/', '/ayuda?tema=caja'], '#/ayuda?tema=caja', 1])
    ventana.history.back()
    await quieta()
    expect(vista()).toEqual([['/'], '#/', 0])
  })

  it('keeps up with pages that close and open faster than it moves', async () => {
    void abrirRuta('/ayuda')
    void abrirRuta('/perfil')
    // This starts the way from level 2 to 1. What follows leaves the history alone until the
    // window arrives; then the stack again needs level 1, and only the address has to be replaced.
    cerrarTope()
    cerrarTope()
    void abrirRuta('/flota')
    void abrirRuta('/deudas')
    cerrarTope()
    await quieta()
    expect(vista()).toEqual([['/', '/flota'], '#/flota', 1])
  })

  it('finds its way home from deeper than the browser remembers', async () => {
    // Five pages reach level 5, but only levels 3, 4 and 5 are remembered. The way home ends at
    // the oldest, level 3, which is then made level 0.
    ventana.tope = 3
    for (const ruta of ['/ayuda', '/perfil', '/flota', '/deudas', '/cobranza']) void abrirRuta(ruta)
    void limpiarYAbrirRuta('/')
    await quieta()
    expect(vista()).toEqual([['/'], '#/', 0])
    void abrirRuta('/ayuda')
    ventana.history.back()
    await quieta()
    expect(vista()).toEqual([['/'], '#/', 0])
  })

  it('stays in the program where the page before it was still on its way back when it was loaded again', async () => {
    soltar()
    const nivel = (nivel: number) => ({ state: { nivel }, hash: '#/' })
    ventana.niveles = [{ state: null, hash: '#otro-sitio' }, nivel(0), nivel(1)]
    ventana.lugar = 2
    // The step back is already under way when the connection is made, and both aim at place 1. A
    // second step counted from there would end at place 0, on the other site.
    ventana.history.back()
    soltar = conectarHistorial(ventana as unknown as Window)
    await quieta()
    expect(vista()).toEqual([['/'], '#/', 1])
  })

  it('keeps what can’t be broken off, whatever address is typed', async () => {
    void abrirRuta('/ayuda')
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    await quieta()
    const antes = vista()
    // The typed address has made a level of its own, which must be given up again: place and
    // address end as they were.
    navegador.tope!.retiene = () => true
    ventana.escribir('#/perfil')
    await quieta()
    expect(vista()).toEqual(antes)
  })

  it('takes an address typed over a question for a no', async () => {
    void abrirRuta('/ayuda')
    const respuesta = abrirEmergente(() => null, { tipo: 'dialogo' })
    ventana.escribir('#/perfil')
    await quieta()
    // Typing led to place 3, but with the dialog gone three entries need only place 2, so the
    // window goes back one.
    expect(vista()).toEqual([['/', '/ayuda', '/perfil'], '#/perfil', 2])
    await expect(respuesta).resolves.toBeUndefined()
  })

  it('makes no new level for a page that shows something else after the step: Safari would leave the program', async () => {
    void abrirRuta('/ayuda')
    navegador.tope!.fijarAlRegresar(() => {
      navegador.tope!.fijarDestino({ tema: 'caja' }, undefined)
      return true
    })
    // The page stays open, so the window goes forward to the level it just left and replaces the
    // address there; the spy proves that no level was made.
    const nuevos = vi.spyOn(ventana.history, 'pushState')
    ventana.history.back()
    await quieta()
    expect([vista(), nuevos.mock.calls]).toEqual([[['/', '/ayuda?tema=caja'], '#/ayuda?tema=caja', 1], []])
  })

  it('stays on a page that takes care of the step itself', async () => {
    void abrirRuta('/ayuda')
    navegador.tope!.fijarAlRegresar(() => true)
    ventana.history.back()
    await quieta()
    expect(vista()).toEqual([['/', '/ayuda'], '#/ayuda', 1])
  })

  it('lets the first page have steps of its own, then leaves', async () => {
    let pestana = 2
    // The first two steps are taken by the page, with 2 and then 1 left; the third finds 0 and
    // lets go.
    navegador.tope!.fijarAlRegresar(() => pestana-- > 0)
    // A first page with steps of its own has one level more than its stack needs, or the first
    // Back would already leave.
    expect(ventana.lugar).toBe(1)
    for (const queda of [1, 0]) {
      ventana.history.back()
      await quieta()
      expect([pestana, ventana.lugar]).toEqual([queda, 1])
    }
    ventana.history.back()
    await quieta()
    // The step out finds nothing before place 0 in this window, so the place stays there.
    expect(vista()).toEqual([['/'], '#/', 0])
  })

  it('finds the way back to an address that was opened twice', async () => {
    // The first level has lost its number. It must get it back before the next page opens, or the
    // step back would look like a typed address.
    ventana.repetir()
    void abrirRuta('/ayuda')
    ventana.history.back()
    await quieta()
    void abrirRuta('/perfil')
    expect(vista()).toEqual([['/', '/perfil'], '#/perfil', 1])
  })

  it('goes back tab by tab, which changes the address on the way', async () => {
    const shell = buscar('EstadoPestanasVentas')
    shell.irAPestanaShell('crearVenta')
    navegador.tope!.fijarAlRegresar(shell.retrocederPestana)
    for (const tab of ['productos', 'inicio']) {
      ventana.history.back()
      await quieta()
      expect(shell.pestanaActual).toBe(tab)
    }
  })

  it('leaves the program’s own address alone, which loads it anew', async () => {
    void abrirRuta('/ayuda')
    // Without a slash after the # this is no page: the stack stays as it is and the window isn't
    // called back from place 2.
    ventana.escribir('#llave')
    await quieta()
    expect(vista()).toEqual([['/', '/ayuda'], '#llave', 2])
  })

  it('opens what is typed into the address, once the terms have been accepted', async () => {
    await plataforma().preferencias.quitar('legal.terminos_aceptados_version')
    ventana.escribir('#/ayuda')
    await quieta()
    // Without accepted terms the typed level is given up again, back to place 0.
    expect(vista()).toEqual([['/'], '#/', 0])
    await guardarVersionTerminos()
    ventana.escribir('#/ayuda')
    await quieta()
    expect(vista()).toEqual([['/', '/ayuda'], '#/ayuda', 1])
    // The same address takes the place of its level, so neither the stack nor the place grows.
    ventana.escribir('#/ayuda')
    await quieta()
    expect(vista()).toEqual([['/', '/ayuda'], '#/ayuda', 1])
  })
})
