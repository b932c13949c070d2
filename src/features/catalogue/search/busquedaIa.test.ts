/*
 * Tests the two helps that a search gets from the cloud: learnt synonyms and photos. The first
 * tests need no answer from it, as they hand over the words or the JSON themselves; the last three
 * sign in to a ServidorNube on this machine and cut its line where a test needs that. Synonyms are
 * state of the module that buscarEscrito reads, so they are cleared after each test.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { claveUsuarioEmpresa } from '#data/session/claveUsuario'
import { entrarDePrueba } from '#data/sync/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { ListaArticulos } from '../ListaArticulos'
import { buscarEscrito } from './buscarEscrito'
import { buscarPorImagen, leerResultadoBusquedaImagen } from './buscarPorImagen'
import { losPedidos } from './IndiceBusqueda'
import { leerSinonimos, ServicioSinonimosBusqueda } from './ServicioSinonimosBusqueda'
import { aprenderSinonimos } from './sinonimos'

afterEach(() => aprenderSinonimos([]))

const hallados = (texto: string) => losPedidos(buscarEscrito(texto)).map(({ nombre }) => nombre)

it('what the shop has learnt to call its goods finds them, also where that was sought before', async () => {
  await abrirCaja({
    articulos: [{ nombre: 'Refresco de cola 600 ml' }, { nombre: 'Papel higiénico 4 rollos' }],
  })
  // Sought once before anything is learnt, so that an answer remembered from here would show up
  // below as a stale one.
  expect(hallados('chesco')).toEqual([])
  expect(hallados('papel del baño fino')).toEqual([])
  aprenderSinonimos([
    ['chesco', 'refresco'],
    ['papel higiénico', 'papel del baño fino'],
  ])
  expect(hallados('chesco')).toEqual(['Refresco de cola 600 ml'])
  expect(hallados('papel del baño fino')).toEqual(['Papel higiénico 4 rollos'])
  // Learning replaces the whole list, so an empty one forgets what was there.
  aprenderSinonimos([])
  expect(hallados('chesco')).toEqual([])
})

it('what was learnt of one word makes no two of its own the same', async () => {
  await abrirCaja({ articulos: [{ nombre: 'Coca 600 ml' }, { nombre: 'Pepsi 600 ml' }] })
  const clave = `app.busqueda.sinonimos_ia.${claveUsuarioEmpresa()}`
  // Has to be stored before the service is made, which takes up what the device remembers under
  // this key of user and business.
  await plataforma().preferencias.guardar(clave, '{"chesco": ["coca", "pepsi"]}')
  const sinonimos = new ServicioSinonimosBusqueda()
  expect(hallados('chesco').sort()).toEqual(['Coca 600 ml', 'Pepsi 600 ml'])
  // The words work one way: "chesco" leads to both drinks, but "pepsi" doesn't lead on to "coca"
  // through it.
  expect(hallados('pepsi')).toEqual(['Pepsi 600 ml'])
  sinonimos.alCerrar()
})

// Keys are trimmed and put in lower case, so " Café " and "café" are one, and the later list wins.
// Words come out sorted; a value that is no list, an empty list and an empty key give nothing.
it.each([
  [{ ' Café ': ['NESCAFE', 'nescafe', ' '], café: ['cafecito'] }, [['café', ['cafecito']]]],
  [{ b: ['z', 'a'], a: 'x', c: [], '': ['y'] }, [['b', ['a', 'z']]]],
  [undefined, []],
])('reads the words %j', (json, leidos) => expect([...leerSinonimos(json)]).toEqual(leidos))

it('a photo finds only products that are here, each with how alike it is and which of its photos is', async () => {
  const { articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Balata', imagenUrl2: 'dos.jpg' },
      { nombre: 'Filtro', imagenUrl: 'uno.jpg' },
      { nombre: 'Bujía', sku: 'BUJ-1' },
      { nombre: 'Clavo de 2"', sku: '' },
    ],
  })
  // One row for each way to a product: uuid, number, SKU, and name whatever its capitals. The last
  // two rows fit nothing and drop out.
  const { coincidencias, nota } = leerResultadoBusquedaImagen({
    articulos: [
      { id: articulo('Balata').idUuid, similitud: 0.876, slotCoincidente: 2 },
      { idArticulo: articulo('Filtro').idArticulo, similitud: '1.2', slotCoincidente: 3 },
      { idArticulo: 815, sku: 'BUJ-1', similitud: 0.5 },
      { idArticulo: 816, sku: '', nombreArticulo: 'CLAVO DE 2"', similitud: 0.4 },
      { id: 'otro' },
      7,
    ],
    indexados: 40,
    pendientes: 3,
    totalFotos: 43,
  })
  // 0.876 rounds to 88 and 1.2 is held at 100. Filtro has no third photo, so its first one stands
  // in.
  expect(coincidencias.map(({ articulo: { nombre }, ...resto }) => [nombre, resto])).toEqual([
    ['Balata', { porcentaje: 88, imagen: 'dos.jpg' }],
    ['Filtro', { porcentaje: 100, imagen: 'uno.jpg' }],
    ['Bujía', { porcentaje: 50, imagen: undefined }],
    ['Clavo de 2"', { porcentaje: 40, imagen: undefined }],
  ])
  expect(nota).toContain('40 de 43 fotos')
  expect(leerResultadoBusquedaImagen('<html>')).toEqual({ coincidencias: [], nota: '' })
})

let servidor: ServidorNube
// Hooks at the top level run for the tests above too, so each one gets a new server and account.
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes' })
})
afterEach(() => servidor.cerrar())

it('the cloud makes synonyms, and this device remembers them without it', async () => {
  await entrarDePrueba(servidor.url)
  const sinonimos = new ServicioSinonimosBusqueda()
  // The second call comes while the first is still at work, and ends with undefined instead of
  // asking twice.
  const [hechos, otra] = await Promise.all([sinonimos.generar(0), sinonimos.generar(0)])
  expect(hechos).toEqual({ motor: 'gemini', nombreMotor: 'Gemini', mensaje: 'Se guardaron 3 sinónimo(s).' })
  expect(otra).toBeUndefined()
  expect(sinonimos.resumen).toBe('2 términos | 3 sinónimos aprendidos')
  sinonimos.alCerrar()
  // With the line cut, the new service can have its words only from what the first one stored
  // here.
  servidor.fallar({ respuesta: 'cortada' })
  expect(new ServicioSinonimosBusqueda().porTermino.get('chesco')).toEqual(['refresco', 'soda'])
})

it('synonyms that were made count as made, though the line is gone before they come down', async () => {
  await entrarDePrueba(servidor.url)
  const sinonimos = new ServicioSinonimosBusqueda()
  // Only the reading back fails; the request that makes the synonyms still gets through.
  servidor.fallar({ ruta: 'GET /v1/articulos/aprendizaje-busqueda', respuesta: 'cortada' })
  expect(await sinonimos.generar(0)).toMatchObject({ mensaje: 'Se guardaron 3 sinónimo(s).' })
})

it('a photo goes to the cloud as a file', async () => {
  await entrarDePrueba(servidor.url)
  // buscarPorImagen waits for this list to load before it reads the answer, so one must be
  // registered.
  registrar('ListaArticulos', new ListaArticulos())
  const foto = { nombre: 'pieza.jpg', tipo: 'image/jpeg', bytes: Uint8Array.of(255, 216) }
  expect((await buscarPorImagen(foto)).nota).toContain('40 de 43 fotos')
})
