import { expect, it, vi } from 'vitest'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { guardarClaveCuentaLocal, verificarClaveCuenta } from '#data/session/claveCuenta'
import { EstadoAcceso } from '#data/session/EstadoAcceso'
import { EstadoBloqueo } from '#data/session/EstadoBloqueo'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { ServicioSesion } from '#data/session/ServicioSesion'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba, entrarDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { avisos } from '#ui/dialogs/avisos'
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

it.each([
  ['the owner', 'ana@x.mx', true],
  ['an employee', 'cris@x.mx', false],
])('%s who forgot the PIN of this till chooses another: %j', async (_, correo, puede) => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  const datos = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' }
  const { negocio } = crearCuenta(servidor.nube, datos)
  const { cuenta } = crearCuenta(servidor.nube, { ...datos, correo: 'cris@x.mx' })
  servidor.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  await entrarDePrueba(servidor.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  buscar('ServicioSesion').bloquear()

  const login = new ControladorLogin()
  await login.olvideMiPin()
  login.cambiar({ usuario: correo, secreto: 'secreta123' })
  const entrada = login.enviar()
  const pregunta = () => navegador.pila.find(({ esPagina }) => !esPagina)
  if (puede) navegador.cerrarEntrada(await vi.waitUntil(pregunta, 20_000), '1357')
  // To its end: what it still stores would land on the device of the next test.
  await entrada
  if (!puede) expect(avisos.banner?.mensaje).toContain('Solo el dueño')
  expect(await verificarClaveCuenta(puede ? '1357' : '2468')).toBe(true)
  await servidor.cerrar()
})
