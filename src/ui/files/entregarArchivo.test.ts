// @vitest-environment happy-dom

import { expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { avisos } from '../dialogs/avisos'
import { entregarArchivo } from './entregarArchivo'

it('says that a file is saved, and nothing to whoever went back', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  const guardar = (hecho: string) =>
    entregarArchivo({ nombre: 'ventas.xlsx', tipo: '', bytes: new Uint8Array() }, hecho)
  plataforma.sistema.acepta = false
  expect(await guardar('CSV guardado')).toBe(false)
  plataforma.sistema.acepta = true
  const poner = vi.spyOn(avisos, 'poner')
  expect(await guardar('Excel guardado')).toBe(true)
  await vi.waitFor(() => expect(poner).toHaveBeenCalled())
  expect(poner.mock.calls.map(([{ mensaje }]) => mensaje)).toEqual(['Excel guardado'])
})
