// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirTiendaDeCodigos } from '../search/pruebas'
import { CampoPieza } from './CampoPieza'

beforeAll(abrirTiendaDeCodigos)
afterEach(cleanup)

it.each([
  ['7501000111222', 'Refresco', undefined],
  ['refres', undefined, 'elegir-articulo'],
  ['bomba de agua', undefined, undefined],
  ['galleta', 'Galleta', undefined],
])('%s and Enter: %s, %s', async (valor, articulo, dialogo) => {
  const alElegir = vi.fn<(articulo: Articulo) => void>()
  render(
    <div data-pasos>
      <CampoPieza etiqueta="Pieza" valor={valor} alEscribir={() => {}} alElegir={alElegir} />
      <input aria-label="Cantidad" />
    </div>,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.keyDown(campo, { key: 'Enter' })
  if (dialogo) {
    await vi.waitFor(() => expect(navegador.tope?.nombre).toBe(dialogo))
    navegador.cerrarEntrada(navegador.tope!)
  } else await vi.waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText('Cantidad')))
  expect(alElegir.mock.calls[0]?.[0].nombre).toBe(articulo)
})

function Pieza({ alElegir }: { alElegir: (articulo: Articulo) => void }) {
  const [valor, setValor] = useState('')
  return <CampoPieza etiqueta="Pieza" valor={valor} alEscribir={setValor} alElegir={alElegir} />
}

it.each([
  ['galleta', ['Galleta']],
  ['bal-77', ['Balata']],
  // Half a name is only a guess, and two have this code.
  ['refres', []],
  ['7502', []],
])('%s and on to the next field: %j', async (texto, elegidos) => {
  const nombres: string[] = []
  render(<Pieza alElegir={({ nombre }) => nombres.push(nombre)} />, { wrapper: RaizInterfaz })
  const campo = screen.getByRole('textbox', { name: 'Pieza' })
  campo.focus()
  fireEvent.change(campo, { target: { value: texto } })
  campo.blur()
  // Nobody has typed since.
  campo.focus()
  campo.blur()
  await new Promise(listo => setTimeout(listo, 20))
  expect(nombres).toEqual(elegidos)
  expect(navegador.tope?.nombre).not.toBe('elegir-articulo')
})
