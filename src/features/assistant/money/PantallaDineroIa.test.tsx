// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ControladorDineroIa, RUTA } from './ControladorDineroIa'
import PantallaDineroIa from './PantallaDineroIa'

// Unmounts the page after the test, so nothing drawn is left in the document.
afterEach(cleanup)

it('keeps a half-typed question for later, whatever tab is open when somebody leaves', async () => {
  // The database is opened before the preferences are created and registered, and both before the
  // controller, whose constructor reads from them.
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  // Allows the chat but not the projections. The text about the missing permission later shows
  // that the other tab is really open.
  const perfil = perfilDeJson({ rol: 'VENDEDOR', permisos: ['acc.reportes.nl'] })
  registrar('RolActual', { perfil } as never)
  const entrada = new Entrada({ tipo: 'pagina', nombre: RUTA })
  // Created on the entry under the name the chat uses, so the test can type into it directly.
  const chat = entrada.controlador('ControladorDineroIa', () => new ControladorDineroIa())
  render(
    <ContextoEntrada value={entrada}>
      <PantallaDineroIa />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  // Nothing typed yet, so nothing to keep.
  expect(entrada.alDejarPendiente).toBeUndefined()
  act(() => chat.escribir('cuánto vendí'))
  fireEvent.click(screen.getByRole('tab', { name: 'Reorden' }))
  expect(screen.getByText('Sin permiso para proyecciones.')).toBeTruthy()
  // The chat is no longer the open tab, yet the entry still offers the question, under the route
  // that alCerrar looks for.
  expect(entrada.alDejarPendiente?.()).toMatchObject({ subtitulo: 'cuánto vendí', claveRecurso: RUTA })
})
