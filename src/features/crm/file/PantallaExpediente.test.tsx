// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaExpediente from './PantallaExpediente'

afterEach(cleanup)

test('what is added to the list in front stands first: a phone shows no more than two buttons', async () => {
  const { cliente } = await abrirCaja({ clientes: [{ nombreCliente: 'Ana' }] })
  const { happyDOM } = window as unknown as { happyDOM: { setViewport(vista: { width: number }): void } }
  happyDOM.setViewport({ width: 390 })
  const pagina = async () => ({ default: () => null })
  fijarLugares(
    ['/crm-expediente', '/crm-agenda', '/hojas-trabajo'].map(ruta => ({ ruta, titulo: ruta, pagina })),
  )
  registrar('EstadoPestanasVentas', {} as never)
  void abrirRuta(`/crm-expediente?id=${cliente('Ana').idUuid}`)
  render(
    <ContextoEntrada value={navegador.pagina!}>
      <PantallaExpediente />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  for (const [pestana, alta] of [
    ['Resumen', 'Seguimiento'],
    ['Agenda', 'Cita'],
    ['Servicios', 'Servicio'],
  ] as const) {
    fireEvent.click(await screen.findByRole('tab', { name: pestana }))
    const [primero] = screen.getAllByRole('button', { name: /^(Seguimiento|Cita|Servicio)$/ })
    expect(primero?.getAttribute('aria-label')).toBe(alta)
  }
})
