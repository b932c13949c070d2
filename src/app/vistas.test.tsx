/*
 * Draws the page stack in happy-dom and checks how pages and dialogs open, cover one another, fail
 * and close. Each test but one drives the shared navigator and then reads the outcome from the
 * DOM; the other draws the page component alone. The routes load one small component that prints
 * its route and arguments, so a test finds a page by its text. Two switches of the module make
 * that component throw while it draws or while it goes away. Registry, route table and navigator
 * outlive a test, so the setup empties the registry, fills it anew and returns to '/' before
 * anything is drawn.
 */
import '#app/lugares'
// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { RolActual } from '#nav/access/RolActual'
import { buscarPagina } from '#nav/routes/lugares'
import { abrirEmergente, abrirRuta, cerrarTope, limpiarYAbrirRuta, navegador } from '#nav/routes/navegador'
import { useControlador, useRuta } from '#nav/routes/pagina'
import { buscar, cuantosRegistrados, estaRegistrado, registrar, vaciarRegistro } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { ConsolaSistema } from '#system/console/ConsolaSistema'
import { temaClaro } from '#ui/temas'
import { VistaPaginas } from './VistaPaginas'

/**
 * Read each time the page draws. It is no observable: setting it redraws nothing by itself, so a
 * page already standing stays as it is until something else draws it.
 */
let rota = false
/**
 * The route whose page throws in the cleanup of its effect; undefined breaks none.
 */
let rotaAlCerrar: string | undefined
const dibujar = () =>
  render(<VistaPaginas />, {
    wrapper: ({ children }) => <ThemeProvider theme={temaClaro()}>{children}</ThemeProvider>,
  })

/**
 * Without arguments JSON.stringify gives undefined, which React draws as nothing. The query trims
 * the blank that is left, so the page at '/' is found by exactly '/'.
 */
const Pagina = observer(() => {
  const { nombre, argumentos } = useRuta()
  useControlador('ControladorPrueba', () => ({ nombre }))
  // The effect does nothing but return its cleanup, which runs when the page is taken down or its
  // route name changes. That is the only moment at which rotaAlCerrar can strike.
  useEffect(
    () => () => {
      if (rotaAlCerrar && rotaAlCerrar === nombre) throw new Error('se rompió al cerrar')
    },
    [nombre],
  )
  if (rota) throw new Error('se rompió')
  return (
    <button type="button">
      {nombre} {JSON.stringify(argumentos)}
    </button>
  )
})

/**
 * Fails at every drawing, whatever the switches say, so the page below it stays whole.
 */
const Rota = () => {
  throw new Error('se rompió')
}

beforeEach(async () => {
  rota = false
  rotaAlCerrar = undefined
  // React reports errors through console.error even when a boundary catches them, and several
  // tests throw on purpose.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Must come before the registrations below. What one test adds, such as NombresLeidos, would
  // otherwise hold back pages in the next.
  vaciarRegistro()
  registrar('ConsolaSistema', new ConsolaSistema())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
  // Overwrites the loaders in the shared route table, which the import of lugares has to have
  // filled. Each has the shape of a dynamic import: a promise of a module with a default export.
  for (const ruta of ['/', '/ayuda', '/apartados'])
    buscarPagina(ruta)!.pagina = async () => ({ default: Pagina })
  // Not awaited: every test that draws the stack waits for the page itself to show up.
  void limpiarYAbrirRuta('/')
})
afterEach(cleanup)

it('an impatient second tap on the button that closes a dialog presses nothing on the page below', async () => {
  dibujar()
  const debajo = vi.fn()
  const boton = await screen.findByRole('button')
  boton.addEventListener('click', debajo)
  void abrirEmergente(
    cerrar => (
      <button type="button" onClick={() => cerrar()}>
        Continuar
      </button>
    ),
    { tipo: 'dialogo' },
  )
  // detail is the browser's count of clicks in a row. The second click comes as number 2, only 6
  // px to the right and 2 px lower, after the dialog has gone from under the finger.
  fireEvent.click(await screen.findByText('Continuar'), { detail: 1, clientX: 90, clientY: 700 })
  fireEvent.click(boton, { detail: 2, clientX: 96, clientY: 702 })
  expect(debajo).not.toHaveBeenCalled()
  // A count of 1 is a new tap, so the page gets it. This also proves that the listener works and
  // the silence before was no accident.
  fireEvent.click(boton, { detail: 1, clientX: 96, clientY: 90 })
  expect(debajo).toHaveBeenCalledTimes(1)
})

it('a double click on what opens or closes a page presses nothing on the next one; two steps back are two taps', async () => {
  dibujar()
  const clic = (elemento: Element, detail: number, clientY = 700) =>
    fireEvent.click(elemento, { clientX: 90, clientY, detail })
  const inicio = await screen.findByText('/')
  const tocado = vi.fn()
  inicio.addEventListener('click', tocado)
  void abrirRuta('/ayuda')
  const ayuda = await screen.findByText('/ayuda')
  ayuda.addEventListener('click', () => cerrarTope())
  clic(ayuda, 1)
  clic(inicio, 2)
  expect(tocado).not.toHaveBeenCalled()
  // With this label on both buttons, a click with count 2 passes: whoever taps back twice means
  // two steps.
  inicio.dataset.etiqueta = 'Volver (Esc)'
  void abrirRuta('/apartados')
  const apartados = await screen.findByText('/apartados')
  apartados.dataset.etiqueta = 'Volver (Esc)'
  apartados.addEventListener('click', () => cerrarTope())
  clic(apartados, 1, 20)
  clic(inicio, 2, 20)
  // The one call comes from the second tap on back; the double click before it, on buttons without
  // the label, added none.
  expect(tocado).toHaveBeenCalledTimes(1)
})

it('pages stay alive under the top one, and the focus comes back to where it was', async () => {
  // Counted before drawing. At the end there may be one more, the controller of '/'; the one of
  // '/ayuda' must have gone with its page.
  const antes = cuantosRegistrados()
  dibujar()
  const inicio = await screen.findByText('/')
  inicio.focus()
  void abrirRuta('/ayuda', { argumentos: { tema: 1 } })
  await screen.findByText('/ayuda {"tema":1}')
  expect(inicio.isConnected).toBe(true)
  // The covered page stays in the document, but inside an inert ancestor, where it can't take the
  // focus.
  expect(inicio.closest('[inert]')).not.toBeNull()
  expect(document.activeElement?.textContent).toContain('/ayuda')
  cerrarTope()
  // Checked without waiting: closing gives the focus back at once, while the page itself may leave
  // the document a little later.
  expect(document.activeElement).toBe(inicio)
  await waitFor(() => expect(screen.queryByText('/ayuda {"tema":1}')).toBeNull())
  expect(cuantosRegistrados()).toBe(antes + 1)
})

it('whoever waited for a dialog can set the focus at once', async () => {
  dibujar()
  const inicio = await screen.findByText('/')
  const pregunta = abrirEmergente<string>(
    cerrar => (
      <button type="button" autoFocus onClick={() => cerrar('sí')}>
        Sí
      </button>
    ),
    { tipo: 'dialogo' },
  ).then(respuesta => {
    // Runs as soon as the answer is in. By then the page below must take the focus again, or this
    // call would do nothing.
    inicio.focus()
    return [respuesta, document.activeElement === inicio]
  })
  const si = await screen.findByText('Sí')
  expect(document.activeElement).toBe(si)
  fireEvent.click(si)
  expect(await pregunta).toEqual(['sí', true])
})

it('a module that fails shows a card, and works again when it can', async () => {
  dibujar()
  rota = true
  void abrirRuta('/apartados')
  await screen.findByText('El módulo Apartados tuvo un problema')
  // The failure is also the latest entry of the system console, under the name 'apartado', while
  // the card says 'Apartados'.
  expect(buscar('ConsolaSistema').entries.at(-1)?.msg).toBe('VavoErrorBoundary[apartado]: Error: se rompió')
  // Has to come before the tap, since the retry draws the same component again.
  rota = false
  rotaAlCerrar = undefined
  fireEvent.click(screen.getByText('Reintentar módulo'))
  await screen.findByText('/apartados')
})

it('a page that fails can be left with a finger', async () => {
  dibujar()
  // The first page must be drawn before the switch is set, so that only the new one breaks.
  await screen.findByText('/')
  rota = true
  void abrirRuta('/apartados')
  fireEvent.click(await screen.findByLabelText(/^Volver/))
  await waitFor(() => expect(navegador.rutaActual).toBe('/'))
})

it('a window that fails over a page goes away alone, and says so', async () => {
  dibujar()
  const inicio = await screen.findByText('/')
  const cierre = abrirEmergente(() => <Rota />, { tipo: 'modal', nombre: 'formulario' })
  await screen.findByText('Esta ventana no se pudo mostrar. Inténtalo otra vez.')
  // The promise ends with undefined instead of failing, so whoever waits for the window needs no
  // catch.
  expect(await cierre).toBeUndefined()
  expect(inicio.isConnected).toBe(true)
})

it('a page whose code doesn’t arrive can be asked for again', async () => {
  const cargar = vi
    .fn()
    .mockRejectedValueOnce(new Error('sin anfitrión'))
    .mockResolvedValue({ default: Pagina })
  buscarPagina('/deudas')!.pagina = cargar
  dibujar()
  void abrirRuta('/deudas')
  fireEvent.click(await screen.findByText('Reintentar módulo'))
  await screen.findByText('/deudas')
  // The first load fails and the second succeeds. Two calls show that the retry asks the loader
  // again and doesn't reuse the failed promise.
  expect(cargar).toHaveBeenCalledTimes(2)
})

it.each([
  ['a page that isn’t built', '/consola-sistema', 'Esta pantalla aún no está lista.'],
  ['an address that nobody knows', '/historial-de-venta', 'Esta pantalla no existe.'],
])('%s says so, and leads back', async (_nombre, ruta, titulo) => {
  const lugar = buscarPagina(ruta)
  // A known route without a loader counts as not built; for an unknown address there is nothing to
  // take away.
  if (lugar) lugar.pagina = undefined
  dibujar()
  void abrirRuta(ruta)
  await screen.findByText(titulo, {}, { timeout: 10_000 })
  fireEvent.click(screen.getByText('Volver'))
  expect(navegador.rutaActual).toBe('/')
})

it('a view drawn alone has its controller for as long as it lives', () => {
  const { unmount } = render(<Pagina />)
  expect(estaRegistrado('ControladorPrueba' as never)).toBe(true)
  unmount()
  expect(estaRegistrado('ControladorPrueba' as never)).toBe(false)
})

it('a page that fails while it closes leaves the others where they are', async () => {
  dibujar()
  const inicio = await screen.findByText('/')
  void abrirRuta('/ayuda')
  await screen.findByText('/ayuda')
  rotaAlCerrar = '/ayuda'
  cerrarTope()
  await waitFor(() => expect(screen.queryByText('/ayuda')).toBeNull())
  // The old element is gone, as '/' was drawn anew after the failure. What has to hold is that the
  // page is there again, which the next line checks.
  expect(inicio.isConnected).toBe(false)
  expect(screen.getByText('/')).toBeDefined()
})

it('a page waits for the customers and products it names, the till and the lock screen do not', async () => {
  const leidos = observable.box(false)
  // Registered as a function over an observable, so that a waiting page learns of the change by
  // itself.
  registrar('NombresLeidos', () => leidos.get())
  dibujar()
  await screen.findByText('/')
  void abrirRuta('/ayuda')
  await screen.findByLabelText('Abriendo')
  expect(screen.queryByText('/ayuda')).toBeNull()
  runInAction(() => leidos.set(true))
  await screen.findByText('/ayuda')
  // What is read anew takes nothing from whoever is at work.
  runInAction(() => leidos.set(false))
  expect(screen.getByText('/ayuda')).toBeTruthy()
  expect(screen.queryByLabelText('Abriendo')).toBeNull()
  // The names count as unread again here, and still the lock screen opens.
  buscarPagina('/auth-usuarios')!.pagina = async () => ({ default: Pagina })
  void abrirRuta('/auth-usuarios')
  await screen.findByText('/auth-usuarios')
})

it('a page that has waited long opens with what there is', async () => {
  registrar('NombresLeidos', () => false)
  dibujar()
  await screen.findByText('/')
  // Only now, with '/' already drawn. The fake clock also runs along with the real one, as the
  // queries that wait need time to pass.
  vi.useFakeTimers({ shouldAdvanceTime: true })
  try {
    void abrirRuta('/ayuda')
    await screen.findByLabelText('Abriendo')
    // Jumps 5 s ahead inside act, so that React has drawn the result before the next query.
    act(() => void vi.advanceTimersByTime(5000))
    await screen.findByText('/ayuda')
    expect(screen.queryByLabelText('Abriendo')).toBeNull()
  } finally {
    // Also after a failure, or the later tests would run on the fake clock.
    vi.useRealTimers()
  }
})
