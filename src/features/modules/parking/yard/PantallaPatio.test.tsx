// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerBoletos } from '../ListaBoletos'
import { obtenerTarifas } from '../Tarifa'
import PantallaPatio from './PantallaPatio'

afterEach(cleanup)

it('the key that charges an exit lets nobody out free who has just come in', async () => {
  await abrirCaja({ modulos: { cobro_estacionamiento: true } })
  const boletos = obtenerBoletos()
  // Both loads are awaited before drawing, so that tickets still being read can't disturb the
  // counts below.
  await Promise.all([boletos.carga, obtenerTarifas().carga])
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/caja-estacionamiento' })
  navegador.poner(entrada)
  render(
    <ContextoEntrada value={entrada}>
      <PantallaPatio />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(screen.getByRole('button', { name: 'Registrar entrada' }))
  // The entry is registered asynchronously, hence the wait before the key is tried.
  await vi.waitFor(() => expect(boletos.enPatio).toHaveLength(1))

  // The shortcut's action is called directly instead of sending a key event; if the page had not
  // registered F6, the call on a missing shortcut would fail the test.
  const atajos = teclado.ambitosOrdenados.flatMap(ambito => ambito.atajos)
  await atajos.find(({ tecla }) => tecla === 'F6')!.accion()
  const salida = await screen.findByRole('button', { name: 'Dar salida sin cobro' })
  // The page moves the focus in a timeout, so it isn't there yet when the action returns.
  await vi.waitFor(() => expect(document.activeElement).toBe(salida))
  // The key has only moved the focus; it takes the click that follows to empty the yard.
  expect(boletos.enPatio).toHaveLength(1)
  fireEvent.click(salida)
  await vi.waitFor(() => expect(boletos.enPatio).toEqual([]))
})
