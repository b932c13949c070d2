/*
 * Checks that pictures saved on this station reach the cloud and that products then name their
 * addresses there. Every test logs in to a ServidorNube started for it, registers its own list and
 * media store, saves files and a product or form that names them, and then looks at the list, the
 * server or the outbox. The stores are registered first, since fotosPorSubir finds them through
 * the registry.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { MediaLocalStore, rutaMedia } from '#data/media/MediaLocalStore'
import { SincronizadorMedia } from '#data/media/SincronizadorMedia'
import * as subida from '#data/media/subirMedio'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { apurarCola } from '#data/sync/cuidarCola'
import { entrarDePrueba } from '#data/sync/pruebas'
import { registrar, vaciarRegistro } from '#registry'
import { EditorArticulo } from './editor/EditorArticulo'
import { ListaArticulos } from './ListaArticulos'
import { ServicioArticulos } from './ServicioArticulos'
import { fotosPorSubir } from './subirFotos'

let servidor: ServidorNube
/**
 * A new SincronizadorMedia for each pass, so that it carries nothing over from the pass before.
 */
const subirFotosPendientes = () => new SincronizadorMedia([fotosPorSubir]).subir()
beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  crearCuenta(servidor.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
})
afterEach(async () => {
  vaciarRegistro()
  await servidor.cerrar()
})

test('a photo taken here goes up once, and its product names it as others can see it', async () => {
  const { base } = await entrarDePrueba(servidor.url)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  await lista.carga
  const foto = new Uint8Array([255, 216, 255, 1, 2, 3])
  await medios.guardarMedioLocal('productos', 'f1', 'jpg', foto)
  const imagenUrl = rutaMedia(medios.entrada('productos', 'f1')!)
  await new ServicioArticulos().crearArticuloLocal({ nombre: 'Café', imagenUrl })

  // The first upload is answered with 503: the product must go on naming the local path.
  servidor.fallar({ ruta: 'POST /v1/medios', veces: 1, estado: 503 })
  await subirFotosPendientes()
  expect(lista.todos[0]?.imagenUrl).toBe(imagenUrl)
  await apurarCola()
  // One pass more than a single upload needs: a repeat must leave the address as it is.
  for (const _ of [1, 2]) await subirFotosPendientes()
  const url = lista.todos[0]?.imagenUrl ?? ''
  expect(new Uint8Array(await (await fetch(url)).arrayBuffer())).toEqual(foto)
  // The station keeps its own copy under the old path and finds it by the new address.
  expect(rutaMedia(medios.copiaDe(url)!)).toBe(imagenUrl)
  const [entrada] = await base.consultar<{ payloadJson: string }>(
    "SELECT payloadJson FROM outbox WHERE op = 'articulo.actualizar'",
  )
  // Only the field that changed goes out, not the whole product.
  expect(JSON.parse(entrada!.payloadJson).filas[0].campos).toEqual({ imagen_url: url })
})

test('a picture in a description goes up like a photo; until then nobody else is told of it', async () => {
  const { base } = await entrarDePrueba(servidor.url)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  await lista.carga
  await medios.guardarMedioLocal('productos', 'd1', 'jpg', new Uint8Array([255, 216, 255]))
  const ruta = rutaMedia(medios.entrada('productos', 'd1')!)
  const descripcion = `<p>Así<img class="ql-image" src="${ruta}" width="80"/></p>`
  // Every description that the outbox would tell others, each once; rows without one drop out
  // through the empty array.
  const dichas = async () => {
    const cola = await base.consultar<{ payloadJson: string }>('SELECT payloadJson FROM outbox')
    const filas = cola.flatMap(({ payloadJson }) => JSON.parse(payloadJson).filas)
    return new Set(filas.flatMap(({ campos }) => campos.descripcion ?? []))
  }
  await new ServicioArticulos().crearArticuloLocal({ nombre: 'Café', descripcion })
  // The local path means nothing elsewhere, so the picture is cut from what is sent.
  expect(await dichas()).toEqual(new Set(['<p>Así</p>']))
  await subirFotosPendientes()
  const subida = lista.todos[0]?.descripcion ?? ''
  // The pattern wants width right after src, so it also proves that the rest of the tag was kept.
  const url = /src="(http[^"]+)" width="80"/.exec(subida)?.[1]
  expect((await fetch(url!)).status).toBe(200)
  // The set must hold the new text alone: no line with the text that lacks the picture is left.
  expect(await dichas()).toEqual(new Set([subida]))
})

test('a photo that the user takes away while it goes up stays away', async () => {
  await entrarDePrueba(servidor.url)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  await lista.carga
  const fotos = ['f1', 'f2']
  for (const id of fotos) await medios.guardarMedioLocal('productos', id, 'jpg', new Uint8Array([255, 216]))
  const [imagenUrl, imagenUrl2] = fotos.map(id => rutaMedia(medios.entrada('productos', id)!))
  const servicio = new ServicioArticulos()
  const cafe = await servicio.crearArticuloLocal({ nombre: 'Café', imagenUrl, imagenUrl2 })
  // The removal happens inside the upload, after fotosPorSubir has already matched both photos
  // with the product.
  const subir = vi.spyOn(subida, 'subirMedio').mockImplementation(async () => {
    await servicio.actualizarArticuloSinConexion(cafe, { imagenUrl2: null })
    return 'a'.repeat(64)
  })
  await subirFotosPendientes()
  subir.mockRestore()
  expect(lista.todos[0]?.imagenUrl).toContain('a'.repeat(64))
  // The change is worked out from the product as it is after the upload; from the earlier copy the
  // removed photo would come back.
  expect(lista.todos[0]?.imagenUrl2).toBeUndefined()
})

test('a form that was open while its photos went up names them as others can see them', async () => {
  await entrarDePrueba(servidor.url)
  const lista = registrar('ListaArticulos', new ListaArticulos())
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  await lista.carga
  const rutas: string[] = []
  for (const [i, id] of ['f1', 'f2', 'd1'].entries()) {
    await medios.guardarMedioLocal('productos', id, 'jpg', new Uint8Array([255, 216, i]))
    rutas.push(rutaMedia(medios.entrada('productos', id)!))
  }
  const [imagenUrl, imagenUrl2, deTexto] = rutas
  const descripcion = `<p>Así<img src="${deTexto}"/></p>`
  const cafe = await new ServicioArticulos().crearArticuloLocal({
    nombre: 'Café',
    imagenUrl,
    imagenUrl2,
    descripcion,
  })
  // The form is opened before the upload and so still holds the local paths.
  const { formulario: f } = new EditorArticulo(cafe)
  await subirFotosPendientes()
  const enviado = lista.todos[0]!
  // Taking out the first photo moves the second to its place.
  f.cambiar('fotos', f.datos.fotos.slice(1))
  f.cambiar('descripcion', f.datos.descripcion.replace('Así', 'Así es'))
  await f.guardar()
  // Without this the comparison below would also pass with local paths on both sides.
  expect(enviado.imagenUrl2).toMatch(/^http/)
  expect(lista.todos[0]).toMatchObject({
    imagenUrl: enviado.imagenUrl2,
    imagenUrl2: undefined,
    descripcion: enviado.descripcion?.replace('Así', 'Así es'),
  })
})

test('a photo that is saved without a line is counted among what waits', async () => {
  const { base } = await entrarDePrueba(servidor.url)
  const medios = registrar('MediaLocalStore', new MediaLocalStore())
  await registrar('ListaArticulos', new ListaArticulos()).carga
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('SincronizadorMedia', new SincronizadorMedia([fotosPorSubir]))
  await medios.guardarMedioLocal('productos', 'f1', 'jpg', new Uint8Array([255, 216]))
  // With the server gone the upload can't get through and has to wait in the outbox.
  await servidor.cerrar()
  const { formulario: f } = new EditorArticulo()
  f.cambiar('nombre', 'Café')
  f.cambiar('precio', '20')
  f.cambiar('fotos', [{ url: rutaMedia(medios.entrada('productos', 'f1')!) }])
  await f.guardar()
  // The line may come after guardar has settled, so the query is repeated until it finds exactly
  // one.
  await vi.waitFor(async () =>
    expect(await base.consultar("SELECT estado FROM outbox WHERE op = 'medio.subir'")).toHaveLength(1),
  )
})
