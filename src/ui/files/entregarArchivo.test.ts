// @vitest-environment happy-dom

import { afterEach, expect, it, vi } from 'vitest'
import { navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { avisos } from '../dialogs/avisos'
import { entregarArchivo } from './entregarArchivo'

// The `matchMedia` of the phone test would otherwise stay in place for whatever runs after it.
afterEach(() => {
  vi.unstubAllGlobals()
})

it('says that a file is saved, and nothing to whoever went back', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const guardar = (hecho: string) =>
    entregarArchivo({ nombre: 'ventas.xlsx', tipo: '', bytes: new Uint8Array() }, hecho)
  // Stands for the user going back from the save dialog: the answer is false.
  plataforma.sistema.acepta = false
  expect(await guardar('CSV guardado')).toBe(false)
  plataforma.sistema.acepta = true
  const poner = vi.spyOn(avisos, 'poner')
  expect(await guardar('Excel guardado')).toBe(true)
  // Waits, as the notice may be put a little after the file is saved.
  await vi.waitFor(() => expect(poner).toHaveBeenCalled())
  expect(poner.mock.calls.map(([{ mensaje }]) => mensaje)).toEqual(['Excel guardado'])
})

it('waits on a phone for one more press where the file took long', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const { compartidos } = plataforma.sistema
  // Every media query matches from here on, which sends the file the way of a phone.
  vi.stubGlobal('matchMedia', () => ({ matches: true }))
  const dar = () =>
    entregarArchivo({ nombre: 'A-15.xml', tipo: 'application/xml', bytes: new Uint8Array() }, 'XML guardado')

  plataforma.sistema.tardo = true
  // The order counts: the yes of the first round leaves one shared file, so the second begins with
  // one, and its no must leave it at one.
  for (const quiere of [true, false]) {
    const dado = dar()
    await vi.waitFor(() => expect(navegador.pila.length).toBeGreaterThan(0))
    expect(compartidos).toHaveLength(quiere ? 0 : 1)
    navegador.cerrarEntrada(navegador.pila.at(-1)!, quiere)
    expect(await dado).toBe(quiere)
    expect(compartidos).toHaveLength(1)
  }
})
