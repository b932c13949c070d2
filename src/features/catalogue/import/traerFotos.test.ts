/*
 * Runs one import from start to end against a local test database, with the network replaced by a
 * function that notes each request. The switch `conLinea` decides whether that function fails or
 * answers, so the same waiting requests are tried without a line, then with one, then not at all.
 * The products' `imagenUrl` tells at each stage how far the photo got.
 */
import { expect, it, vi } from 'vitest'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { ListaProveedores } from '#features/suppliers/ListaProveedores'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ErrorRed, type SolicitudHttp } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { Progreso } from '#ui/dialogs/Progreso'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { ImportacionProductos } from './ImportacionProductos'
import { leerFilasProductos } from './leerProductos'
import { traerFotos } from './traerFotos'

it('a photo that a file names is kept here; one that can’t be had now comes another time', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('ListaProveedores', new ListaProveedores())
  registrar('MediaLocalStore', new MediaLocalStore())
  const lista = registrar('ListaArticulos', new ListaArticulos())
  // These begin with ff d8 ff, by which the download knows a JPEG; the other two bytes only give
  // it a body to compare.
  const foto = new Uint8Array([255, 216, 255, 1, 2])
  let conLinea = false
  const pedidas: SolicitudHttp[] = []
  vi.spyOn(plataforma().http, 'pedir').mockImplementation(async solicitud => {
    pedidas.push(solicitud)
    if (!conLinea) throw new ErrorRed('sin-red', '')
    // The page comes with status 200 and as image/jpeg, so only its first bytes can show that it
    // is no photo.
    const cuerpo = solicitud.url.endsWith('a.jpg') ? foto : new TextEncoder().encode('<html>')
    return { estado: 200, encabezados: { 'content-type': 'image/jpeg' }, cuerpo }
  })
  const { filas } = await leerFilasProductos([
    ['nombre', 'foto'],
    ['Café', 'https://x.mx/a.jpg'],
    ['Té', 'https://x.mx/no-hay'],
    ['Pan', ''],
  ])
  await new ImportacionProductos().importar(filas, new Progreso(''))
  await traerFotos()
  const fotos = () => lista.todos.map(a => a.imagenUrl)
  expect(fotos()).toEqual(['https://x.mx/a.jpg', 'https://x.mx/no-hay', undefined])

  conLinea = true
  await traerFotos()
  const [cafe = '', te] = fotos()
  expect(te).toBe('https://x.mx/no-hay')
  expect([...(await archivosNegocio().leer(cafe))!]).toEqual([...foto])
  expect(pedidas.every(({ soloPublicas }) => soloPublicas)).toBe(true)
  // Both requests are gone by now, Café's with its photo and Té's because its address gave none,
  // so another round asks for nothing.
  const hasta = pedidas.length
  await traerFotos()
  expect(pedidas).toHaveLength(hasta)

  // The same list once more asks for it no more, also when the cloud has it; a new photo can be taken back.
  const importacion = new ImportacionProductos()
  const medios = buscar('MediaLocalStore')
  const enNube = 'https://nube.mx/1.jpg'
  await medios.anotarEnNube(medios.pendientes('productos')[0]!, enNube)
  // With this address the product's `imagenUrl` no longer contains the photo's id.
  await obtenerServicioArticulos().actualizarArticuloSinConexion(lista.todos[0]!, { imagenUrl: enNube })
  expect(await importacion.importar(filas, new Progreso(''))).toMatchObject({ iguales: 3 })
  const otra = await leerFilasProductos([
    ['nombre', 'foto'],
    ['Café', 'https://x.mx/otra/a.jpg'],
  ])
  await importacion.importar(otra.filas, new Progreso(''))
  await traerFotos()
  expect(fotos()[0]).toContain('media/productos/')
  // Taking it back returns the address from before that import, not the one that the first list
  // named.
  await importacion.deshacerUltima(new Progreso(''))
  expect(fotos()[0]).toBe(enNube)
})
