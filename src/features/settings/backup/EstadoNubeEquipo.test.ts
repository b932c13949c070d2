/*
 * Follows one EstadoNubeEquipo through the answers a cloud may give, against a ServidorNube that
 * really listens. Single responses are replaced by nube.fallar, after which the texts and the
 * offer to restore are read from the state. The steps build on each other: each leaves the level,
 * the role of main device and the line as the next one needs them.
 */
import { runInAction } from 'mobx'
import { afterEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { AlmacenInstalacion } from '#data/cloud/AlmacenInstalacion'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { EstadoNubeEquipo } from './EstadoNubeEquipo'

const nube = new ServidorNube()
afterEach(() => nube.cerrar())

it('tells what is known of the last backup, and lets nobody but the owner put it back', async () => {
  await nube.escuchar()
  nube.nube.nivel = 'ligera'
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana', nombre: 'Ana' })
  await entrarDePrueba(nube.url)
  registrar('AlmacenInstalacion', new AlmacenInstalacion())
  registrar('ConfiguracionNegocio', { carga: Promise.resolve(), valorDe: () => undefined } as never)
  const monitor = registrar('MonitorConexion', new MonitorConexion())
  const estado = new EstadoNubeEquipo()
  /** What the user reads after he has asked for one. */
  const respaldar = async () => {
    // Notices are entries on the navigation stack, so the text of the newest is found in the
    // arguments of its last entry.
    await estado.respaldar()
    return navegador.pila.at(-1)?.argumentos
  }
  const dice = async (falla?: number) => {
    if (falla) nube.fallar({ ruta: 'GET /v1/respaldo-ligero', veces: 1, estado: falla, cuerpo: {} })
    await estado.refrescar()
    return estado.estadoRespaldo
  }
  // The constructor starts a refresh that nobody can await, hence the polling.
  await expect.poll(() => estado.estadoRespaldo).toBe('Sin Respaldos Lite aún')
  await expect.poll(() => estado.espacio).toBe('Activo en tu negocio')
  // Covers the ends of textoEspacio: 'suspendido' is neither pending nor active, 'Activo' counts
  // in any case of letters, and with no service listed the device's own key is enough.
  for (const [servicios, espacio] of [
    [[{ servicio: 'storage', estado: 'suspendido' }], 'Revisa tu conexión o vuelve a intentar'],
    [[{ servicio: 'storage', estado: 'Activo' }], 'Activo en tu negocio'],
    [[], 'Espacio de este equipo listo'],
  ] as const) {
    nube.fallar({ ruta: 'GET /v1/servicios', veces: 1, estado: 200, cuerpo: { servicios } })
    await estado.refrescar()
    // refrescar doesn't wait for the storage part, so its text may come later.
    await expect.poll(() => estado.espacio).toBe(espacio)
  }
  expect([await dice(400), estado.ofreceRestaurar]).toEqual([
    'No se pudo consultar el último respaldo',
    false,
  ])
  // A 400 leaves this device the main one with nothing to restore. A 409 says that another device
  // is, and then restoring is offered, as it leads to asking for the change.
  expect([await dice(409), estado.ofreceRestaurar]).toEqual([
    'Solo el equipo principal puede respaldar',
    true,
  ])
  nube.fallar({ ruta: 'GET /v1/nube/nivel', veces: 1, estado: 503, cuerpo: {} })
  await estado.refrescar()
  expect(estado.etiqueta).toContain('La nube no contesta')
  runInAction(() => {
    monitor.enLinea = true
  })
  await expect.poll(() => estado.etiqueta).toBe('Nube Lite (Plancito)')
  await dice(409)
  // Made the main one by mail meanwhile, it isn't sent there again.
  const avisos = navegador.pila.length
  const restaurar = estado.restaurar()
  // The question comes up while restaurar is still waiting, so it is awaited on the stack and
  // answered with no, which ends restaurar without touching anything.
  const pregunta = await vi.waitUntil(() => navegador.pila.length > avisos && navegador.tope)
  expect(estado.esPrincipal).toBe(true)
  navegador.cerrarEntrada(pregunta, false)
  await restaurar
  expect(await respaldar()).toContain('cifrado en Arcaweb')
  // With the upload refused, the backup exists only on this device and the notice must say so.
  vi.spyOn(buscar('AlmacenInstalacion'), 'subir').mockResolvedValue(false)
  expect(await respaldar()).toContain('no llegó a la nube')
  buscar('RolActual').fijarRol('VENDEDOR')
  expect(estado.ofreceRestaurar).toBe(false)
})
