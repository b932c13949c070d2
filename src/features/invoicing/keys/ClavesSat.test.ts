/*
 * Runs ClavesSat, BusquedaClave and CatalogoSatNube against a real local ServidorNube, whose
 * answers are replaced by failures for a given route and number of times. The order of the steps
 * matters, as each failure is meant for the request that follows it. The last test needs no
 * server: it only checks how pasted text is read.
 */
import { expect, it } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { MonitorConexion } from '#data/sync/MonitorConexion'
import { entrarDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { CatalogoSatNube } from '../settings/CatalogoSatNube'
import { BusquedaClave } from './BusquedaClave'
import { ClavesSat, claveDeTexto } from './ClavesSat'

it('a key that the catalogue lacked is looked up again once that is updated', async () => {
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' })
  await entrarDePrueba(nube.url)
  registrar('MonitorConexion', new MonitorConexion()).enLinea = true
  const claves = registrar('ClavesSat', new ClavesSat())
  // Only the first request gets this 404. A second one would be answered properly and give
  // "Pieza", so the repeated "no vigente" below shows that the lack was remembered.
  nube.fallar({ ruta: 'GET /v1/sat/clave-unidad/H87', veces: 1, estado: 404, cuerpo: {} })
  const nombre = async () => {
    await claves.preguntar('unidad', 'H87')
    return claves.nombreDe('unidad', 'H87')
  }
  expect([await nombre(), await nombre()]).toEqual(['no vigente', 'no vigente'])
  const catalogo = new CatalogoSatNube()
  await catalogo.actualizar()
  expect(catalogo.falla).toBe('')
  // The name can come back only if the update made ClavesSat forget its missing keys; otherwise
  // preguntar would return without a request.
  expect(await nombre()).toBe('Pieza')

  // An update that worked isn't reported as failed just because reading the state afterwards
  // fails.
  nube.fallar({ ruta: 'GET /v1/sat/estado-catalogo', veces: 1, estado: 500, cuerpo: {} })
  await catalogo.actualizar()
  expect(catalogo.falla).toBe('')

  // A failure doesn't take away what is known.
  const { titulo } = catalogo
  nube.fallar({ ruta: 'POST /v1/sat/actualizar-catalogo', veces: 1, estado: 403, cuerpo: {} })
  await catalogo.actualizar()
  expect(catalogo.titulo).toBe(titulo)
  expect(catalogo.detalle).toBe(catalogo.falla)
  expect(catalogo.falla).not.toBe('')

  await catalogo.consultar()
  expect(catalogo.detalle).toContain('se actualiza solo el día 1 de cada mes')
  // Nobody here knows the day that the cloud doesn't name.
  nube.fallar({ ruta: 'GET /v1/sat/estado-catalogo', veces: 1, estado: 200, cuerpo: { autoUpdate: true } })
  await catalogo.consultar()
  expect(catalogo.detalle).toContain('se actualiza solo cada mes')
  await nube.cerrar()
})

it('says that the cloud could not look up keys, and finds without it those that were used', async () => {
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' })
  await entrarDePrueba(nube.url)
  const claves = registrar('ClavesSat', new ClavesSat())
  const [martillo] = await claves.buscar('prodServ', 'martillo')
  // Stores the key on the device, which is what the search falls back on once the cloud fails.
  await claves.recordar('prodServ', [martillo!])
  // One search asks for at most two texts, the whole and its first word, so nine failures outlast
  // both searches below.
  nube.fallar({ ruta: 'GET /v1/sat/clave-prod-serv', veces: 9, estado: 500, cuerpo: {} })
  const busqueda = new BusquedaClave('prodServ')
  const buscar = async (texto: string) => {
    await busqueda.buscar(texto)
    return [busqueda.claves, busqueda.falla !== '']
  }
  expect(await buscar('refresco')).toEqual([[], true])
  // The whole name fits no stored key, but its first word, "Martillo", does. As something was
  // found, the cloud's failure isn't raised.
  expect(await buscar('Martillo de uña 16 oz')).toEqual([[expect.objectContaining(martillo)], false])
  nube.sinFallas()
  // With the cloud answering again, finding nothing is an empty result and no failure, and the
  // earlier message is gone.
  expect(await buscar('xyz')).toEqual([[], false])
  await nube.cerrar()
})

// Only a key followed by a spaced dash is cut out, and its case is kept: "h87". "PAPA" isn't eight
// digits and "CAJA" has no dash, so both texts stay whole.
it.each([
  ['prodServ', '43211500 - Computadoras', '43211500'],
  ['unidad', 'h87 — Pieza', 'h87'],
  ['prodServ', 'PAPA - FRITA', 'PAPA - FRITA'],
  ['unidad', 'CAJA', 'CAJA'],
] as const)('as a key of %s "%s" means "%s"', (catalogo, texto, clave) => {
  expect(claveDeTexto(catalogo, texto)).toBe(clave)
})
