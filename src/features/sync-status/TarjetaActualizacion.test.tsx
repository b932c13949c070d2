// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { cleanup, render } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { ServicioActualizaciones } from '#system/updates/ServicioActualizaciones'
import { temaClaro } from '#ui/temas'
import { TarjetaActualizacion } from './TarjetaActualizacion'

afterEach(cleanup)

it('tells whether there is a new version now, not at the last look', async () => {
  instalarPlataforma(await plataformaDePrueba())
  // Finds no new version and merely records that it was asked.
  const buscar = vi.fn(async () => {})
  // alHallar has to return a function, as the service receives from it the means to stop
  // listening.
  registrar(
    'ServicioActualizaciones',
    new ServicioActualizaciones({ buscar, alHallar: () => () => {}, instalar: async () => {} }),
  )
  render(
    <ThemeProvider theme={temaClaro()}>
      <TarjetaActualizacion />
    </ThemeProvider>,
  )
  // render is wrapped in act, so the effect of the card has already run here. Exactly one call
  // means that showing the card asks once, without a press of the button.
  expect(buscar).toHaveBeenCalledOnce()
})
