// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { obtenerCampanas } from '#business/price/ListaCampanas'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { Entrada } from '#nav/routes/Entrada'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaCampanas from './PantallaCampanas'

// The navigator is shared by whoever imports it and outlives the rendered tree, so unmounting
// alone would leave the opened page on its stack. It gets a copy, apart from the stack that it
// changes.
afterEach(() => {
  cleanup()
  navegador.retirar([...navegador.pila])
})

it('a campaign that was just made is on view, also where it begins next month', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // The detail page draws nothing here: the test plays its part by closing the entry with a
  // result.
  fijarLugares([
    { ruta: '/promociones/detalle', titulo: 'Campaña', pagina: async () => ({ default: () => null }) },
  ])
  render(
    <ContextoEntrada value={new Entrada({ nombre: '/promociones', tipo: 'pagina' } as never)}>
      <PantallaCampanas />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  // More than one button may bear this label; the first will do.
  fireEvent.click((await screen.findAllByRole('button', { name: /Nueva campaña/ }))[0]!)
  const detalle = await vi.waitUntil(() => navegador.tope)
  const campanas = obtenerCampanas()
  // A start 30 days ahead makes it "programada", while the list opens on the active ones.
  const nueva = await campanas.guardar(
    campanas.nuevo({ titulo: 'Navidad', desde: new Date(Date.now() + 30 * 86_400_000) }),
  )
  // The result ends the wait in agregar, which then has to switch the filter for the text to
  // appear.
  navegador.cerrarEntrada(detalle, nueva)
  expect(await screen.findByText('Navidad')).toBeTruthy()
})
