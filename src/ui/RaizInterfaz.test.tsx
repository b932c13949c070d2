// @vitest-environment happy-dom
import { useTheme } from '@mui/material/styles'
import { cleanup, render, screen } from '@testing-library/react'
import { observable, runInAction } from 'mobx'
import { afterEach, expect, it, vi } from 'vitest'
import type { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { registrar, vaciarRegistro } from '#registry'
import { RaizInterfaz } from './RaizInterfaz'

afterEach(() => {
  // Unmounts before the registry is emptied, so nothing is still drawn that looks there.
  cleanup()
  vaciarRegistro()
})

/**
 * Puts the mode of the theme in force on the page as text.
 */
const Modo = () => <p>{useTheme().palette.mode}</p>

it('follows the preference at once, and the system where that is the preference', async () => {
  const preferencias = observable({ modoTema: 'dark' as PreferenciasApp['modoTema'] })
  registrar('PreferenciasApp', preferencias as PreferenciasApp)
  const sistema = vi.spyOn(window, 'matchMedia')
  // The system prefers dark all through the test, so "light" below can only come from the
  // preference.
  sistema.mockReturnValue({ matches: true, addEventListener() {}, removeEventListener() {} } as never)
  render(<Modo />, { wrapper: RaizInterfaz })
  expect(screen.getByText('dark')).toBeTruthy()
  runInAction(() => {
    preferencias.modoTema = 'light'
  })
  // Waits, because the change is made outside React and the drawing follows it.
  await screen.findByText('light')
  runInAction(() => {
    preferencias.modoTema = 'system'
  })
  // Now the answer of matchMedia decides, and the page turns dark again.
  await screen.findByText('dark')
})
