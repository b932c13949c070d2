/*
 * Checks how urlImagenArticulo turns a stored picture reference into an address on the server the
 * business uses now, and which references it leaves as they are.
 */
import { afterEach, expect, it } from 'vitest'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { fijarUrlNegocio, urlImagenArticulo } from './urls'

/**
 * Exactly the 64 hex digits that ID_IMAGEN asks for; slice(1) leaves 63, which is no picture's id.
 */
const ID = 'a1'.repeat(32)
const AQUI = `https://celda2.mx/v1/medios/imagen/${ID}`

// The address of the business is module state in urls.ts and would otherwise outlive the test.
afterEach(() => fijarUrlNegocio())

// Where the third value is undefined, the reference must come back unchanged.
it.each([
  ['the address of before the business moved', `https://api.mx/v1/medios/imagen/${ID}`, AQUI],
  ['an older way to it', `https://celda2.mx/articulos/imagen-storage/${ID}`, AQUI],
  ['a link to the storage', `https://archivos.mx/storage/api/share/${ID}/foto.jpg`, AQUI],
  ['its name alone', ID, AQUI],
  ['a path', '/fotos/1.jpg', 'https://celda2.mx/fotos/1.jpg'],
  ['a shorter name', `https://archivos.mx/storage/api/share/${ID.slice(1)}`, undefined],
  ['a page of somebody else', `https://otra.mx/v1/medios/imagen/${ID}`, undefined],
])('a picture told by %s is found where the business is now', async (_, referencia, url) => {
  const plataforma = await plataformaDePrueba()
  Object.assign(plataforma.nube.direcciones, {
    api: 'https://api.mx',
    storage: 'https://archivos.mx/storage',
  })
  instalarPlataforma(plataforma)
  fijarUrlNegocio('https://celda2.mx')
  expect(urlImagenArticulo(referencia)).toBe(url ?? referencia)
})
