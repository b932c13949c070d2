// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaCambios from './PantallaCambios'

// Takes down the first case's page, whose tabs `getAllByRole` could otherwise count in the second.
afterEach(cleanup)

it.each([
  [false, ['Historial de cambios']],
  [true, ['Historial de cambios', 'Incompatibilidades']],
])('tells only who sells for cars what fits none (%s)', async (compatibilidad, pestanas) => {
  // The modules must be set before rendering, because the page asks `vendeParaAutos` while it
  // builds its tabs.
  await abrirCaja({ modulos: { cambios: true, compatibilidad } })
  render(
    <ContextoEntrada value={new Entrada({ nombre: '/cambios-devoluciones', tipo: 'pagina' } as never)}>
      <PantallaCambios />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  // Comparing the whole array also catches an extra tab or a changed order.
  expect(screen.getAllByRole('tab').map(({ textContent }) => textContent)).toEqual(pestanas)
})
