// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { temaClaro } from '#ui/temas'
import { FilaOpcion } from './FilaOpcion'

// Both tests look for a button of the same name, so a row left mounted by the first would make the
// query of the second find two and throw.
afterEach(cleanup)

it('is busy while what it does takes its time, and takes no second press until then', async () => {
  let acabar = () => {}
  // Each call hands the resolver of its promise to acabar, so the test itself decides when the
  // work ends.
  const descargar = vi.fn(() => new Promise<void>(cumplir => (acabar = cumplir)))
  render(
    <ThemeProvider theme={temaClaro()}>
      <FilaOpcion titulo="Descargar" icono="download" alPresionar={descargar} />
    </ThemeProvider>,
  )
  const fila = screen.getByRole('button', { name: 'Descargar' })
  fila.click()
  await vi.waitFor(() => expect(fila.getAttribute('aria-busy')).toBe('true'))
  fila.click()
  expect(descargar).toHaveBeenCalledTimes(1)
  acabar()
  await vi.waitFor(() => expect(fila.getAttribute('aria-busy')).toBeNull())
  // The press ignored at the second click was dropped, not kept for later: the count goes from 1
  // to 2 only with this one.
  fila.click()
  expect(descargar).toHaveBeenCalledTimes(2)
})

it('starts nothing that runs already, as whoever comes back to the page sees', () => {
  const descargar = vi.fn()
  render(
    <ThemeProvider theme={temaClaro()}>
      <FilaOpcion titulo="Descargar" icono="download" ocupada alPresionar={descargar} />
    </ThemeProvider>,
  )
  const fila = screen.getByRole('button', { name: 'Descargar' })
  expect(fila.getAttribute('aria-busy')).toBe('true')
  fila.click()
  expect(descargar).not.toHaveBeenCalled()
})
