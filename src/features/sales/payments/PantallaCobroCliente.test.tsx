// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaCobroCliente from './PantallaCobroCliente'

afterEach(cleanup)

it('leads to what was paid also where nobody owes anything any more', async () => {
  await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const entrada = new Entrada({ tipo: 'pagina', nombre: '/cobranza/abonar' })
  render(
    <ContextoEntrada value={entrada}>
      <PantallaCobroCliente />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  expect(await screen.findByText('Nadie debe por ahora')).toBeTruthy()
  fireEvent.click(screen.getByRole('button', { name: 'Historial de abonos' }))
  const historial = await vi.waitUntil(() => navegador.tope)
  expect(historial.nombre).toBe('app-modal-pantalla-completa')
  navegador.cerrarEntrada(historial)
  entrada.liberar()
})
