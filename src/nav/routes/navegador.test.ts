/*
 * Checks the navigation stack through the functions that change it, then compares it as a list of
 * routes or names. `navegador` is one object for the whole module, so `beforeEach` renews the
 * services and clears the stack down to '/'. Outside a render a step runs before the call returns,
 * so the stack can be checked on the next line; `await` is for results and for steps that a render
 * put off. The import without names counts for its side effects alone.
 */
import '#app/lugares'
import { autorun, observable, runInAction, untracked } from 'mobx'
import { beforeEach, describe, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { RolActual } from '#nav/access/RolActual'
import { cuantosRegistrados, registrar, vaciarRegistro } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import {
  abrirEmergente,
  abrirRuta,
  cerrarTope,
  limpiarYAbrirRuta,
  navegador,
  reemplazarRuta,
  regresar,
  volverA,
} from './navegador'

const pila = () => navegador.pila.map(entrada => entrada.ruta)

// The services come first because opening a shell page looks up `EstadoPestanasVentas` while it
// runs. Clearing also closes whatever the previous test left open.
beforeEach(async () => {
  vaciarRegistro()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
  void limpiarYAbrirRuta('/')
})

describe('the stack', () => {
  it('gives whoever opened a page what it closes with', async () => {
    const elegido = abrirRuta<number>('/listar-clientes')
    const detalle = abrirRuta('/crm-expediente', { argumentos: { idCliente: 3 } })
    expect(pila()).toEqual(['/', '/listar-clientes', '/crm-expediente'])
    // Closes '/crm-expediente' without a result; the next call closes the list with 7. Each
    // promise gets what its own page closed with.
    regresar()
    regresar(7)
    expect(pila()).toEqual(['/'])
    expect([await detalle, await elegido]).toEqual([undefined, 7])
  })

  it('opens the page on top again only for something else', () => {
    void abrirRuta('/detalle-articulo', { argumentos: { idArticulo: 1 } })
    // Arguments are compared by structure, so a new but equal object still counts as the page on
    // top.
    void abrirRuta('/detalle-articulo', { argumentos: { idArticulo: 1 } })
    expect(pila()).toHaveLength(2)
    void abrirRuta('/detalle-articulo', { argumentos: { idArticulo: 2 } })
    expect(pila()).toHaveLength(3)
  })

  it('leads back to a page that is half done, and opens no second one', async () => {
    const guardado = abrirRuta<string>('/agregar-cliente')
    const formulario = navegador.tope!
    void abrirEmergente(() => null, { tipo: 'modal', nombre: 'constancia' })
    void abrirRuta('/deudas')
    void abrirRuta('/agregar-cliente')
    expect(pila()).toEqual(['/', '/agregar-cliente', 'constancia', '/deudas', '/agregar-cliente'])
    cerrarTope()

    // From here on the first form counts as half done. Without this handler `retomarAbierta`
    // passed it over, which is why a second form could open above.
    formulario.alDejarPendiente = () => ({})
    void abrirRuta('/agregar-cliente', { consulta: { id: '7' } })
    // The query `id=7` makes the page on top a different one, so the first form moves up together
    // with its dialog 'constancia'. Both promises then hang on the same entry and end with 'ANA'.
    const otraVez = abrirRuta<string>('/agregar-cliente')
    expect(pila()).toEqual(['/', '/deudas', '/agregar-cliente?id=7', '/agregar-cliente', 'constancia'])
    cerrarTope()
    regresar('ANA')
    expect([await guardado, await otraVez]).toEqual(['ANA', 'ANA'])
  })

  it('replaces a page, and clears all of them', async () => {
    const primera = abrirRuta('/flota')
    void reemplazarRuta('/ayuda', { consulta: { tema: 'caja' } })
    expect(await primera).toBeUndefined()
    expect(pila()).toEqual(['/', '/ayuda?tema=caja'])
    void abrirRuta('/perfil')
    void abrirRuta('/deudas')
    // Clearing doesn't ask whether the page is already on top: a new '/deudas' replaces all three
    // entries.
    void limpiarYAbrirRuta('/deudas')
    expect(pila()).toEqual(['/deudas'])
    regresar()
    expect(pila()).toEqual(['/deudas'])
    // The fallback is a step asked for within a step. It waits in the queue but still runs before
    // `regresar` returns.
    regresar(undefined, { rutaAlterna: '/listar-articulos', limpiar: true })
    expect(pila()).toEqual(['/listar-articulos'])
  })

  it.each([
    ['/listar-clientes', ['/', '/listar-clientes'], undefined],
    ['/menu-principal-clientes', ['/', '/menu-principal-clientes', '/listar-clientes'], { hecho: 'Ana' }],
  ])(
    'leads from a form that %s opened to the list, once, with what was made',
    (desde, quedan, argumentos) => {
      void abrirRuta(desde)
      void abrirRuta('/agregar-cliente')
      // With the list right under the form this is a step back, and 'Ana' is the form's result.
      // With the menu there, the list replaces the form and gets 'Ana' as its argument `hecho`.
      volverA('/listar-clientes', 'Ana')
      expect(pila()).toEqual(quedan)
      expect(navegador.pagina?.argumentos).toEqual(argumentos)
    },
  )

  it('keeps one sales shell and comes back to it', () => {
    void abrirRuta('/consola-sistema')
    // The shell '/' is already open, so the console above it closes and the shell takes over the
    // tab as an argument.
    void abrirRuta('/menu-principal-ventas?tab=productos')
    expect(pila()).toEqual(['/'])
    expect(navegador.pagina?.argumentos).toEqual({ tab: 'productos' })
  })

  it('takes dialogs as entries, closed by their own hand also from below', async () => {
    let cerrarPrimero = (_: string) => {}
    const primero = abrirEmergente<string>(
      cerrar => {
        cerrarPrimero = cerrar
        return null
      },
      { tipo: 'dialogo', nombre: 'pregunta' },
    )
    const entrada = navegador.tope!
    // No view draws here, so the test calls `dibujar` itself to get hold of the closing function.
    entrada.dibujar?.(resultado => navegador.cerrarEntrada(entrada, resultado))
    const segundo = abrirEmergente(() => null, { tipo: 'dialogo' })
    cerrarPrimero('sí')
    expect(await primero).toBe('sí')
    expect(navegador.pila.map(({ nombre }) => nombre)).toEqual(['/', 'dialogo'])
    expect(cerrarTope()).toBe(true)
    expect(await segundo).toBeUndefined()
    expect(cerrarTope()).toBe(false)
  })

  // Sheets are taken off only while one is on top, so the loop stops at the dialog.
  it('closes an open sheet under a new page, and keeps a dialog', () => {
    void abrirEmergente(() => null, { tipo: 'dialogo' })
    void abrirEmergente(() => null, { tipo: 'hoja' })
    void abrirRuta('/ayuda')
    expect(pila()).toEqual(['/', 'dialogo', '/ayuda'])
  })

  it('lets the open page take care of the user’s step back', () => {
    void abrirRuta('/ayuda')
    let sinGuardar = true
    navegador.tope!.fijarAlRegresar(() => sinGuardar)
    // True means the step was dealt with, not that something closed: the handler keeps both
    // entries. Once it answers false, `cerrarTope` removes the page.
    expect([navegador.retroceder(), pila().length]).toEqual([true, 2])
    sinGuardar = false
    expect([navegador.retroceder(), pila().length]).toEqual([true, 1])
  })
})

describe('steps asked for at a bad moment', () => {
  it('run after the render, all of them, in their order', async () => {
    const pedidas = observable.box(0)
    const dibujo = autorun(() => {
      if (pedidas.get() === 0) return
      for (const ruta of ['/ayuda', '/perfil', '/flota', '/deudas', '/ahorros', '/cobranza'])
        void abrirRuta(ruta)
      cerrarTope()
      // Nothing has moved yet during the render. `untracked` keeps the autorun from depending on
      // the stack, or the steps would set it off again. Afterwards six pages open and the last,
      // '/cobranza', closes.
      expect(untracked(pila)).toEqual(['/'])
    })
    runInAction(() => pedidas.set(1))
    await Promise.resolve()
    dibujo()
    expect(pila()).toEqual(['/', '/ayuda', '/perfil', '/flota', '/deudas', '/ahorros'])
  })

  it('a page that closes may close the next one', () => {
    void abrirRuta('/ayuda')
    void abrirRuta('/perfil')
    // '/perfil' is already off the stack when its `alCerrar` runs, so the queued `cerrarTope`
    // meets '/ayuda'.
    navegador.tope!.controlador('Prueba', () => ({ alCerrar: () => cerrarTope() }))
    cerrarTope()
    expect(pila()).toEqual(['/'])
  })
})

describe('controllers', () => {
  it('a thousand pages and dialogs leave none behind', async () => {
    const antes = cuantosRegistrados()
    let cerrados = 0
    const hacer = () => ({ alCerrar: () => cerrados++ })
    for (let i = 0; i < 1000; i++) {
      void abrirRuta('/listar-clientes')
      navegador.tope!.controlador('ControladorListaClientes', hacer)
      void abrirRuta('/actualizar-cliente', { argumentos: { i } })
      const entrada = navegador.tope!
      expect(entrada.controlador('Editor', hacer)).toBe(entrada.controlador('Editor', hacer))
      void abrirEmergente(() => null, { tipo: 'dialogo' })
      navegador.tope!.controlador('Editor', hacer)
      // The rounds take turns at three ways of emptying the stack: coming back to the shell, three
      // single steps back, and clearing.
      if (i % 3 === 0) void abrirRuta('/')
      else if (i % 3 === 1) for (const _ of [1, 2, 3]) regresar()
      else void limpiarYAbrirRuta('/')
      // A controller asked for after its entry closed must neither stay registered nor add to the
      // count: 1000 rounds with three controllers each give 3000.
      entrada.controlador('Tardío', hacer)
    }
    expect(pila()).toEqual(['/'])
    expect(cuantosRegistrados()).toBe(antes)
    expect(cerrados).toBe(3000)
  })

  it('of the page below answers again when the one above with the same name is gone', async () => {
    const { buscar } = await import('#registry')
    // The differing `idArticulo` makes the second opening a page of its own, so two controllers
    // share one name.
    const controladores = [1, 2].map(idArticulo => {
      void abrirRuta('/detalle-articulo', { argumentos: { idArticulo } })
      return navegador.tope!.controlador('Detalle', () => ({ idArticulo }))
    })
    expect(buscar('Detalle' as never)).toBe(controladores[1])
    cerrarTope()
    expect(buscar('Detalle' as never)).toBe(controladores[0])
  })
})
