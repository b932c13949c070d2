import { afterEach, expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { compartirArchivos } from './compartirArchivos'

afterEach(() => {
  vi.unstubAllGlobals()
})

it('waits for one more press where the browser no longer takes the last one for the wish to share', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const { compartidos } = plataforma.sistema
  const userActivation = { isActive: true }
  vi.stubGlobal('navigator', { share: () => {}, userActivation })
  expect(await compartirArchivos({ titulo: 'a.pdf' }, 'Está listo.')).toBe(true)
  expect(compartidos).toHaveLength(1)

  userActivation.isActive = false
  const tarde = compartirArchivos({ titulo: 'b.pdf' }, 'Está listo.')
  await vi.waitFor(() => expect(navegador.pila.length).toBeGreaterThan(0))
  expect(compartidos).toHaveLength(1)
  navegador.cerrarEntrada(navegador.pila.at(-1)!, true)
  expect(await tarde).toBe(true)
  expect(compartidos).toHaveLength(2)
})
