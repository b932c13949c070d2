// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CapaRecorrido } from './CapaRecorrido'
import { obtenerRecorridos } from './ControladorRecorridos'

// The tests read the text of the whole body, so a layer left over from one would be seen by the
// next.
afterEach(cleanup)

it('waits for whoever follows the tour while the till is locked, and ends where somebody else comes in', () => {
  // An undefined global would throw even in front of "?.". With null the layer falls back on
  // innerHeight.
  vi.stubGlobal('visualViewport', null)
  const usuarioActual = observable({ idUsuario: 1 })
  registrar('EstadoSesion', { usuarioActual } as never)
  const recorridos = obtenerRecorridos()
  const abrir = (nombre: string) => act(() => navegador.poner(new Entrada({ tipo: 'pagina', nombre })))
  const titulo = 'Cobra tu venta'
  const seVe = () => document.body.textContent?.includes(titulo)
  abrir('/listar-clientes')
  render(<CapaRecorrido />, { wrapper: RaizInterfaz })
  const pasos = [{ clave: 'a', titulo, cuerpo: '' }]
  act(() => recorridos.iniciar({ id: 'uno', titulo, icono: 'sell', ruta: '/crear-venta', pasos } as never))
  expect(seVe()).toBe(true)
  // Each round locks the till and lets somebody in: user 1 finds the tour again, user 2 doesn't.
  for (const [idUsuario, sigue] of [
    [1, true],
    [2, false],
  ] as const) {
    abrir('/auth-usuarios')
    expect(seVe()).toBe(false)
    act(() => runInAction(() => Object.assign(usuarioActual, { idUsuario })))
    abrir('/listar-clientes')
    expect(seVe()).toBe(sigue)
  }
  // Being out of sight isn't enough: the layer has to have let go of the tour.
  expect(recorridos.recorrido).toBeUndefined()
})

it('fetches nobody back who did the step and went on to another page', () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const abrir = (nombre: string) => navegador.poner(new Entrada({ tipo: 'pagina', nombre }))
  const paso = { clave: 'a', titulo: '', cuerpo: '', ancla: '.no-esta', pagina: '/crear-venta' }
  const recorridos = obtenerRecorridos()
  let hecho = false
  const pasos = [{ ...paso, hecho: () => hecho }, paso, paso]
  recorridos.iniciar({ id: 'dos', titulo: '', icono: 'sell', ruta: '/crear-venta', pasos })
  abrir('/crear-venta')
  // No layer is rendered in this test, so the page it would have noted is set by hand.
  recorridos.pagina = '/crear-venta'
  hecho = true
  abrir('/sincronizacion')
  recorridos.revisar()
  vi.runAllTimers()
  // The step counts as done and the tour moved to the second one, yet llevadoEn is untouched:
  // nobody was led anywhere.
  expect(recorridos.indice).toBe(1)
  expect(recorridos.llevadoEn).toBe(Number.NEGATIVE_INFINITY)

  // Whoever asks for the next step wants to see it.
  recorridos.siguiente()
  vi.runAllTimers()
  expect(recorridos.llevadoEn).toBeGreaterThan(0)
  vi.useRealTimers()
})

it('lies over no other page where nobody asked for the tour, and goes on where its control is', () => {
  // The layer looks around on an interval and measures with performance.now(), so both have to
  // follow the fake clock here.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout', 'performance'] })
  vi.stubGlobal('visualViewport', null)
  const recorridos = obtenerRecorridos()
  const abrir = (nombre: string) =>
    act(() => {
      navegador.poner(new Entrada({ tipo: 'pagina', nombre }))
      // Longer than the 2000 ms of MS_LLEGADA, before which the layer doesn't take another page as
      // far away.
      vi.advanceTimersByTime(3000)
    })
  const pasos = [{ clave: 'a', titulo: 'Abre tu caja', cuerpo: '', ancla: '.no-esta' }]
  const seVe = () => document.body.textContent?.includes('Abre tu caja')
  for (const automatico of [true, false]) {
    const { unmount } = render(<CapaRecorrido />, { wrapper: RaizInterfaz })
    act(() => {
      recorridos.iniciar({ id: 'tres', titulo: '', icono: 'sell', ruta: '/', pasos })
      // Puts the last leading so far back that the layer doesn't accept the next page as the
      // tour's own: even at time 0, 9999 ms have gone by, more than 2000.
      runInAction(() => Object.assign(recorridos, { automatico, pagina: '/crear-venta', llevadoEn: -9999 }))
    })
    const vistas = ['/crear-venta', '/listar-clientes', '/crear-venta'].map(ruta => {
      abrir(ruta)
      return seVe()
    })
    // Only the middle page differs: a tour that started by itself hides there, one that was asked
    // for stays in sight.
    expect(vistas).toEqual([true, !automatico, true])
    unmount()
  }
  vi.useRealTimers()
})
