// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { registrar } from '#registry'
import { ChipClaveSat } from './ChipClaveSat'

afterEach(cleanup)

it.each([
  ['H87', 'SAT 50161500 - Azúcares · H87 - Pieza'],
  ['XZ9', 'SAT 50161500 - Azúcares · XZ9'],
])('a row tells in which unit the product is invoiced: %s', (claveUnidad, texto) => {
  const nombres: Record<string, string> = { 50161500: 'Azúcares', H87: 'Pieza' }
  const nombreDe = (_: string, clave: string) => nombres[clave]
  registrar('ClavesSat', { nombreDe, preguntar: async () => {} } as never)
  render(<ChipClaveSat articulo={leerArticuloJson({ claveProdServ: '50161500', claveUnidad })} />)
  expect(screen.getByRole('button').textContent).toBe(texto)
})
