// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerListaHojas } from '../ListaHojas'
import { HojasAnteriores } from './HojasAnteriores'

// Takes the rendered section down again after a test.
afterEach(cleanup)

// One open and one closed sheet of the same customer must both be listed, each with its state, and
// a tap must lead to the page of the sheet.
test('who notes new work for a customer sees which of the earlier is still open, and looks into one', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  // A sheet is listed if it is the user's own or he may see the team's, so user and role are set
  // before rendering.
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'ana', rol: 'ADMINISTRADOR' })
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  // No customer is saved under this id: the sheets are found by the id alone.
  const [lista, cliente] = [obtenerListaHojas(), '0198c0de-0000-7000-8000-000000000001']
  await lista.carga
  await lista.guardar(lista.nuevo({ titulo: 'Laptop', cliente, estado: 'EN_PROCESO' }))
  await lista.guardar(lista.nuevo({ titulo: 'Cámaras', cliente, estado: 'CERRADA' }))
  render(<HojasAnteriores cliente={cliente} lugar="" />, { wrapper: RaizInterfaz })
  for (const texto of ['2 hojas', 'En proceso', 'Cerrada']) expect(screen.getByText(texto)).toBeTruthy()
  registrar('EstadoPestanasVentas', {} as never)
  // The page draws nothing, since the test looks only at the route that the tap leads to.
  fijarLugares([{ ruta: '/crm-servicio-detalle', pagina: async () => ({ default: () => null }) }])
  fireEvent.click(screen.getByText('Laptop'))
  await waitFor(() => expect(navegador.rutaActual).toContain('/crm-servicio-detalle?id='))
})
