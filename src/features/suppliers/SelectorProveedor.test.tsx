// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ListaProveedores } from './ListaProveedores'
import { lugares } from './lugares'
import { SelectorProveedor } from './SelectorProveedor'

// Takes the place of the form: it saves NORTE at once and returns it, as if somebody had filled it
// in. vi.mock runs before the file's imports, so the registry is imported inside.
vi.mock('./form/FormularioProveedor', async () => ({
  abrirFormularioProveedor: async () => {
    const { buscar } = await import('#registry')
    const lista = buscar('ListaProveedores')
    return lista.guardar(lista.nuevo({ nombre: 'NORTE' }))
  },
}))

it('a shop that has no supplier yet is led to the first one, and told so where goods need one', async () => {
  await abrirBaseDePrueba()
  // The selector offers to add a supplier only where that page is found among the places.
  fijarLugares(lugares)
  const lista = registrar('ListaProveedores', new ListaProveedores())
  await lista.carga
  const alCambiar = vi.fn()
  render(<SelectorProveedor valor="" alCambiar={alCambiar} indispensable />, {
    wrapper: RaizInterfaz,
  })
  expect(screen.getByText('Sin proveedores registrados')).toBeTruthy()
  expect(lista.faltaElegir).toContain('Necesitas un proveedor')
  // Saving makes sinNinguno false, so the button gives way to the usual dropdown.
  fireEvent.click(screen.getByRole('button', { name: 'Agregar proveedor' }))
  expect(await screen.findByRole('combobox', { name: 'Proveedor' })).toBeTruthy()
  // Choosing the new supplier follows the save, hence the wait.
  await vi.waitFor(() => expect(alCambiar).toHaveBeenCalledWith(lista.todos[0]!.idUuid))
  expect(lista.faltaElegir).toBe('Selecciona un proveedor')
})
