/*
 * Checks that files are shared at once while the press still counts, and otherwise only after a
 * confirmation.
 */
import { expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { compartirArchivos } from './compartirArchivos'

it('waits for one more press where the last one is no longer taken for the wish to share', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const { compartidos } = plataforma.sistema
  expect(await compartirArchivos({ titulo: 'a.pdf' }, 'Está listo.')).toBe(true)
  expect(compartidos).toHaveLength(1)

  plataforma.sistema.tardo = true
  // Not awaited yet: the promise stays open until the dialog is answered below, and awaiting it
  // here would hang the test.
  const tarde = compartirArchivos({ titulo: 'b.pdf' }, 'Está listo.')
  await vi.waitFor(() => expect(navegador.pila.length).toBeGreaterThan(0))
  expect(compartidos).toHaveLength(1)
  // Answers the topmost dialog with yes.
  navegador.cerrarEntrada(navegador.pila.at(-1)!, true)
  expect(await tarde).toBe(true)
  expect(compartidos).toHaveLength(2)
})
