// @vitest-environment happy-dom
import '#app/lugares'
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { navegador } from '#nav/routes/navegador'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { EstadoPestanasVentas } from '#shell/EstadoPestanasVentas'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { BuscadorOpciones } from './BuscadorOpciones'

// The search is fetched only once the field is entered, so there is a time when text can be typed
// but nothing can be found yet.
it('takes an Enter that comes before the search itself, and says until then of nothing that it isn’t there', async () => {
  instalarPlataforma(await plataformaDePrueba())
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  registrar('ServicioModulos', new ServicioModulos())
  registrar('EstadoPestanasVentas', new EstadoPestanasVentas())
  render(<BuscadorOpciones />, { wrapper: RaizInterfaz })
  const campo = screen.getByPlaceholderText(/Qué quieres hacer/)
  // Focus is what starts the fetching and marks the field as entered.
  campo.focus()
  fireEvent.change(campo, { target: { value: 'ayuda y recorridos' } })
  // The list stays closed until the search has come, even with text this long; otherwise it would
  // claim that nothing matches.
  expect(screen.queryByText('Sin coincidencias directas')).toBeNull()
  // Sent without waiting, so the key has to be kept and carried out later.
  fireEvent.keyDown(campo, { key: 'Enter' })
  // The wait ends before the test's own limit of 40 seconds, so a failure shows the route reached.
  await vi.waitFor(() => expect(navegador.rutaActual).toBe('/ayuda'), 30_000)
}, 40_000)
