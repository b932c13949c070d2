// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { EditorArticulo } from './EditorArticulo'
import { SeccionNotas } from './SeccionesMenores'

beforeAll(precargarVistas)
// Each test starts with an empty page, since the queries look through the whole document.
afterEach(cleanup)

it('a section that a fault has opened stays open while that is put right', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // No module is on.
  registrar('ServicioModulos', { activo: () => false } as never)
  registrar('ListaArticulos', new ListaArticulos())
  const editor = new EditorArticulo()
  const f = editor.formulario
  render(<SeccionNotas editor={editor} />, { wrapper: RaizInterfaz })
  const cabeza = screen.getByRole('button', { name: /^Link web/ })
  // Nothing is filled in and no fault is marked yet, so the section begins closed.
  expect(cabeza.getAttribute('aria-expanded')).toBe('false')
  // The mark is set from outside any event, so act is needed for the section to react to it before
  // the field is looked up.
  act(() => f.marcar({ campo: 'urlWeb', mensaje: 'El link web no es válido' }))
  // Typing lifts the fault, as the next check shows, and with it goes the reason the section
  // opened. It must not close while someone is still typing in it.
  fireEvent.change(screen.getByLabelText(/^Link del producto/), { target: { value: 'https://t' } })
  expect(f.falla).toBeUndefined()
  expect(cabeza.getAttribute('aria-expanded')).toBe('true')
})
