// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '../RaizInterfaz'
import { Desplegable } from './Desplegable'

// Unmounts what a test rendered, its open list included. Otherwise the next test's `screen`
// queries would find those elements as well.
afterEach(cleanup)

it('leads on from an empty list by Enter, which is no answer to the form behind it', () => {
  const alPresionar = vi.fn()
  const alta = { etiqueta: 'Nuevo proveedor', alPresionar }
  render(<Desplegable etiqueta="Proveedor" valor="" opciones={[]} alCambiar={() => {}} alta={alta} />, {
    wrapper: RaizInterfaz,
  })
  fireEvent.click(screen.getByRole('combobox', { name: 'Proveedor' }))
  expect(screen.getByRole('button', { name: 'Nuevo proveedor' })).toBeTruthy()
  const busqueda = screen.getByLabelText('Buscar en Proveedor')
  expect(busqueda.matches('[data-enter-propio]')).toBe(true)
  // The space at the end is deliberate: "El Sol " has to reach `alPresionar` as "El Sol".
  fireEvent.change(busqueda, { target: { value: 'El Sol ' } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  expect(alPresionar.mock.calls).toEqual([['El Sol']])
  // `Desplegable` closes its list before it calls `alPresionar`, and its popover has no
  // transition, so the button is gone without any waiting.
  expect(screen.queryByRole('button', { name: 'Nuevo proveedor' })).toBeNull()
})

it('tells why a choice couldn’t be kept', async () => {
  const opciones = [
    { valor: 1, etiqueta: 'Uno' },
    { valor: 2, etiqueta: 'Dos' },
  ]
  // `Desplegable` doesn't await `alCambiar`; it hands it to `intentar`, where this rejection has
  // to end up as a notice.
  const guardar = () => Promise.reject(new ErrorExplicado('No se guardó.'))
  render(<Desplegable etiqueta="Cuántos" valor={1} opciones={opciones} alCambiar={guardar} />, {
    wrapper: RaizInterfaz,
  })
  // The one key both opens the list and becomes its search text, which leaves "Dos" for Enter. It
  // has to be the other option: without `repetible`, choosing the current 1 again wouldn't call
  // `guardar` at all.
  fireEvent.keyDown(screen.getByRole('combobox', { name: 'Cuántos' }), { key: 'd' })
  fireEvent.keyDown(screen.getByLabelText('Buscar en Cuántos'), { key: 'Enter' })
  await vi.waitFor(() => expect(navegador.pila.at(-1)?.nombre).toBe('aviso'))
  // The stack belongs to the imported `navegador`, not to the rendered tree, so `cleanup` alone
  // isn't relied on to empty it.
  navegador.retirar([...navegador.pila])
})

it('loses no letter that is typed before its search has the focus', () => {
  const opciones = ['Tarjeta', 'Transferencia', 'Efectivo'].map(valor => ({ valor, etiqueta: valor }))
  const alCambiar = vi.fn()
  render(<Desplegable etiqueta="Método" valor="" opciones={opciones} alCambiar={alCambiar} />, {
    wrapper: RaizInterfaz,
  })
  const campo = screen.getByRole('combobox', { name: 'Método' })
  // All three keys go to the closed field's button, although the first one already opens the list.
  // Each is added to what came before: "t", "tr", "tra".
  for (const key of 'tra') fireEvent.keyDown(campo, { key })
  const busqueda = screen.getByLabelText<HTMLInputElement>('Buscar en Método')
  expect(busqueda.value).toBe('tra')
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  // A "t" occurs in all three labels, "tra" only in "Transferencia", so the right answer depends
  // on every letter having arrived.
  expect(alCambiar.mock.calls).toEqual([['Transferencia']])
})
