import { expect, it, vi } from 'vitest'
import { archivosNegocio } from '#data/media/archivosNegocio'
import { CopiasImagenes } from '#data/media/CopiasImagenes'
import { MediaLocalStore } from '#data/media/MediaLocalStore'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { ErrorRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { copiarFotos } from './copiarFotos'
import { ListaArticulos } from './ListaArticulos'
import { obtenerServicioArticulos } from './ServicioArticulos'

it('photos that another till took are here without a line, until no product has them', async () => {
  await abrirBaseDePrueba()
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('MediaLocalStore', new MediaLocalStore())
  registrar('MonitorConexion', { enLinea: true } as never)
  await registrar('ListaArticulos', new ListaArticulos()).carga
  let copias = registrar('CopiasImagenes', new CopiasImagenes())
  const url = (nombre: string) => `https://nube.mx/${nombre}.jpg`
  const pedir = vi.spyOn(plataforma().http, 'pedir').mockImplementation(async solicitud => {
    if (solicitud.url === url('Té')) throw new ErrorRed('otra', '')
    return { estado: 200, encabezados: {}, cuerpo: Uint8Array.of(7) }
  })
  const [cafe] = await obtenerServicioArticulos().crearArticulosLocales(
    ['Café', 'Té', 'Pan'].map(nombre => ({
      nombre,
      imagenUrl: nombre === 'Pan' ? 'media/pan.jpg' : url(nombre),
    })),
  )
  await copiarFotos()
  await copiarFotos()
  expect(pedir.mock.calls.map(([solicitud]) => solicitud.url)).toEqual([url('Café'), url('Té')])

  copias = registrar('CopiasImagenes', new CopiasImagenes())
  await copias.carga
  const copia = copias.copiaDe(url('Café'))!
  expect([...(await archivosNegocio().leer(copia))!]).toEqual([7])
  await obtenerServicioArticulos().actualizarArticuloSinConexion(
    buscar('ListaArticulos').porUuid(cafe!.idUuid)!,
    {
      imagenUrl: null,
    },
  )
  await copiarFotos()
  expect([copias.copiaDe(url('Café')), await archivosNegocio().existe(copia)]).toEqual([undefined, false])
})
