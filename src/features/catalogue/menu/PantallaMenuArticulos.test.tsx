// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { perfilDeJson } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { lugares } from '../lugares'
import PantallaMenuArticulos from './PantallaMenuArticulos'

// Takes the first case's menu out of the document, so that the second finds a single button.
afterEach(cleanup)

// The case that expects no page comes first: `navegador` is shared, and nothing here sets it back.
it.each([
  ['pag.articulos.listar', ['productos'], undefined],
  ['pag.articulos.editar', [], '/listar-articulos'],
])(
  'with the right %s the products are shown in their tab, or on a page: %s %s',
  async (permiso, tab, pagina) => {
    registrar('RolActual', new RolActual()).fijarPerfil(
      perfilDeJson({ rol: 'ENCARGADO', permisos: [permiso] }),
    )
    const irAPestanaShell = vi.fn()
    registrar('EstadoPestanasVentas', { irAPestanaShell } as never)
    fijarLugares(lugares.map(lugar => ({ ...lugar, libre: true })))
    render(<PantallaMenuArticulos />, { wrapper: RaizInterfaz })
    fireEvent.click(screen.getByRole('button', { name: /Ver artículos/ }))
    // Where no page is expected this holds at the first look, so the spy's calls below tell that
    // the tab was opened.
    await vi.waitFor(() => expect(navegador.pagina?.nombre).toBe(pagina))
    // Flattened, one call with "productos" gives that one name and no call gives an empty array.
    expect(irAPestanaShell.mock.calls.flat()).toEqual(tab)
  },
)
