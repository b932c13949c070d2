// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { politicaDesdeClaves } from '#data/session/PoliticaAutorizaciones'
import type { UsuarioLocal } from '#data/session/UsuariosLocales'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { Emergentes } from '#ui/dialogs/Emergentes'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { abrirAutorizaciones } from './dialogosVendedor'
import type { Vendedores } from './vendedores'

// Goes the whole way in a rendered page: switch a right, cancel, meet the question, save from
// there. Waiting for cerrado proves that saving also closes the dialog.
it('asks whoever leaves what becomes of the rights that he has switched', async () => {
  // No key is granted, so the seller starts without rights and one click has to turn one on.
  const politica = politicaDesdeClaves({ has: () => false })
  const vendedor = { usuario: 'lupita', politica } as UsuarioLocal
  const guardarPolitica = vi.fn(async () => undefined)
  navegador.poner(new Entrada({ tipo: 'pagina', nombre: '/' }))
  render(<Emergentes />, { wrapper: RaizInterfaz })
  const cerrado = abrirAutorizaciones({ guardarPolitica } as unknown as Vendedores, vendedor)
  const [precio] = await screen.findAllByRole('switch', { hidden: true })
  fireEvent.click(precio!)
  fireEvent.click(screen.getByText('Cancelar'))
  await screen.findByText('Hay cambios sin guardar')
  // The question was opened last, so its button is the last on the page that reads so.
  fireEvent.click(screen.getAllByText('Guardar').at(-1)!)
  await cerrado
  // The rest of the policy must come back unchanged: only the switched right differs.
  expect(guardarPolitica).toHaveBeenCalledWith(vendedor, {
    ...politica,
    precioBajoCatalogo: { puede: true, porMensaje: false },
  })
})
