// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerListaSucursalesCliente } from '#features/customers/ListaSucursalesCliente'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerSeriesTareas } from '../ListaSeriesTareas'
import { obtenerListaTareas } from '../ListaTareas'
import PantallaTareas from './PantallaTareas'

afterEach(cleanup)

test('who has nothing but series on his list isn’t told that it is empty', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  const series = obtenerSeriesTareas()
  const listas = [
    registrar('ListaClientes', new ListaClientes()),
    registrar('ListaProveedores', new ListaProveedores()),
    obtenerListaSucursalesCliente(),
    obtenerListaTareas(),
    series,
  ]
  await Promise.all(listas.map(({ carga }) => carga))
  render(<PantallaTareas />, { wrapper: RaizInterfaz })
  fireEvent.click(screen.getByRole('tab', { name: 'Programados' }))
  expect(await screen.findByText('Sin tareas programadas ni series activas')).toBeTruthy()
  await series.guardar(series.nuevo({ titulo: 'Regar', dias: '1' }))
  expect(await screen.findByText('Series recurrentes')).toBeTruthy()
  expect(screen.queryByText(/^Sin tareas/)).toBeNull()
})
