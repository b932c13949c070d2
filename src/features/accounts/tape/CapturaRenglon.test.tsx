// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { responder } from '#features/pos/pruebas'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { CapturaRenglon } from './CapturaRenglon'

// The last test fakes the date; left so, it would stay frozen for whatever runs after it.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

// Each row has the typed text, what the scanner callback must get, and what stays in the field.
// "3* " is a bare multiplier, so it goes before the code and leaves the field; "200 recarga" is a
// charge, so it stays and the code goes alone.
it.each([
  ['', '7501000111222', ''],
  ['3* ', '3* 7501000111222', ''],
  ['200 recarga', '7501000111222', '200 recarga'],
])('behind %j a scanned code is %s, and no amount', async (escrito, leido, queda) => {
  const [anotar, alEscanear] = [vi.fn(), vi.fn()]
  render(
    <CapturaRenglon etiqueta="Renglón" pista="" boton="Anotar" anotar={anotar} alEscanear={alEscanear} />,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByRole<HTMLInputElement>('textbox')
  fireEvent.change(campo, { target: { value: escrito } })
  // The scan is handed straight to the keyboard scope that the field registered, with no keys
  // played.
  const lector = teclado.ambitosOrdenados.find(ambito => ambito.alEscanear)
  await lector!.alEscanear!('7501000111222')
  expect(alEscanear).toHaveBeenCalledExactlyOnceWith(leido)
  await vi.waitFor(() => expect(campo.value).toBe(queda))
  expect(anotar).not.toHaveBeenCalled()
})

it('says so where a code is read and no goods are noted: a short one would be money', async () => {
  const anotar = vi.fn()
  render(<CapturaRenglon etiqueta="Renglón" pista="" boton="Anotar" anotar={anotar} />, {
    wrapper: RaizInterfaz,
  })
  // The scope takes scans even without the `alEscanear` prop; that is how the code gets refused
  // instead of typed.
  const lector = teclado.ambitosOrdenados.find(ambito => ambito.alEscanear)
  lector!.alEscanear!('4011')
  await screen.findByText('Eso es un código, no un monto')
  expect(anotar).not.toHaveBeenCalled()
})

it.each([
  ['guardar', true],
  ['salir', false],
])('asks before a charge that was only typed is left behind: %s', async (respuesta, anotada) => {
  const anotar = vi.fn(async () => true)
  // The field hangs its question on this entry through the context, so the test can step back
  // without a router.
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/cobranza/cinta' })
  render(
    <ContextoEntrada value={entrada}>
      <CapturaRenglon etiqueta="Renglón" pista="" boton="Anotar" anotar={anotar} />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  const escribir = (value: string) => fireEvent.change(screen.getByRole('textbox'), { target: { value } })
  // No amount can be read from this, so there is no charge to lose and stepping back stays free.
  escribir('recarga')
  expect(entrada.alRegresar).toBeUndefined()
  escribir('200 recarga')
  // True comes back at once, while the dialog is still open; the answer takes effect later.
  expect(entrada.alRegresar?.()).toBe(true)
  await responder(['dialogo', respuesta])
  // For "salir" the proof is a call that never comes, so there is nothing to wait for but a little
  // time.
  await new Promise(seguir => setTimeout(seguir, 20))
  expect(anotar).toHaveBeenCalledTimes(anotada ? 1 : 0)
})

it('tells nobody who pressed twice that his line lacks an amount: it is noted', async () => {
  // Only the date stands still: `presionar` needs a real `setTimeout` to go on.
  vi.useFakeTimers({ toFake: ['Date'] })
  const anotar = vi.fn(async () => true)
  render(<CapturaRenglon etiqueta="Renglón" pista="500 renta" boton="Anotar" anotar={anotar} />, {
    wrapper: RaizInterfaz,
  })
  const campo = screen.getByRole<HTMLInputElement>('textbox')
  const presionar = async () => {
    fireEvent.click(screen.getByText('Anotar'))
    await new Promise(seguir => setTimeout(seguir, 50))
  }
  fireEvent.change(campo, { target: { value: '200 recarga' } })
  await presionar()
  expect(campo.value).toBe('')
  await presionar()
  expect(screen.queryByText(/Escribe un monto/)).toBeNull()
  // Two seconds on, a press on the empty field is no longer taken for the same one, so it is sent
  // and lacks an amount.
  vi.setSystemTime(Date.now() + 2000)
  await presionar()
  expect(screen.getByText(/Escribe un monto/)).toBeTruthy()
  expect(anotar).toHaveBeenCalledOnce()
})
