/*
 * Plays two devices in one process: files are added and told of as on the first, then looked at as
 * on a second one by making the list of local files seem empty. `deOtros` gives what is shared but
 * not held here, so it stays empty while the device has the files itself. One test goes through a
 * running cloud server, the others make do with the test database.
 */
import { expect, test, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import type { AdjuntoComun } from '#data/media/AdjuntoComun'
import { adjuntosPorSubir } from '#data/media/Adjuntos'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import { abrirBaseDePrueba, entrarDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { abrirDeNube } from '#ui/files/abrirDeNube'
import { compartirPapeles, cuidarPapeles, papelesDe } from './papeles'

const foto = { nombre: 'a.jpg', tipo: 'image/jpeg', bytes: new Uint8Array([1]) }
const nota = { nombre: 'nota.pdf', tipo: 'application/pdf', bytes: new Uint8Array([2]) }

test.each(['flota_unidad', 'flota_servicio', 'flota_hoja'] as const)(
  'another device sees the photos and papers of a %s',
  async de => {
    await abrirBaseDePrueba()
    const propios = papelesDe(de, 'x')
    await propios.agregar(foto, 'Golpe')
    await propios.agregar(nota)
    await compartirPapeles()
    // What the device holds itself isn't listed a second time as somebody else's.
    expect(propios.deOtros).toEqual([])
    // The same business, on a device that holds none of these files.
    registrar('ListaAdjuntos', { cargada: true, por: () => [] } as never)
    // Nothing has been uploaded here, so `imagen` is empty. `papel` carries a file name only for
    // what isn't a photo.
    expect(propios.deOtros).toMatchObject([
      { registro: 'x', leyenda: 'Golpe', papel: '', imagen: '' },
      { registro: 'x', leyenda: '', papel: 'nota.pdf', imagen: '' },
    ])
  },
)

test('a paper that one device puts into the cloud opens on another, under its name', async () => {
  const servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  await entrarDePrueba(servidor.url)
  const papeles = papelesDe('flota_servicio', 'x')
  await papeles.agregar(nota)
  // Uploading comes before sharing, so that the shared entry carries the token by which the other
  // device fetches the file.
  await new SincronizadorMedia([adjuntosPorSubir]).subir()
  await compartirPapeles()
  registrar('ListaAdjuntos', { cargada: true, por: () => [] } as never)
  const [{ imagen: token, papel }] = papeles.deOtros as [AdjuntoComun]
  const vistos: unknown[] = []
  // Takes the viewer's place and notes the bytes and the name it was given.
  registrar('VisorPdf', async (bytes, nombre) => void vistos.push([...bytes], nombre))
  expect(await abrirDeNube({ token, nombre: papel, esImagen: false })).toBe(true)
  expect(vistos).toEqual([[...nota.bytes], 'nota.pdf'])
  // A token the cloud doesn't know ends in false, not in an exception.
  expect(await abrirDeNube({ token: 'otro', nombre: papel, esImagen: false })).toBe(false)
  await servidor.cerrar()
})

test('what is taken away at once is left on no device', async () => {
  await abrirBaseDePrueba()
  // Must run before the changes below, since no call here shares them by hand.
  cuidarPapeles()
  const papeles = papelesDe('flota_servicio', 'x')
  await papeles.quitar(await papeles.agregar(nota))
  const { idUuid } = await papeles.agregar(foto)
  const vistos = () => {
    const deOtro = papelesDe('flota_servicio', 'x')
    // The getter is replaced on this instance alone; `papeles` goes on seeing its own files.
    vi.spyOn(deOtro, 'todos', 'get').mockReturnValue([])
    return deOtro.deOtros.map(uno => uno.idUuid)
  }
  // They are told of in the order in which they came.
  await vi.waitUntil(() => vistos().includes(idUuid))
  expect(vistos()).toEqual([idUuid])
})

test('what another device takes away is gone on the one that held it, too', async () => {
  const { plataforma } = await abrirBaseDePrueba()
  const papeles = papelesDe('flota_servicio', 'x')
  const [factura, otra] = [
    await papeles.agregar(nota, 'Factura', 'NOTA_SERVICIO'),
    await papeles.agregar(foto),
  ]
  await compartirPapeles()
  cuidarPapeles()
  const deOtro = papelesDe('flota_servicio', 'x')
  // Only while its own files seem gone does this instance list the shared entries; the real getter
  // is back before the removal.
  const propios = vi.spyOn(deOtro, 'todos', 'get').mockReturnValue([])
  const [comun] = deOtro.deOtros
  expect(comun).toMatchObject({ leyenda: 'Factura', clase: 'NOTA_SERVICIO', papel: 'nota.pdf' })
  propios.mockRestore()
  await deOtro.quitarDeOtro(comun!)
  await vi.waitUntil(() => papeles.todos.length < 2)
  expect(papeles.todos).toEqual([otra])
  // The file may leave the disk later than its entry leaves the list, hence a second wait.
  await vi.waitUntil(async () => !(await plataforma.archivos.existe(factura.ruta)))
  // It isn't told of once more.
  await compartirPapeles()
  expect(papeles.deOtros).toEqual([])
})
