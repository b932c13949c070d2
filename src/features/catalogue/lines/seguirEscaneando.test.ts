// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { retener } from '#nav/keyboard/retenerTeclas'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { seguirEscaneando } from './seguirEscaneando'

// abrirRuta does nothing here, so the next page arrives only when the test puts its Entrada
// itself; the rest of the module stays real.
vi.mock('#nav/routes/navegador', async original => ({ ...(await original<object>()), abrirRuta: () => {} }))

it('what was scanned right after saving is on the next page, and whatever opens over it gets its keys', async () => {
  document.execCommand = () => true
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/almacen' }))
  seguirEscaneando('/almacen/devolucion-nueva')
  // From here on empezar holds the keys back and waits for a scope with a reader whose entry is
  // named as the route.
  teclado.ambitosVigentes.find(({ alEscanear }) => alEscanear)!.alEscanear!('7501')
  const teclear = () => retener({ isTrusted: true, key: '5' } as KeyboardEvent)
  expect(teclear()).toBe(true)

  const entrada = new Entrada({ tipo: 'pagina', nombre: '/almacen/devolucion-nueva' })
  navegador.poner(entrada)
  // The paper of what was saved comes by itself.
  navegador.poner(new Entrada({ tipo: 'dialogo', nombre: 'pdf' }))
  const alEscanear = vi.fn()
  const sinMas = { titulo: '', atajos: [], ocultaBarra: false, teclasLibres: [] }
  // This scope fits by the name of its entry, although a dialog lies over that page by now.
  teclado.poner({ ...sinMas, id: 'devolucion', prioridad: 10, entrada, alEscanear })
  await vi.waitFor(() => expect(alEscanear.mock.calls).toEqual([['7501']]))
  // The keys are let go in the finally, after the reader has taken the code; hence a second wait.
  await vi.waitFor(() => expect(teclear()).toBe(false))
})
