// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { VistaRaiz } from './VistaRaiz'

// Resolves at once, so the layers that wait for the first page are mounted within the test.
vi.mock('./trasPrimeraPagina', () => ({ trasPrimeraPagina: async () => {} }))
vi.mock('./VistaPaginas', () => ({ VistaPaginas: () => <main>la venta</main> }))
/**
 * Called only when the bar is drawn. The mocks are hoisted above this constant, so a factory that
 * called it directly would run too early.
 */
const rota = () => {
  throw new Error('se rompió')
}
vi.mock('#shell/BarraSeccionesInferior', () => ({ BarraSeccionesInferior: () => rota() }))
// The other way to fail: the code of the tour can't be loaded, while the bar loads and breaks as
// it draws.
vi.mock('#system/help/tours/CapaRecorrido', () => Promise.reject(new Error('sin código')))
vi.mock('#system/updates/AvisoActualizacion', () => ({ AvisoActualizacion: () => null }))
vi.mock('#features/printing/CapaImpresion', () => ({ CapaImpresion: () => <p>lo que se imprime</p> }))
vi.mock('#shell/keyboard/CapaTeclado', () => ({ CapaTeclado: () => <p>las teclas</p> }))

afterEach(cleanup)

it('a bar or a tour that fails is missing, and the page stays', async () => {
  // React reports caught errors on the console too; that noise is expected here.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(<VistaRaiz alMostrar={() => {}} />)
  await screen.findByText('Falta una parte de la pantalla')
  await screen.findByText('lo que se imprime')
  await screen.findByText('las teclas')
  expect(screen.getByText('la venta')).toBeDefined()
})
