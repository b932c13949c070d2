/*
 * Tests profile pictures with a cloud server that runs inside the test. A device is imitated by
 * signing in again with new local stores, so one test can be two devices in turn. What is checked
 * is which picture wins: the one chosen here, the one from the cloud or the one from Google.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore, rutaMedia } from '#data/media/MediaLocalStore'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { guardarEnEquipo } from '#data/sync/operaciones'
import { entrarDePrueba } from '#data/sync/pruebas'
import type { RespuestaHttp } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { estrenarFoto, fotoDe, fotosPerfilPorSubir, guardarFotoPropia, traerFoto } from './fotoPerfil'
import { fotosPerfil } from './ListaFotosPerfil'

let nube: ServidorNube
// A new server and account for each test, already listening before `equipo` uses its address.
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
afterEach(() => nube.cerrar())

/**
 * Calling it again acts as another device of the same account. The stores are registered after
 * signing in, and the list of pictures is loaded before the user's number is returned.
 */
async function equipo(): Promise<number> {
  await entrarDePrueba(nube.url)
  registrar('MediaLocalStore', new MediaLocalStore())
  registrar('SincronizadorMedia', new SincronizadorMedia([fotosPerfilPorSubir]))
  await fotosPerfil().carga
  return buscar('EstadoSesion').usuarioActual.idUsuario
}
/**
 * Turned into a plain array to compare with a list of numbers. It throws if there is no picture.
 */
const bytesDe = async (id: number) => [...(await archivosNegocio().leer(rutaMedia(fotoDe(id)!)))!]

it('a picture chosen on one device is on the other, also without internet', async () => {
  const yo = await equipo()
  await guardarFotoPropia(new Uint8Array([1, 2, 3]))
  // The upload goes on after saving has returned. `urlDe` gives an empty string until then, which
  // keeps the wait going.
  const url = await vi.waitUntil(() => fotosPerfil().urlDe(yo))
  const id = fotosPerfil().todos[0]!.idUuid

  expect(await equipo()).toBe(yo)
  // Puts the record straight into the synced table, as if the second device had already received
  // it.
  const json = JSON.stringify({ id, clave: `perfil.foto.${id}`, url })
  await guardarEnEquipo(tx => tx.guardar('sync_hecho', { tabla: 'configuracion', id, json, updatedAt: '' }))
  await traerFoto(yo, fotosPerfil().urlDe(yo))
  expect([fotoDe(yo)?.estado, await bytesDe(yo)]).toEqual(['en_nube', [1, 2, 3]])
  // What was chosen here and hasn't left yet is newer.
  await buscar('MediaLocalStore').guardarMedioLocal('perfil', `usuario${yo}`, 'jpg', new Uint8Array([9]))
  // The address differs from the one before, and still the waiting [9] must not be replaced.
  await traerFoto(yo, `${url}?otra`)
  expect(await bytesDe(yo)).toEqual([9])
})

it('who comes in with Google has the picture that he has there, unless he chose one', async () => {
  const yo = await equipo()
  await guardarFotoPropia(new Uint8Array([7]))
  const deGoogle = await vi.waitUntil(() => fotosPerfil().urlDe(yo))
  await equipo()
  // First the very address that his picture already has, then a different one: [7] has to stay
  // both times.
  await estrenarFoto({ urlGoogle: deGoogle })
  expect(await bytesDe(yo)).toEqual([7])
  await estrenarFoto({ urlGoogle: 'http://127.0.0.1:1/otra' })
  expect(await bytesDe(yo)).toEqual([7])
})

it('Google’s picture, slow to arrive, doesn’t take the place of one that he has chosen meanwhile', async () => {
  const yo = await equipo()
  // A placeholder until the promise's executor, which runs at once, puts the real resolver here.
  let llegar = (_: RespuestaHttp) => {}
  const lenta = new Promise<RespuestaHttp>(listo => {
    llegar = listo
  })
  // Just the first request gets the slow answer; later ones go through as usual.
  const pedir = vi.spyOn(plataforma().http, 'pedir').mockReturnValueOnce(lenta)
  const deGoogle = estrenarFoto({ urlGoogle: 'https://x.mx/google' })
  // The request must have left before he chooses, or the two wouldn't overlap and the test would
  // prove nothing.
  await vi.waitUntil(() => pedir.mock.calls.length)
  await guardarFotoPropia(new Uint8Array([7]))
  // Google's [9] arrives after [7] has been saved, and has to be dropped.
  llegar({ estado: 200, encabezados: {}, cuerpo: new Uint8Array([9]) })
  await deGoogle
  expect(await bytesDe(yo)).toEqual([7])
})
