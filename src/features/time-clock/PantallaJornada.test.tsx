// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaJornada from './PantallaJornada'
import { RelojChecador } from './RelojChecador'

// The navigation stack is shared by the tests, so a dialog left open would reach the next one. The
// real clock comes back here even if a test fails halfway.
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
  vi.useRealTimers()
})

it('says that it can’t read who works there, instead of reading on for ever', async () => {
  const { base } = await abrirBaseDePrueba()
  registrar('RolActual', new RolActual())
  // The failing query must be in place before the clock is created, so that its very first read is
  // rejected.
  vi.spyOn(base, 'consultar').mockRejectedValue(new Error('disk I/O error'))
  registrar('RelojChecador', new RelojChecador())
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/registro-jornada' })}>
      <PantallaJornada />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(await screen.findByText('No se pudo leer')).toBeTruthy()
})

it('tells in the morning who isn’t there yet, also where it was left open overnight', async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const reloj = registrar('RelojChecador', new RelojChecador())
  // Only dates and intervals are faked. Timeouts and promises stay real, so that database calls
  // can finish. It is 20:00 on 4 January, later than both times noted below.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'], now: new Date(2027, 0, 4, 20) })
  const ana = await reloj.agregarEmpleado('Ana', '1234')
  await reloj.anotar(ana.idUuid, new Date(2027, 0, 4, 9))
  await reloj.anotar(ana.idUuid, new Date(2027, 0, 4, 18))
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/registro-jornada' })}>
      <PantallaJornada />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(screen.getByText('Ya salió')).toBeTruthy()
  // Moving the date fires no timer. The minute that follows lets the interval tick, and act has
  // the page drawn again with the new morning.
  vi.setSystemTime(new Date(2027, 0, 5, 8))
  act(() => void vi.advanceTimersByTime(60_000))
  // Yesterday's closed shift no longer counts: “Ya salió” has to give way without the page being
  // opened anew.
  expect(screen.getByText('Sin registro hoy')).toBeTruthy()
  // On a phone its row ends before the hour at which she left.
  fireEvent.click(screen.getByText(/9:00.* – .*6:00/))
  vi.useRealTimers()
  await vi.waitFor(() => expect(navegador.pila.at(-1)?.tipo).toBe('dialogo'))
  // The click only puts a dialog on the navigation stack, and nothing in this test draws that
  // stack, so the entry is drawn by hand.
  const leido = navegador.pila.at(-1)!
  render(<ContextoEntrada value={leido}>{leido.dibujar?.(() => {})}</ContextoEntrada>, {
    wrapper: RaizInterfaz,
  })
  // The hour 18:00 reads as 6:00, and the s flag lets the pattern run across line breaks.
  expect((await screen.findByRole('dialog', { hidden: true })).textContent).toMatch(/Ana.*9:00.* – .*6:00/s)
})
