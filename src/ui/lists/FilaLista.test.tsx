// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { FilaLista } from './FilaLista'

// The phone case below renders the same texts twice, and `getByText` throws when it finds two
// matches. A spy left on `matchMedia` would be taken for the real function by the next case and
// then call itself without end.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

it('opens by a tap anywhere on it, but not by one on its buttons or in its menu', async () => {
  const [alTocar, quitar, editar] = [vi.fn(), vi.fn(), vi.fn()]
  render(
    <FilaLista
      titulo="Van"
      botones={[{ icono: 'delete', etiqueta: 'Quitar', alPresionar: quitar }]}
      menu={[{ icono: 'edit', etiqueta: 'Editar', alPresionar: editar }]}
      alTocar={alTocar}
    />,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Quitar' }))
  fireEvent.click(screen.getByRole('button', { name: 'Acciones de Van' }))
  fireEvent.click(await screen.findByText('Editar'))
  // Without the click: an action may take a record there, and would open that.
  expect([quitar, editar, alTocar].map(({ mock }) => mock.calls)).toEqual([[[]], [[]], []])
  // The title lies inside the row and in no button, so this click passes both checks of `tocar`;
  // the three before it each failed one.
  fireEvent.click(screen.getByText('Van'))
  expect(alTocar).toHaveBeenCalledOnce()
})

it('shows its tone on the figure where no word beside it has one', () => {
  const color = (texto: string) => getComputedStyle(screen.getByText(texto)).color
  render(
    <>
      <FilaLista titulo="Renta" cifra="$500" />
      <FilaLista titulo="Abono" cifra="-$200" tono="exito" />
      <FilaLista titulo="Nota" cifra="$90" estado="Pagada" tono="exito" />
    </>,
    { wrapper: RaizInterfaz },
  )
  // "Abono" has no `estado`, so its figure is the last child and takes the green; in "Nota" the
  // word takes it and the figure keeps the usual colour.
  expect(color('-$200')).toBe(color('Pagada'))
  expect(color('-$200')).not.toBe(color('$500'))
  expect(color('$90')).toBe(color('$500'))
})

it.each([true, false])('a long text goes on below its figure on a phone alone: %s', telefono => {
  // Taken before the spy replaces it. The query "all" matches on every screen and "not all" on
  // none, whatever width the row asks about.
  const { matchMedia } = window
  vi.spyOn(window, 'matchMedia').mockImplementation(() =>
    matchMedia.call(window, telefono ? 'all' : 'not all'),
  )
  render(<FilaLista completa titulo="Faro" datos={['Nissan Versa 2020']} cifra="$890" />, {
    wrapper: RaizInterfaz,
  })
  const texto = screen.getByText('Nissan Versa 2020').parentElement!
  expect(texto.contains(screen.getByText('$890'))).toBe(telefono)
})
