// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { registrarSaldoFavor } from '../saldoFavor'
import PantallaSaldoFavor from './PantallaSaldoFavor'

afterEach(cleanup)

it('never says that nothing was kept for a customer where that can’t be read', async () => {
  const { base, cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const ana = cliente('Ana')
  await registrarSaldoFavor(ana, { tipo: 'DEPOSITO', monto: 500, metodoPago: 'TRANSFERENCIA', nota: '' })
  // Reading the tape now really fails, while the deposit is kept under the other name for the
  // second attempt.
  await base.ejecutar('ALTER TABLE libro RENAME TO perdido')
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/saldo-favor', consulta: { id: ana.idUuid } })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaSaldoFavor />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  // Looked for before anything is awaited, while the first read is still pending.
  expect(screen.getByText('Cargando…')).toBeTruthy()
  const reintentar = await screen.findByRole('button', { name: 'Reintentar' })
  // Only now does this prove something: the button shows that the read has ended in failure, the
  // moment when an empty tape could be claimed.
  expect(screen.queryByText(/aún no tiene movimientos/)).toBeNull()
  await base.ejecutar('ALTER TABLE perdido RENAME TO libro')
  fireEvent.click(reintentar)
  // The deposit can appear only if the button reads again.
  expect(await screen.findByText('Depósito #1')).toBeTruthy()
  // The entry was made by hand here, so the test releases it itself.
  entrada.liberar()
})
