import { expect, it } from 'vitest'
import { guardarClaveCuentaLocal } from '#data/session/claveCuenta'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogos/avisos'
import { ControladorLogin } from './ControladorLogin'

it.each([
  ['', undefined],
  ['A', 'Tu cuenta se cerró'],
])('the PIN opens the till; its account «%s» without a session is told', async (cuentaLigada, titulo) => {
  await abrirBaseDePrueba({ empresa: cuentaLigada })
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  registrar('ServicioSesion', new ServicioSesion())
  await buscar('EstadoAcceso').fijar({ cuentaLigada })
  await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  const login = new ControladorLogin()
  login.cambiar({ usuario: 'administrador', secreto: '2468' })
  await login.enviar()
  expect(buscar('EstadoSesion').tieneSesion).toBe(true)
  expect(avisos.banner?.titulo).toBe(titulo)
})
