// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { verPrevia } from './verPrevia'

vi.mock('#business/invoice/escribirCfdi', () => ({ escribirCfdi: () => '' }))
vi.mock('#business/invoice/leerCfdiXml', () => ({ leerCfdiXml: () => ({}) }))
// The logo is slow to come.
vi.mock('../print/pdfFactura', () => ({ pdfFactura: () => new Promise(() => {}) }))

test('a preview that takes its time is out of the way of whoever comes back from another app', async () => {
  // Not awaited: the PDF never arrives, and the steps below have to run while the drawing is still
  // pending.
  void verPrevia({ solicitud: {}, venta: { folio: 'V-1' } } as never)
  await vi.waitFor(() => expect(navegador.pila).toHaveLength(1))
  // The event carries no state of its own, so hidden has to read true before it is dispatched.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  expect(navegador.pila).toEqual([])
})
