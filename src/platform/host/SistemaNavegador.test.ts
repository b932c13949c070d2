// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { SistemaNavegador } from './SistemaNavegador'

it('leaves the keys with the page while the browser prints', async () => {
  // Here nothing loads what would stand in the frame.
  const poner = vi.spyOn(document.body, 'append').mockImplementation(() => {})
  const ventana = { print: vi.fn(), focus: vi.fn() }
  const sistema = new SistemaNavegador({} as never)
  const impresion = sistema.imprimirPdf(new Uint8Array(), { titulo: 'Ticket' })
  const marco = poner.mock.calls[0]![0] as HTMLIFrameElement
  Object.defineProperty(marco, 'contentWindow', { value: ventana })
  marco.dispatchEvent(new Event('load'))
  expect(await impresion).toEqual({ impreso: true })
  expect([marco.inert, ventana.print.mock.calls.length, ventana.focus.mock.calls.length]).toEqual([
    true,
    1,
    0,
  ])
})
