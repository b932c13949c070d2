// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeAll, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import { ListaArticulos } from '../ListaArticulos'
import { EditorArticulo } from './EditorArticulo'
import { SeccionInventario } from './SeccionInventario'

beforeAll(precargarVistas)
// Unmounts what a test has rendered, so that the next one's queries don't find it.
afterEach(cleanup)

it('a grocer who weighs nothing says that yoghurt doesn’t keep, and for how long it does', async () => {
  await abrirBaseDePrueba()
  // The role, the settings, the modules and the lists are registered before the editor is made and
  // the section rendered.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('PreferenciasApp', new PreferenciasApp())
  // Only the module 'lotes' is on. The section asks for it before it shows the fields about
  // expiry.
  registrar('ServicioModulos', { activo: (clave: string) => clave === 'lotes' } as never)
  registrar('ListaArticulos', new ListaArticulos())
  registrar('ListaProveedores', new ListaProveedores())
  const editor = new EditorArticulo()
  render(<SeccionInventario editor={editor} />, { wrapper: RaizInterfaz })
  // The switch has to come first: the field for the days is rendered only once perecedero is true.
  fireEvent.click(screen.getByRole('switch', { name: /^Perecedero/ }))
  fireEvent.change(screen.getByLabelText('Vida útil (días)'), { target: { value: '20' } })
  // The form keeps what was typed as text, so the days are '20' and not the number 20.
  expect(editor.formulario.datos).toMatchObject({ perecedero: true, vidaUtilDias: '20' })
})
