/*
 * Prints whole days with pdfDiaUnidad and reads the text of the pages back. The cases differ in
 * what the day has: a sheet or none, failures, points in the phone's diary, a cleared span, an
 * assignment alone. Drawing fails by default, so the paper has to come out without its map; the
 * last test hands back a picture to check the layout.
 */
import { expect, test, vi } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { dibujarEnHilo } from '#business/paper/enHilo'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { leerPdf } from '#features/documents/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar, registrar } from '#registry'
import { ajustesMonitoreo } from '../AjustesMonitoreo'
import { diaLocal } from '../diaLocal'
import { obtenerListaAsignaciones } from '../ListaAsignaciones'
import { ListaFallos, obtenerListaFallos, obtenerListaHojasDia } from '../ListaHojasDia'
import { obtenerListaUnidades } from '../ListaUnidades'
import { diarioGps } from '../tracking/DiarioGps'
import type { PedidoMapa } from './mapaEnHilo'
import { pdfDiaUnidad } from './pdfDiaUnidad'

// Drawing the streets takes a browser, and not an old one.
vi.mock(import('#business/paper/enHilo'), async original => ({
  ...(await original()),
  dibujarEnHilo: vi.fn(async () => {
    // Makes imagenRecorrido reject once it has a way to draw, which pdfDiaUnidad has to survive.
    throw new Error('OffscreenCanvas is not defined')
  }),
}))

/** All that a paper reads of one is how large it is. */
const jpegDe = ({ ancho, alto }: PedidoMapa) =>
  Uint8Array.of(0xff, 0xd8, 0xff, 0xc0, 0, 11, 8, alto >> 8, alto & 255, ancho >> 8, ancho & 255, 1, 1, 17, 0)

test('a day that nobody opened a sheet for claims nothing about oil and odometer', async () => {
  await abrirCaja()
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const dia = diaLocal()
  // Leaving hoja out is the same as a day without a sheet, so one helper serves both halves of the
  // test.
  const textos = async (hoja?: Parameters<typeof pdfDiaUnidad>[0]['hoja']) =>
    (await leerPdf(await pdfDiaUnidad({ unidad, dia, hoja }))).map(({ texto }) => texto).join(' ')
  const sin = await textos()
  expect(sin).toContain('SIN HOJA')
  expect(sin).not.toMatch(/Aceite|Odómetro/)
  // This sheet is never saved: the paper prints the object that it is given.
  const con = await textos(hojas.nuevo({ unidad: unidad.idUuid, dia, odometroKm: 84_210, aceiteOk: true }))
  expect(con).toMatch(/84,210.*Aceite OK: Sí/)
})

test('what broke that day stands on it, also where nobody has looked at the failures yet', async () => {
  await abrirCaja()
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const [dia, chofer] = [diaLocal(), obtenerListaUsuarios().yo]
  const hoja = await hojas.guardar(hojas.nuevo({ unidad: unidad.idUuid, dia, chofer }))
  await obtenerListaFallos().reportar(hoja, { titulo: 'Frenos', descripcion: 'Rechinan', severidad: 'ALTA' })
  // Puts a fresh list in place of the one that took the report, so the failure shows just if
  // pdfDiaUnidad waits for the list to load.
  registrar('ListaFallos', new ListaFallos())
  const textos = (await leerPdf(await pdfDiaUnidad({ unidad, dia, hoja }))).map(({ texto }) => texto)
  // Checks the label in place of the stored 'ALTA', and title and description joined in one entry.
  expect(textos.join(' ')).toContain('[Alta] Frenos: Rechinan')
})

test('on a phone without a network it shows the way that its driver sees there, and nothing that was cleared', async () => {
  await abrirCaja()
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const [dia, chofer, ahora] = [diaLocal(), obtenerListaUsuarios().yo, Date.now()]
  const hoja = await hojas.guardar(hojas.nuevo({ unidad: unidad.idUuid, dia, chofer }))
  // Two points a millisecond apart and 0.01 degrees, about 1.1 km, to the north. They go to the
  // diary alone, and the sheet's driver is the one who wrote them.
  for (const paso of [0, 1])
    await diarioGps.anotar(chofer, {
      ms: ahora + paso,
      estado: 'capturado',
      motivo: '',
      latitud: 19 + paso / 100,
      longitud: -99,
      exactitud: 5,
      kmh: 30,
    })
  const texto = async () =>
    (await leerPdf(await pdfDiaUnidad({ unidad, dia, hoja }))).map(({ texto }) => texto).join(' ')
  expect(await texto()).toContain('GPS: 2 pts')

  // Nobody is followed on it now: what was cleared lies there still.
  const permiso = { constancia: 'Autorizó Ana' } as Permiso<'acc.flota.limpiar_gps'>
  // The span takes in both moments, ahora and ahora + 1. With no points left the paper drops the
  // whole part with km, consumption and GPS.
  await ajustesMonitoreo().limpiar(chofer, { dia, desde: ahora, hasta: ahora + 1 }, permiso)
  expect(await texto()).not.toContain('GPS:')
})

test('it has the way up to now, not only what the page had when it last looked', async () => {
  await abrirCaja()
  const [unidades, asignaciones] = [obtenerListaUnidades(), obtenerListaAsignaciones()]
  await Promise.all([unidades.carga, asignaciones.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const [dia, chofer] = [diaLocal(), obtenerListaUsuarios().yo]
  // An assignment and no sheet, so pdfDiaUnidad goes through recorridoUnidad, which is not handed
  // the diary's points as an argument.
  await asignaciones.asignar(unidad.idUuid, chofer, dia)
  for (const paso of [0, 1]) {
    const lugar = { latitud: 19 + paso / 100, longitud: -99, exactitud: 5, kmh: 30 }
    await diarioGps.anotar(chofer, { ...lugar, ms: Date.now() + paso, estado: 'capturado', motivo: '' })
  }
  const textos = (await leerPdf(await pdfDiaUnidad({ unidad, dia }))).map(({ texto }) => texto)
  // The flag s lets the pattern run over line breaks. Both must be there: the count, and the
  // sentence that stands in for the map.
  expect(textos.join(' ')).toMatch(/GPS: 2 pts.*Hay 2 puntos GPS, pero este equipo no pudo dibujar el mapa/s)
})

// Zero failures leave the map the most room and twelve the least; in each case the picture has to
// give way so that the paper stays on one page.
test.each([0, 4, 12])('it is one page with its map and %i failures', async cuantos => {
  vi.stubGlobal('Worker', class {})
  // Answers with a picture of just the size asked for, so the layout meets the proportion that
  // pdfDiaUnidad worked out.
  vi.mocked(dibujarEnHilo).mockImplementation(async (_, pedido) => jpegDe(pedido as PedidoMapa))
  await abrirCaja()
  // A long address makes the head of the paper taller, as the repeated remarks below do with the
  // sheet's data.
  await buscar('PreferenciasApp').cambiar({
    empresaNombre: 'Materiales Ruiz',
    empresaDireccion: 'Av. Hidalgo 1200, Col. Centro, León, Guanajuato, C. P. 37000',
    empresaTelefono: '4771234567',
  })
  const [unidades, hojas] = [obtenerListaUnidades(), obtenerListaHojasDia()]
  await Promise.all([unidades.carga, hojas.carga])
  const unidad = await unidades.guardar(unidades.nuevo({ nombre: 'Van' }))
  const [dia, chofer] = [diaLocal(), obtenerListaUsuarios().yo]
  const observaciones = 'Sale con la caja llena y vuelve por la tarde a cargar otra vez. '.repeat(3)
  const hoja = await hojas.guardar(hojas.nuevo({ unidad: unidad.idUuid, dia, chofer, observaciones }))
  // The line break checks that a description in two lines still leaves the paper on one page.
  const descripcion = 'Rechinan al bajar con carga\nEn frío no'
  for (let i = 0; i < cuantos; i++)
    await obtenerListaFallos().reportar(hoja, { titulo: `Frenos ${i}`, descripcion, severidad: 'ALTA' })
  for (const paso of [0, 1, 2]) {
    const lugar = { latitud: 19 + paso / 300, longitud: -99, exactitud: 5, kmh: 30 }
    await diarioGps.anotar(chofer, { ...lugar, ms: Date.now() + paso, estado: 'capturado', motivo: '' })
  }
  const paginas = await leerPdf(await pdfDiaUnidad({ unidad, dia, hoja }))
  // The legend is printed only together with a map, so this proves that the picture was used
  // before the pages are counted.
  expect(paginas[0]!.texto).toContain('Verde = inicio')
  expect(paginas).toHaveLength(1)
})
