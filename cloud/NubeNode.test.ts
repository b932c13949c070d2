/*
 * Runs the Node client of the cloud against a real local server: first the sign-in through Google,
 * then the live channel. Each test gets a fresh server, and elegir plays the browser, making the
 * requests that a person's choice would cause.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { NubeNode } from '#platform/node/NubeNode'
import { crearCuenta } from './rutasSesion'
import { ServidorNube } from './ServidorNube'

let servidor: ServidorNube
beforeEach(async () => {
  servidor = new ServidorNube({ temple: 'guarda', rarezas: [] })
  await servidor.escuchar()
})
afterEach(() => servidor.cerrar())

/** The user chooses an account on the page that opened, or goes back. */
const elegir = (correo?: string) => async (url: string) => {
  const datos = new URL(url).searchParams
  const pagina = await fetch(url)
  expect(await pagina.text()).toContain('Google simulado')
  const regreso = new URL(datos.get('redirect_uri')!)
  if (correo) {
    // The parameters of the page, state among them, are sent on with the chosen address.
    datos.set('correo', correo)
    await fetch(`${servidor.url}/prueba/google/elegir?${datos}`)
  } else await fetch(`${regreso}?error=access_denied&state=${datos.get('state')}`)
  return true
}

it('learns from Google who somebody is', async () => {
  const nube = new NubeNode(servidor.url, {})
  const identidad = await nube.entrarConGoogle(elegir('ana@x.mx'))
  expect(identidad?.correo).toBe('ana@x.mx')
  expect(await nube.entrarConGoogle(elegir())).toBeUndefined()
  expect(await nube.entrarConGoogle(async () => false)).toBeUndefined()
  const ajena = async (url: string) => {
    const regreso = new URL(url).searchParams.get('redirect_uri')
    // Whatever else asks there, it goes on waiting.
    expect((await fetch(`${regreso}//`)).status).toBe(404)
    // A wrong state must sign nobody in, even though a code comes with it.
    await fetch(`${regreso}?code=x&state=otro`)
    return true
  }
  expect(await nube.entrarConGoogle(ajena)).toBeUndefined()
})

it('hears what the cloud says first, and when the line ends', async () => {
  const nube = new NubeNode(servidor.url, {})
  const { cuenta, negocio } = crearCuenta(servidor.nube, { correo: 'ana@x.mx', negocio: 'Tienda' })
  const { acceso } = servidor.nube.abrirSesion(cuenta, negocio, 'correo', '')
  const direccion = `${servidor.url.replace('http', 'ws')}/v1/sync/vivo?acceso=`
  await expect(nube.abrirCanal(`${direccion}falso`)).rejects.toThrow('401')
  const canal = await nube.abrirCanal(direccion + acceso)
  await canal.enviar('{"tipo":"ping"}')
  // Waiting begins before the change is announced. The family 'otra' isn't the one of this
  // channel, so the server doesn't skip it as the author of the change.
  const dicho = canal.recibir()
  servidor.nube.alCambiar(negocio, 'otra')
  expect(await dicho).toBe('{"tipo":"sync"}')
  const fin = canal.recibir()
  servidor.cortarCanales()
  expect(await fin).toBeUndefined()
  // Asking again after the end must give undefined once more, not wait for ever.
  expect(await canal.recibir()).toBeUndefined()
})
