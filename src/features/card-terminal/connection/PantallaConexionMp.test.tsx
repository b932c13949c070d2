// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { leerConfigMp } from '../ConfigMercadoPago'
import type { ServicioMercadoPago } from '../ServicioMercadoPago'
import PantallaConexionMp from './PantallaConexionMp'

// Each test mounts into one shared document, so what it rendered is taken down before the next one
// looks for its fields.
afterEach(cleanup)

it('takes a new key in the place of the old one, of which only the end shows', async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // The config already holds a key in masked form, so the field opens with '••••1234' and not
  // empty.
  const config = leerConfigMp({ configurado: true, accessTokenEnmascarado: '••••1234' })
  registrar('ServicioMercadoPago', { leerConfig: async () => config } as unknown as ServicioMercadoPago)
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/configuracion-mercadopago' })}>
      <PantallaConexionMp />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  fireEvent.click(await screen.findByText('Configuración avanzada'))
  const campo = await screen.findByLabelText<HTMLInputElement>('Clave de acceso de Mercado Pago')
  // Inside `act`, so that React has applied what the focus sets off before the test goes on.
  act(() => campo.focus())
  // One microtask later, work that the focus put in that queue has had its turn.
  await Promise.resolve()
  // The slice is what a paste would replace. It has to be the whole mask: were just a part
  // selected, the rest would stay in front of or behind the new key.
  expect(campo.value.slice(campo.selectionStart!, campo.selectionEnd!)).toBe('••••1234')
})
