// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '../RaizInterfaz'
import { Desplegable } from './Desplegable'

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
  fireEvent.change(busqueda, { target: { value: 'El Sol ' } })
  fireEvent.keyDown(busqueda, { key: 'Enter' })
  expect(alPresionar.mock.calls).toEqual([['El Sol']])
  expect(screen.queryByRole('button', { name: 'Nuevo proveedor' })).toBeNull()
})

it('tells why a choice couldn’t be kept', async () => {
  const opciones = [
    { valor: 1, etiqueta: 'Uno' },
    { valor: 2, etiqueta: 'Dos' },
  ]
  const guardar = () => Promise.reject(new ErrorExplicado('No se guardó.'))
  render(<Desplegable etiqueta="Cuántos" valor={1} opciones={opciones} alCambiar={guardar} />, {
    wrapper: RaizInterfaz,
  })
  fireEvent.keyDown(screen.getByRole('combobox', { name: 'Cuántos' }), { key: 'd' })
  fireEvent.keyDown(screen.getByLabelText('Buscar en Cuántos'), { key: 'Enter' })
  await vi.waitFor(() => expect(navegador.pila.at(-1)?.nombre).toBe('aviso'))
  navegador.retirar([...navegador.pila])
})
