/*
 * Runs one product's link through a series of answers from a mocked http.pedir, and reads the
 * resulting state from the list each time. The order of the calls matters: ListaLinks remembers
 * for the whole module when a page last answered, and each check passes on the ultimoOk of the one
 * before. At the end the address is replaced, which makes the stored result void.
 */
import { expect, test, vi } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { perfilDeRol } from '#nav/access/PerfilAcceso'
import { RolActual } from '#nav/access/RolActual'
import { fijarLugares } from '#nav/routes/lugares'
import { navegador } from '#nav/routes/navegador'
import { fallaDeRed } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import { buscar, registrar } from '#registry'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { estadosLink } from './estadosLink'
import { obtenerListaLinks } from './ListaLinks'

test('a page that is gone is told until the product has another one', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('EstadoPestanasVentas', {} as never)
  registrar('RolActual', new RolActual()).fijarPerfil(perfilDeRol('ADMINISTRADOR'))
  registrar('ListaArticulos', new ListaArticulos())
  const servicio = obtenerServicioArticulos()
  const cafe = await servicio.crearArticuloLocal({ nombre: 'Café', urlWeb: 'x.mx/cafe' })
  // This address must not become a link: each expectation below sees one entry, that of the
  // coffee.
  await servicio.crearArticuloLocal({ nombre: 'Té', urlWeb: 'javascript:alert(1)' })
  const lista = obtenerListaLinks()
  // links joins the products with the stored results, so both lists have to be there first.
  await Promise.all([lista.carga, buscar('ListaArticulos').carga])
  const pedir = vi.spyOn(plataforma().http, 'pedir')
  const verificar = async (estado: number) => {
    // 0 stands for no answer at all: the request fails with sin-red instead of giving a status.
    if (estado) pedir.mockResolvedValue({ estado, encabezados: {}, cuerpo: new Uint8Array() })
    else pedir.mockRejectedValue(fallaDeRed('sin-red'))
    // Read from the list anew each time, so that the ultimoOk saved by the last check goes along.
    await lista.verificar(lista.links[0]!)
    return lista.links.map(link => [link.url, link.estado])
  }
  // Nobody answers: it may be the line, until another page does.
  expect(await verificar(0)).toEqual([['https://x.mx/cafe', 'NO_VERIFICABLE']])
  expect(await verificar(200)).toEqual([['https://x.mx/cafe', 'OK']])
  // The same failure as at first, but a page answered within the last ten minutes, so the fault is
  // taken to be the site's.
  expect(await verificar(0)).toEqual([['https://x.mx/cafe', 'ROTO']])
  plataforma().sinRedLocal = true
  expect(await verificar(0)).toEqual([['https://x.mx/cafe', 'NO_VERIFICABLE']])
  // The page answers but refuses: neither working nor gone.
  expect(await verificar(403)).toEqual([['https://x.mx/cafe', 'NO_VERIFICABLE']])
  expect(await verificar(404)).toEqual([['https://x.mx/cafe', 'ROTO']])
  // Only the 200 set it; the failures after that have kept it.
  expect(lista.links[0]!.ultimoOk).toBeInstanceOf(Date)
  expect(pedir).toHaveBeenLastCalledWith(expect.objectContaining({ soloPublicas: true }))
  // Whoever wants to put it right pastes another one at once.
  fijarLugares([{ ruta: '/agregar-articulo', pagina: async () => ({ default: () => null }) }])
  const corregir = estadosLink.acciones(lista.links[0]!).find(({ etiqueta }) => etiqueta === 'Corregir link')
  // Not awaited: the query has to be on the current page as soon as the action has been started.
  void corregir?.alPresionar?.()
  expect(navegador.pagina?.consulta).toEqual({ id: cafe.idUuid, ajuste: 'urlWeb' })
  await servicio.actualizarArticuloSinConexion(buscar('ListaArticulos').porUuid(cafe.idUuid)!, {
    urlWeb: 'https://x.mx/otra',
  })
  // The stored result is for the old address, so deArticulo treats the new one as not looked at.
  expect(lista.links.map(link => [link.url, link.estado])).toEqual([['https://x.mx/otra', 'PENDIENTE']])
})
