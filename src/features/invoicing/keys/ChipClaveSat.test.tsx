// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ChipClaveSat } from './ChipClaveSat'
import { ClavesSatArticulo } from './ClavesSatArticulo'

afterEach(cleanup)

// The three forms of nombrarClaveSat: a key with its name, one whose name isn't known, and one
// that is no longer in force, which goes in parentheses.
it.each([
  ['H87', 'SAT 50161500 - Azúcares · H87 - Pieza'],
  ['XZ9', 'SAT 50161500 - Azúcares · XZ9'],
  ['KGS', 'SAT 50161500 - Azúcares · KGS (no vigente)'],
])('a row tells in which unit the product is invoiced: %s', (claveUnidad, texto) => {
  // "no vigente" must match the text in ClavesSat letter for letter, because nombrarClaveSat
  // recognises such keys by comparing it.
  const nombres: Record<string, string> = { 50161500: 'Azúcares', H87: 'Pieza', KGS: 'no vigente' }
  const nombreDe = (_: string, clave: string) => nombres[clave]
  registrar('ClavesSat', { nombreDe, preguntar: async () => {} } as never)
  const articulo = leerArticuloJson({ claveProdServ: '50161500', claveUnidad })
  const { rerender } = render(<ChipClaveSat articulo={articulo} />)
  // Whoever clicks there means the product, not the button beside it.
  expect(screen.getByText(texto).closest('button')).toBeNull()
  // The short form leaves the copy button out altogether, so no button may remain on the page.
  rerender(<ChipClaveSat articulo={articulo} corta />)
  expect(screen.queryByRole('button')).toBeNull()
})

it('says of a copied key what one says of a key', async () => {
  // Stands in for the device's clipboard and records what it was given: the bare key, without
  // "SAT" or a name.
  const copiar = vi.fn(async () => {})
  instalarPlataforma({ sistema: { copiar } } as never)
  registrar('ClavesSat', { nombreDe: () => undefined, preguntar: async () => {} } as never)
  render(<ChipClaveSat articulo={leerArticuloJson({ claveProdServ: '50161500' })} />)
  screen.getByRole('button').click()
  // The notice appears only some time after the click, hence the wait.
  await vi.waitFor(() => expect(avisos.banner?.titulo).toBe('Clave SAT copiada'))
  expect(copiar).toHaveBeenCalledWith('50161500')
})

// The article has no key in either case. The page then shows one "Sin clave" where invoicing is in
// use, and nothing at all elsewhere.
it.each([true, false])('the page of a product without a key says so to who invoices: %s', factura => {
  registrar('ServicioModulos', { activo: () => factura } as never)
  render(<ClavesSatArticulo articulo={leerArticuloJson({})} />, { wrapper: RaizInterfaz })
  expect(screen.queryAllByText('Sin clave')).toHaveLength(factura ? 1 : 0)
})
