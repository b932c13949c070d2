/*
 * Runs a live channel against a real test server whose tokens are nearly expired at birth. It
 * checks that the channel renews the session before connecting, by reading the token out of the
 * address it tried to open.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { CanalSyncVivo } from '#data/sync/CanalSyncVivo'
import { entrarDePrueba } from '#data/sync/pruebas'
import { plataforma } from '#platform/Plataforma'
import { buscar, vaciarRegistro } from '#registry'

// Tokens that are about to expire as soon as they are made.
const servidor = new ServidorNube({ segundosAcceso: 60 })
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

it('comes back with a token that is still good, though nobody says why the line was refused', async () => {
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana' })
  await entrarDePrueba(servidor.url)
  const viejo = buscar('EstadoSesion').token!
  // The error has no 401 in it, so nothing in the refusal points to the token.
  const abrir = vi.spyOn(plataforma().nube, 'abrirCanal').mockRejectedValue(new Error('La nube no contesta'))
  const canal = new CanalSyncVivo()
  canal.iniciar()
  await expect.poll(() => abrir.mock.calls.length).toBe(1)
  // The failed attempt schedules another; stopping cancels it.
  canal.detener()
  const usado = new URL(abrir.mock.calls[0]![0]).searchParams.get('acceso')
  expect(usado).toBe(buscar('EstadoSesion').token)
  expect(usado).not.toBe(viejo)
})
