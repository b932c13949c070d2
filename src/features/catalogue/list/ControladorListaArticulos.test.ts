import { beforeEach, expect, test, vi } from 'vitest'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { ListaArticulos } from '../ListaArticulos'
import { obtenerServicioArticulos } from '../ServicioArticulos'
import { obtenerBusquedasRecientes } from '../search/BusquedasRecientes'
import { type ControladorListaArticulos, obtenerListaArticulos } from './ControladorListaArticulos'

let lista: ControladorListaArticulos

beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  await registrar('ListaArticulos', new ListaArticulos()).carga
  const oferta = { idEtiqueta: 7, nombreEtiqueta: 'Oferta', idGrupoEtiqueta: 1, nombreGrupo: 'Promo' }
  const servicio = obtenerServicioArticulos()
  await servicio.crearArticuloLocal({ nombre: 'Martillo', precioVenta: 80, nombreDepartamento: 'Ferretería' })
  await servicio.crearArticuloLocal(
    { nombre: 'Refresco', precioVenta: 20, etiquetas: [oferta] },
    { deltaStock: 5 },
  )
  await servicio.crearArticuloLocal({ nombre: 'Martillo de bola', precioVenta: 600 }, { deltaStock: 2 })
  lista = obtenerListaArticulos()
})

const nombres = () => lista.visibles.map(a => a.nombre)
const filtros = () => lista.filtrosActivos.map(f => f.etiqueta)

test('filters work together, and each can be taken away', () => {
  expect(nombres()).toEqual(['Martillo de bola', 'Refresco', 'Martillo'])
  lista.fijarFiltroStock('agotados')
  lista.fijarDepartamento('ferretería')
  expect(nombres()).toEqual(['Martillo'])
  expect(filtros()).toEqual(['Agotados', 'Depto: ferretería'])
  lista.filtrosActivos[0]!.quitar()
  lista.ciclarRangoPrecio()
  expect([nombres(), filtros()]).toEqual([['Martillo'], ['Precio: 0-100', 'Depto: ferretería']])
  lista.limpiarFiltros()
  expect([nombres().length, filtros()]).toEqual([3, []])
})

test('a search ranks by relevance and drops the tags of before', () => {
  lista.alternarEtiqueta(lista.catalogo[1]!.etiquetas[0]!)
  expect(filtros()).toEqual(['Promo: Oferta'])
  lista.buscarTexto('martillo')
  expect([nombres(), lista.ordenEfectivo, filtros()]).toEqual([
    ['Martillo', 'Martillo de bola'],
    'relevancia',
    ['Búsqueda: martillo'],
  ])
  expect(obtenerBusquedasRecientes().textos).toEqual(['martillo'])
})

test('typing searches by itself, and suggests when it pauses', () => {
  vi.useFakeTimers()
  lista.escribir('mar')
  expect(nombres()).toHaveLength(3)
  vi.advanceTimersByTime(40)
  expect([nombres(), lista.sugerencias.sugerencias]).toEqual([['Martillo de bola', 'Martillo'], []])
  vi.advanceTimersByTime(110)
  expect(lista.sugerencias.sugerencias).toContain('martillo')
  vi.useRealTimers()
})

test('pages follow what is left of the list', async () => {
  const servicio = obtenerServicioArticulos()
  for (let i = 0; i < 50; i++) await servicio.crearArticuloLocal({ nombre: `Clavo ${i}`, precioVenta: 1 })
  lista.irAPagina(9)
  expect([lista.paginaActual, lista.paginas, lista.enPagina.length]).toEqual([2, 2, 3])
  lista.buscarTexto('refresco')
  expect([lista.paginaActual, lista.enPagina.length]).toEqual([1, 1])
  lista.cambiarTamanoPagina(75)
  expect(lista.tamanoPagina).toBe(50)
  lista.cambiarTamanoPagina(200)
  lista.limpiarFiltros()
  expect(lista.paginas).toBe(1)
})

test('the preview shows a product that the list has', () => {
  lista.elegir(lista.visibles[1]!)
  expect(lista.elegido?.nombre).toBe('Refresco')
  lista.buscarTexto('martillo')
  expect(lista.elegido?.nombre).toBe('Martillo')
})

test('deletes what is ticked, once the user has said yes and may do so', async () => {
  lista.fijarModo('eliminar')
  lista.marcas.alternar(lista.visibles[0]!)
  expect(lista.marcas.pagina).toBe('parte')
  lista.marcas.alternarPagina()
  expect([lista.marcas.pagina, lista.marcas.uuids.size]).toEqual(['todo', 3])

  buscar('RolActual').fijarRol('VENDEDOR')
  void lista.marcas.eliminar()
  await vi.waitFor(() => expect(navegador.tope?.nombre).toBe('aviso'))
  navegador.cerrarEntrada(navegador.tope!)
  expect(lista.visibles).toHaveLength(3)

  buscar('RolActual').fijarRol('ADMINISTRADOR')
  const fin = lista.marcas.eliminar()
  await vi.waitFor(() => expect(navegador.tope).toBeDefined())
  navegador.cerrarEntrada(navegador.tope!, true)
  await fin
  expect([lista.visibles.length, lista.marcas.uuids.size, lista.paginas]).toEqual([0, 0, 1])
})
