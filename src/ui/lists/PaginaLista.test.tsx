// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, test, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '../RaizInterfaz'
import { ListaFiltrada } from './ListaFiltrada'
import { PaginaLista } from './PaginaLista'

afterEach(cleanup)

test('what was just made is marked among the others, and Enter opens it', async () => {
  // With `deep: false` the array is observed while its records stay the very objects put in, so
  // what `crear` returns is the same object that the list holds.
  const todos = observable.array([{ idUuid: 'Ana' }, { idUuid: 'Zoe' }], { deep: false })
  const lista = new ListaFiltrada({
    fuente: () => todos,
    texto: ({ idUuid }) => [idUuid],
    ordenes: { nombre: { etiqueta: 'Nombre', por: ({ idUuid }) => idUuid } },
  })
  const alAbrir = vi.fn()
  const nombres = ['Mar', 'Eva']
  const crear = async () => {
    const nueva = { idUuid: nombres.shift()! }
    // The record is in the source before `crear` returns it: the page awaits that return value and
    // then looks for it among the rows.
    runInAction(() => todos.push(nueva))
    return nueva
  }
  render(
    <PaginaLista
      lista={lista}
      titulo="Personas"
      registros={['persona', 'personas']}
      pista="Buscar persona"
      alta={{ etiqueta: 'Nueva persona', alPresionar: crear }}
      nombre={({ idUuid }) => idUuid}
      dibujar={({ idUuid }) => idUuid}
      alAbrir={alAbrir}
      vacio={{ mensaje: '' }}
    />,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Nueva persona' }))
  // The page awaits `crear` before it marks anything, so the mark comes some time after the click.
  await waitFor(() => expect(document.querySelector('.guiada [data-actual]')?.textContent).toBe('Mar'))
  // Enter goes to the search field, not to the row. Nothing is typed there, and still the marked
  // Mar must open, not Ana, the first of the source.
  fireEvent.keyDown(screen.getByPlaceholderText('Buscar persona'), { key: 'Enter' })
  expect(alAbrir.mock.lastCall?.[0]).toEqual({ idUuid: 'Mar' })

  // Where the keys were in the list, they are with the new one.
  screen.getByRole('gridcell', { name: 'Zoe' }).focus()
  // `fireEvent.click` sends just the click and doesn't move the focus, so the cell of Zoe still
  // has it when Eva is added.
  fireEvent.click(screen.getByRole('button', { name: 'Nueva persona' }))
  await waitFor(() => expect(document.activeElement?.textContent).toBe('Eva'))
})

test('what was made from a menu, whose form has led to the list, is marked there once', async () => {
  const todos = ['Ana', 'Mar', 'Zoe'].map(idUuid => ({ idUuid }))
  // `hecho` is the same object as in the list. This page gets no `alta`, so the mark can come only
  // from the arguments of its entry.
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/personas', argumentos: { hecho: todos[1] } })
  const lista = new ListaFiltrada({ fuente: () => todos, texto: ({ idUuid }) => [idUuid] })
  render(
    <ContextoEntrada value={entrada}>
      <PaginaLista
        lista={lista}
        titulo="Personas"
        registros={['persona', 'personas']}
        pista="Buscar persona"
        nombre={({ idUuid }) => idUuid}
        dibujar={({ idUuid }) => idUuid}
        vacio={{ mensaje: '' }}
      />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  await waitFor(() => expect(document.querySelector('.guiada [data-actual]')?.textContent).toBe('Mar'))
  // The page empties the arguments before it marks the row, so the same entry opened again has
  // nothing left to mark.
  expect(entrada.argumentos).toBeUndefined()
})
