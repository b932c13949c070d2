// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { ListaClientes } from '#features/customers/ListaClientes'
import { obtenerServicioClientes } from '#features/customers/ServicioClientes'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { obtenerCargosAuto } from './ListaCargosAuto'
import PantallaCargosAuto from './PantallaCargosAuto'

afterEach(cleanup)

it('tells what is charged, and finds it by its customer, also where it opens before anybody has asked for customers', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const cargos = obtenerCargosAuto()
  await cargos.carga
  const renta = {
    grupo: 'Renta',
    monto: 300,
    concepto: 'renta',
    captura: '300 renta',
    diaMes: 5,
    diaSemana: 1,
  }
  await cargos.guardar(cargos.nuevo({ ...renta, cliente: cliente('Ana').idUuid, inicio: '2026-01-05' }))
  const clientes = registrar('ListaClientes', new ListaClientes())
  render(<PantallaCargosAuto />, { wrapper: RaizInterfaz })
  fireEvent.change(screen.getByPlaceholderText('Buscar cliente o concepto'), { target: { value: 'ana' } })
  await act(() => clientes.carga)
  expect(await screen.findByText(/Mensual estimado \$300\.00/)).toBeTruthy()
  // His name is put right on a page above this one.
  await act(() => obtenerServicioClientes().guardarCliente(clientes.todos[0]!, { aliasCliente: 'BEATRIZ' }))
  fireEvent.change(screen.getByPlaceholderText('Buscar cliente o concepto'), { target: { value: 'beatriz' } })
  expect(await screen.findByText(/Mensual estimado \$300\.00/)).toBeTruthy()
  // Whoever has his papers in hand looks for what they say.
  fireEvent.change(screen.getByPlaceholderText('Buscar cliente o concepto'), { target: { value: 'ana' } })
  expect(await screen.findByText(/Mensual estimado \$300\.00/)).toBeTruthy()
})

it('tells how they begin to whoever comes from the tape of a customer who has none, whatever others have', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }, { nombreCliente: 'Luis' }] })
  const cargos = obtenerCargosAuto()
  await cargos.carga
  const renta = { grupo: 'Renta', monto: 300, concepto: 'renta', captura: '300 renta', inicio: '2026-01-05' }
  await cargos.guardar(cargos.nuevo({ ...renta, diaMes: 5, diaSemana: 1, cliente: cliente('Ana').idUuid }))
  const consulta = { cliente: cliente('Luis').idUuid }
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/cobranza/cargos-auto', consulta })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaCargosAuto />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(await screen.findByText(/^Se crean desde la cinta/)).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Quitar Luis' }))
  expect(await screen.findByText(/Mensual estimado \$300\.00/)).toBeTruthy()
  entrada.liberar()
})
