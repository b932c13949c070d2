// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { buscar, registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { ControladorEnvases } from './ControladorEnvases'
import { obtenerEnvases, registrarMovimientoEnvase } from './envases'
import PantallaEnvases from './PantallaEnvases'

afterEach(cleanup)

// Goes through three answers for the balance: nobody chosen, nothing lent and a number; then it
// breaks the reading and expects the error alone.
it('tells what somebody has as soon as it is lent, and never that it is nothing where it can’t be read', async () => {
  const { base, caja } = await abrirCaja({ clientes: [{ aliasCliente: 'ANA' }, { aliasCliente: 'BETO' }] })
  registrar('ListaProveedores', new ListaProveedores())
  const envases = obtenerEnvases()
  const reja = await envases.guardar(envases.nuevo({ nombre: 'REJA' }))
  // Which of the two comes first doesn't matter, as long as they differ.
  const [ana, beto] = buscar('ListaClientes').todos
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/envases' })
  // Made under the name the screen asks for, so the screen takes this very controller and the test
  // can steer it.
  const c = entrada.controlador('ControladorEnvases', () => new ControladorEnvases())
  render(
    <ContextoEntrada value={entrada}>
      <PantallaEnvases />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(await screen.findByText('Elige un cliente para ver cuántos tiene')).toBeTruthy()
  act(() => c.elegirParte({ cliente: ana!.idUuid }))
  expect(await screen.findByText('Sin envases prestados')).toBeTruthy()
  // At another window, or another till.
  const parte = { columna: 'id_cliente', id: ana!.idUuid } as const
  // Goes past the controller on purpose: the screen must learn of the loan by itself.
  await act(() =>
    registrarMovimientoEnvase({ envase: reja, parte, tipo: 'prestamo', cantidad: 37, nota: '' }),
  )
  expect(await screen.findByText('37')).toBeTruthy()
  // Without its table the next reading fails.
  await base.ejecutar('ALTER TABLE movimientos_envases RENAME TO perdida')
  act(() => c.elegirParte({ cliente: beto!.idUuid }))
  expect(await screen.findByText(/^No se pudo leer quién tiene envases/)).toBeTruthy()
  // Neither Ana's 37 may stay under Beto's name, nor may a failed reading pass for an empty
  // balance.
  expect([screen.queryByText('37'), screen.queryByText('Sin envases prestados')]).toEqual([null, null])
  caja.alCerrar()
})
