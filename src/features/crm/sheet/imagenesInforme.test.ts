/*
 * Follows one report picture from this device to a real test server and back into the text of the
 * sheet. The picture is kept locally and named in the report by its path; the upload then replaces
 * that path with the cloud address in the saved sheet, while the open editor still holds the path.
 * Saving from the editor again must not undo the replacement.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { entrarDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar, vaciarRegistro } from '#registry'
import { obtenerListaHojas, obtenerMaterialesHoja } from '../ListaHojas'
import { EdicionHoja } from './EdicionHoja'
import { guardarImagenDe, imagenesDeInformesPorSubir } from './imagenesInforme'

let servidor: ServidorNube
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Taller Ana' })
})
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

test('a picture of a report goes up by itself, and whoever writes on meanwhile keeps his text as it is', async () => {
  await entrarDePrueba(servidor.url)
  registrar('MediaLocalStore', new MediaLocalStore())
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const hojas = obtenerListaHojas()
  await Promise.all([hojas.carga, obtenerMaterialesHoja().carga])
  const hoja = await hojas.guardar(hojas.nuevo({ titulo: 'Bomba' }))
  const { f, alCerrar } = new EdicionHoja(hoja)
  const foto = new Uint8Array([255, 216, 255, 1])
  // The picture has to be stored before the text is built, because the text needs the path it
  // returns.
  const ruta = await guardarImagenDe(hoja.idUuid)(foto)
  const informe = (src: string, mas = '') => `<p>Así quedó<img src="${src}"/>${mas}</p>`
  f.cambiar('informe', informe(ruta))
  await f.guardar()

  const subir = () => new SincronizadorMedia([imagenesDeInformesPorSubir]).subir()
  await subir()
  const url = /src="(http[^"]+)"/.exec(hojas.porUuid(hoja.idUuid)!.informe)![1]!
  expect(new Uint8Array(await (await fetch(url)).arrayBuffer())).toEqual(foto)
  // The upload changes the saved sheet, not the text being edited.
  expect(f.datos.informe).toBe(informe(ruta))
  f.cambiar('informe', informe(ruta, ' bien'))
  await f.guardar()
  // The editor saved the local path, yet the sheet has the cloud address along with the new words.
  expect(hojas.porUuid(hoja.idUuid)!.informe).toBe(informe(url, ' bien'))
  // Once uploaded, the picture isn't offered for sending again.
  expect(await imagenesDeInformesPorSubir()).toEqual([])
  alCerrar()
})
