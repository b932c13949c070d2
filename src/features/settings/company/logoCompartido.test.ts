/*
 * Takes a business logo from one device through a ServidorNube started for each test and on to a
 * second device. Both devices live in this one process: each call of equipo() registers new
 * services, and code that looks them up in the registry then acts for the latest device. The first
 * test follows upload, announcement and fetch in turn, and the second holds back an HTTP answer so
 * that a local choice overtakes it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore, rutaMedia } from '#data/media/MediaLocalStore'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import type { ConfiguracionNegocio } from '#features/settings/ConfiguracionNegocio'
import type { RespuestaHttp } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { logoPorSubir, traerLogo } from './logoCompartido'

let nube: ServidorNube
/**
 * One upload pass with logoPorSubir as its only source, so nothing but the logo can be sent.
 */
const subirLogoPendiente = () => new SincronizadorMedia([logoPorSubir]).subir()
beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
afterEach(() => nube.cerrar())

/**
 * Replaces the services of the device before it. The mocked fijar records what would be announced
 * to other devices.
 */
async function equipo() {
  await entrarDePrueba(nube.url)
  registrar('PreferenciasApp', new PreferenciasApp())
  const fijar = vi.fn<ConfiguracionNegocio['fijar']>(async () => {})
  registrar('ConfiguracionNegocio', { fijar } as Partial<ConfiguracionNegocio> as ConfiguracionNegocio)
  return { medios: registrar('MediaLocalStore', new MediaLocalStore()), fijar }
}

it('brings a logo from one device to the other, which keeps it for when there is no internet', async () => {
  const logo = new Uint8Array([137, 80, 78, 71])
  const uno = await equipo()
  await uno.medios.guardarMedioLocal('logo', 'negocio', 'png', logo)
  await subirLogoPendiente()
  // A second pass must find nothing pending, or fijar would be called twice.
  await subirLogoPendiente()
  expect(uno.fijar).toHaveBeenCalledTimes(1)
  const [clave, valor] = uno.fijar.mock.calls[0]!
  expect([clave, valor.url]).toEqual(['logo', buscar('PreferenciasApp').empresaLogoUrl])

  const otro = await equipo()
  await traerLogo(valor)
  const entrada = otro.medios.entrada('logo', 'negocio')!
  expect(entrada.estado).toBe('en_nube')
  expect([...(await archivosNegocio().leer(rutaMedia(entrada)))!]).toEqual([...logo])
  expect(buscar('PreferenciasApp').empresaLogoUrl).toBe(valor.url)

  const nuevo = new Uint8Array([1, 2, 3])
  await otro.medios.guardarMedioLocal('logo', 'negocio', 'png', nuevo)
  // The unsent choice must survive another address that arrives from the cloud.
  await traerLogo({ url: `${nube.url}/v1/medios/imagen/otro` })
  expect(otro.medios.entrada('logo', 'negocio')!.estado).toBe('pendiente_nube')
})

it('never puts a logo that was slow to arrive in the place of one chosen meanwhile', async () => {
  const { medios } = await equipo()
  const url = `${nube.url}/logo.png`
  // Gets its real value at once, since a Promise runs its executor during construction.
  let llegar = (_: RespuestaHttp) => {}
  vi.spyOn(plataforma().http, 'pedir').mockReturnValueOnce(
    new Promise(listo => {
      llegar = listo
    }),
  )
  const viejo = traerLogo({ url })
  // The order is the point here: fetch begun, new logo saved, and only then the old answer
  // released.
  await medios.guardarMedioLocal('logo', 'negocio', 'png', new Uint8Array([1, 2, 3]))
  llegar({ estado: 200, encabezados: {}, cuerpo: new Uint8Array([9]) })
  await viejo
  const entrada = medios.entrada('logo', 'negocio')!
  expect([entrada.estado, [...(await archivosNegocio().leer(rutaMedia(entrada)))!]]).toEqual([
    'pendiente_nube',
    [1, 2, 3],
  ])
})
