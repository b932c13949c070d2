// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { retener, retenerHastaAbrir } from './retenerTeclas'

// Only the change of navegador.tope can release the keys here, since the promise given never
// settles. A plain object stands in for the event because retener keeps only keys with isTrusted
// set, and a KeyboardEvent built by script has it false.
it('what is typed while a question is on its way answers it, and nothing on the page before', async () => {
  document.body.innerHTML = '<input id=pagina><input id=dialogo>'
  document.execCommand = () => true
  const llegan: string[] = []
  for (const campo of document.querySelectorAll('input'))
    campo.addEventListener('keydown', ({ key }) => llegan.push(`${campo.id} ${key}`))
  const teclear = (key: string) => retener({ isTrusted: true, key } as KeyboardEvent)
  const enfocar = (id: string) => document.getElementById(id)!.focus()

  enfocar('pagina')
  void retenerHastaAbrir(() => new Promise(() => {}))
  expect([teclear('5'), teclear('0')]).toEqual([true, true])
  navegador.poner(new Entrada({ tipo: 'dialogo', nombre: 'pago' }))
  // Focus moves after poner and still in time: soltar waits for a frame before it replays.
  enfocar('dialogo')
  await vi.waitFor(() => expect(llegan).toEqual(['dialogo 5', 'dialogo 0']))
  await vi.waitFor(() => expect(teclear('1')).toBe(false))
  // Nothing opens this time, so the finally of retenerHastaAbrir must let go.
  await retenerHastaAbrir(() => Promise.resolve())
  await vi.waitFor(() => expect(teclear('1')).toBe(false))
})
