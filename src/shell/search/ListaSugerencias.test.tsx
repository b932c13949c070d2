// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { beforeEach, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { ComandoPaleta } from './comandosPaleta'
import { ListaSugerencias } from './ListaSugerencias'
import { Sugerencias } from './Sugerencias'

beforeEach(async () => {
  instalarPlataforma(await plataformaDePrueba())
  registrar('EstadoSesion', new EstadoSesion())
})

// The two equal products have the same title, section and icon, so nothing in them can tell their
// rows apart. With repeated keys React may leave old rows behind when the list changes.
it('forgets products that look the same as soon as something else is sought', () => {
  const producto = (titulo: string): ComandoPaleta => ({
    titulo,
    seccion: 'Producto · $5.00 · Stock 0',
    palabrasClave: '',
    icono: 'inventory_2_outlined',
    accion: () => {},
  })
  // A text that isn't listed finds nothing.
  const hallados: Record<string, readonly string[]> = {
    clavo: ['Clavo 2"', 'Clavo 2"', 'Clavo 3"'],
    pala: ['Pala'],
  }
  const sugerencias = new Sugerencias(
    texto => ({ comandos: (hallados[texto] ?? []).map(producto), debil: false }),
    () => [],
  )
  // A row's text runs title and section together, as in `Clavo 2"Producto · $5.00 · Stock 0`; what
  // stands before "Producto" is the title.
  const titulos = () =>
    screen.queryAllByRole('option').map(({ textContent }) => textContent?.split('Producto')[0])
  sugerencias.escribir('clavo')
  render(<ListaSugerencias id="lista" sugerencias={sugerencias} alElegir={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  expect(titulos()).toEqual(hallados.clavo)
  act(() => sugerencias.escribir('pala'))
  expect(titulos()).toEqual(['Pala'])
  // Going back from one row to three would also show leftovers or missing duplicates.
  act(() => sugerencias.escribir('clavo'))
  expect(titulos()).toEqual(hallados.clavo)
})
