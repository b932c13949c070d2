// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { Emergentes } from '../dialogs/Emergentes'
import { RaizInterfaz } from '../RaizInterfaz'
import { precargarVistas } from '../vistaPerezosa'
import { elegirRegistro } from './elegirRegistro'
import { ListaFiltrada } from './ListaFiltrada'

beforeAll(precargarVistas)
afterEach(() => {
  cleanup()
  // Hands over a copy, so the stack can shrink without disturbing the list being worked through.
  navegador.retirar([...navegador.pila])
})

test('nobody is said to be missing, or added once more, before it is known who is there', async () => {
  // Empty and not yet loaded: no rows here doesn't mean that there are none. It is observable, so
  // that setting `cargada` later redraws the open dialog.
  const fuente = observable({ todos: [] as object[], cargada: false })
  const lista = new ListaFiltrada<object>({ fuente: () => fuente, clave: () => '', texto: () => [] })
  render(<Emergentes />, { wrapper: RaizInterfaz })
  void elegirRegistro({
    titulo: 'Proveedor',
    lista,
    nombre: () => '',
    dibujar: () => null,
    // Without `alCrear` the button would be missing in both states, and the check before loading
    // would prove nothing.
    alCrear: async () => undefined,
  })
  await screen.findByText('Cargando…')
  expect(screen.queryByText('Agregar')).toBeNull()
  act(() =>
    runInAction(() => {
      fuente.cargada = true
    }),
  )
  expect(screen.getByText('Aún no hay nada aquí.')).toBeTruthy()
  // `getByText` throws on two matches, so this also holds the button to one place while the list
  // is empty.
  expect(screen.getByText('Agregar')).toBeTruthy()
})
