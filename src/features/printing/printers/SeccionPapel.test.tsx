// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { empresa } from '#business/paper/rollo'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ControladorImpresoras } from './ControladorImpresoras'
import { SeccionPapel } from './SeccionPapel'

// Goes the whole way from the switch on the screen to the printed head: the section changes the
// setting, and empresa() builds the head from it.
it('leaves the head off the ticket of a shop whose paper has it printed already', async () => {
  instalarPlataforma(await plataformaDePrueba())
  await registrar('PreferenciasApp', new PreferenciasApp()).cambiar({ empresaNombre: 'Ferretería Ruiz' })
  render(<SeccionPapel controlador={new ControladorImpresoras()} />, { wrapper: RaizInterfaz })
  // A function, so that each check builds the head afresh. It must hold the name first, or its
  // absence later would prove nothing.
  const encabeza = () => JSON.stringify(empresa(undefined, 1)).includes('Ferretería Ruiz')
  expect(encabeza()).toBe(true)
  screen.getByRole('switch', { name: /Logo y datos de la empresa/ }).click()
  // Polled because the change may take effect some time after the click returns.
  await expect.poll(encabeza).toBe(false)
})
