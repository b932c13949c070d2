// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { FilaDeslizable } from '../lists/FilaDeslizable'
import { RaizInterfaz } from '../RaizInterfaz'
import { Pestanas } from './Pestanas'

afterEach(cleanup)

test('a finger leafs through the tabs, but not where it scrolls, nor on a row that it pushes aside', async () => {
  await abrirBaseDePrueba()
  const pestana = (etiqueta: string) => ({
    clave: etiqueta,
    etiqueta,
    // Both kinds of place to push stand in every tab: plain text, and a row that takes a sideways
    // push for itself.
    contenido: () => (
      <>
        <p>Texto</p>
        <FilaDeslizable>Fila</FilaDeslizable>
      </>
    ),
  })
  render(<Pestanas sePasan titulo="Ana" pestanas={['Uno', 'Dos', 'Tres'].map(pestana)} />, {
    wrapper: RaizInterfaz,
  })
  // Pushes from (200, 200) by the given distance and returns the label of the tab that is selected
  // afterwards.
  const empujar = (texto: string, dx: number, dy = 0) => {
    const en = screen.getByText(texto)
    fireEvent.touchStart(en, { touches: [{ clientX: 200, clientY: 200 }] })
    fireEvent.touchEnd(en, { changedTouches: [{ clientX: 200 + dx, clientY: 200 + dy }] })
    return screen.getByRole('tab', { selected: true }).textContent
  }
  // The pushes build on one another, in this order. 100 to the left leads from Uno to Dos; with 90
  // downwards as well it counts as scrolling, and on the row it changes nothing. The next leads to
  // Tres, where another finds no tab further on and stays. To the right it goes back to Dos.
  expect([
    empujar('Texto', -100),
    empujar('Texto', -100, 90),
    empujar('Fila', -100),
    empujar('Texto', -100),
    empujar('Texto', -100),
    empujar('Texto', 100),
  ]).toEqual(['Dos', 'Dos', 'Dos', 'Tres', 'Tres', 'Dos'])
})

test('each tab begins at its top, however far down one was in another', async () => {
  await abrirBaseDePrueba()
  const pestana = (clave: string) => ({ clave, etiqueta: clave, contenido: () => <main>Texto</main> })
  render(<Pestanas titulo="Hoja" pestanas={['Uno', 'Dos'].map(pestana)} />, { wrapper: RaizInterfaz })
  // Both tabs draw a `main` in the same place, so React would keep the element, and its 300 with
  // it, if the content had no key of its own.
  screen.getByRole('main').scrollTop = 300
  fireEvent.click(screen.getByRole('tab', { name: 'Dos' }))
  expect(screen.getByRole('main').scrollTop).toBe(0)
})
