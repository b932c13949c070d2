/*
 * Runs the picture store on a test platform: one instance saves, a second reads back, so only what
 * reached files and preferences counts. Odd indexes are then written straight to the preferences
 * for the constructor to read.
 */
import { expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { archivosNegocio } from './archivosNegocio'
import { huellaBytes } from './huellaBytes'
import { MediaLocalStore, rutaMedia } from './MediaLocalStore'

const bytes = (...valores: number[]) => Uint8Array.from(valores)

it('keeps one logo, whatever kind of picture it is, also after a restart', async () => {
  instalarPlataforma(await plataformaDePrueba())
  const archivos = archivosNegocio()
  const medios = new MediaLocalStore()
  await medios.guardarMedioLocal('logo', 'negocio', 'jpg', bytes(1))
  await medios.guardarMedioLocal('productos', '12-B/7_0', 'webp', bytes(2))
  await medios.guardarMedioLocal('logo', 'negocio', 'png', bytes(3))

  const luego = new MediaLocalStore()
  const [logo, foto] = [luego.entrada('logo', 'negocio')!, luego.entrada('productos', '12-B/7_0')!]
  // The slash of "12-B/7_0" becomes an underscore in the file name alone; the entry is still found
  // by its unchanged id.
  expect([logo, foto].map(rutaMedia)).toEqual(['media/logo/negocio.png', 'media/productos/12-B_7_0.webp'])
  expect([...(await archivos.leer(rutaMedia(logo)))!]).toEqual([3])
  // The jpg had another path than the png, so it is deleted once the new index is stored.
  expect((await archivos.listar('media/logo')).map(({ nombre }) => nombre)).toEqual(['negocio.png'])
})

// Bad JSON, a lone object and unusable items yield no entry. " LOGO " is trimmed and lowercased, a
// missing state counts as "local", and of two entries for one picture the last wins.
it.each<[string, string | undefined]>([
  ['{no', undefined],
  ['{"categoria":"logo"}', undefined],
  ['[7,{"categoria":"otra","id_recurso":"negocio","ruta_relativa":"a"},{"categoria":"logo"}]', undefined],
  ['[{"categoria":" LOGO ","id_recurso":"negocio","ruta_relativa":"logo/negocio.png"}]', 'local'],
  [
    '[{"categoria":"logo","id_recurso":"negocio","ruta_relativa":"a"},' +
      '{"categoria":"logo","id_recurso":"negocio","ruta_relativa":"b","estado":"en_nube"}]',
    'en_nube',
  ],
])('reads what is sound of the stored index %s', async (indice, estado) => {
  instalarPlataforma(await plataformaDePrueba())
  await plataforma().preferencias.guardar('media.indice_v1', indice)
  expect(new MediaLocalStore().entrada('logo', 'negocio')?.estado).toBe(estado)
})

it.each([
  [[], '0_0'],
  [[10], '1_181'],
  [[65], '1_1171'],
])('has the fingerprint of %j', (valores, huella) => expect(huellaBytes(bytes(...valores))).toBe(huella))
