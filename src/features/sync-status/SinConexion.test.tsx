// @vitest-environment happy-dom
import { ThemeProvider } from '@mui/material/styles'
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { ServicioRedLocal } from '#data/lan/ServicioRedLocal'
import { ServidorLocalLan } from '#data/lan/ServidorLocalLan'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { temaClaro } from '#ui/temas'
import { SinConexion } from './SinConexion'

afterEach(cleanup)

// The warning needs three things at once: the mode servidorLocal, a server that isn't listening,
// and an error left by an attempt to start it.
it('tells whoever sells that the other tills can’t reach this one, once it has tried to serve them', async () => {
  instalarPlataforma(await plataformaDePrueba())
  const red = registrar('ServicioRedLocal', new ServicioRedLocal())
  const servidor = registrar('ServidorLocalLan', new ServidorLocalLan())
  // This meets only the first condition, so no button may appear yet.
  await red.guardar({ ...red.config, modo: 'servidorLocal' })
  render(
    <ThemeProvider theme={temaClaro()}>
      <SinConexion />
    </ThemeProvider>,
  )
  // A function, so that each check searches the page anew. The name it looks for comes from the
  // aria-label.
  const aviso = () => screen.queryByRole('button', { name: 'Servidor LAN · off' })
  expect(aviso()).toBeNull()
  // No port can be negative, so the start fails; act lets the redraw finish before the check.
  await act(() => servidor.iniciar({ puerto: -1 }))
  expect(aviso()).not.toBeNull()
})
