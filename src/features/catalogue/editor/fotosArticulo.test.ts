// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { plataforma } from '#platform/Plataforma'
import { registrar } from '#registry'
import { elegirFotos } from './fotosArticulo'

it('nobody can save the product while its photos are made ready: the next one would get them', async () => {
  await abrirBaseDePrueba()
  registrar('MediaLocalStore', new MediaLocalStore())
  // One byte each keeps the photos under the size limit, so they are not reduced first.
  vi.spyOn(plataforma().sistema, 'elegirArchivos').mockResolvedValue(
    ['a.jpg', 'b.jpg'].map(nombre => ({ nombre, tipo: 'image/jpeg', bytes: Uint8Array.of(1) })),
  )
  // Notes what was on top of the navigation each time an image was decoded, once per photo.
  const delante: (string | undefined)[] = []
  vi.stubGlobal('createImageBitmap', async () => {
    delante.push(navegador.tope?.tipo)
    return { close() {} }
  })
  expect(await elegirFotos(20)).toHaveLength(2)
  // A dialog covered the form during both photos, so saving was out of reach.
  expect(delante).toEqual(['dialogo', 'dialogo'])
  // Waits, since the dialog may leave the navigation a little after the photos are returned.
  await vi.waitFor(() => expect(navegador.tope).toBeUndefined())
})
