// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { ControladorConfigMercadoPago } from './ControladorConfigMercadoPago'
import { TarjetaTerminal } from './TarjetaTerminal'

afterEach(cleanup)

it('shows which terminal is being changed: the cloud may take half a minute', () => {
  // The card reads nothing but `terminalOcupada` while it is drawn, so this much of a controller
  // will do.
  const de = { terminalOcupada: 'PAX-1' } as ControladorConfigMercadoPago
  for (const terminalId of ['PAX-1', 'PAX-2'])
    render(
      <TarjetaTerminal de={de} terminal={{ terminalId, alias: '', modoOperacion: 'PDV', activo: true }} />,
      {
        wrapper: RaizInterfaz,
      },
    )
  // The alias is empty, so the label falls back to the id, and just the busy terminal has a
  // spinner.
  expect(screen.getAllByRole('progressbar').map(uno => uno.getAttribute('aria-label'))).toEqual([
    'Cambiando PAX-1',
  ])
  // One switch is left, that of PAX-2, and it is locked although PAX-1 is the one being changed.
  expect(screen.getAllByRole('switch').map(uno => (uno as HTMLInputElement).disabled)).toEqual([true])
})
