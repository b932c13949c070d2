/*
 * Tests `SelectorLugar`, and the helpers that read and shorten place texts, against a
 * `ServidorNube` started here. The server serves the whole file, while each test gets a new
 * platform and an empty `elegidos`. `abrir` makes a selector that collects there each place it
 * hands out, so a test can tell a place that was chosen from one that was merely found.
 */
import { afterAll, beforeEach, expect, it } from 'vitest'
import { ServidorNube } from '#cloud/ServidorNube'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { direccionDelMapa, interpretarCoordenadas, type Lugar, recortarEtiqueta } from './lugar'
import { SelectorLugar } from './SelectorLugar'

const servidor = new ServidorNube()
// Awaited before any test is set up, because `beforeEach` needs the address of the running server.
await servidor.escuchar()
afterAll(() => servidor.cerrar())

/**
 * Kept within reach of the tests, which switch the network and the location of the very platform
 * that is installed.
 */
let maquina: Awaited<ReturnType<typeof plataformaDePrueba>>
let elegidos: Lugar[]
beforeEach(async () => {
  maquina = await plataformaDePrueba(undefined, servidor.url)
  instalarPlataforma(maquina)
  elegidos = []
})

/**
 * The options come last and so override the defaults. `cerrar` is what `abrir` of the selector
 * returned, the same function that the components leave to React as a clean-up.
 */
function abrir(opciones: { lugar?: Lugar; conPin?: boolean } = {}) {
  const alElegir = (lugar: Lugar) => void elegidos.push(lugar)
  const selector = new SelectorLugar({
    cerca: 15,
    lejos: 11,
    sinInternet: 'Sin internet',
    alElegir,
    ...opciones,
  })
  return { selector, cerrar: selector.abrir() }
}

// Comma, semicolon and space all separate, and blanks around do no harm. The limits themselves are
// valid, as -90 and 180 show; a first number of 91 is no latitude, and a text with words is a
// name.
it.each([
  ['19.4326, -99.1332', [19.4326, -99.1332]],
  [' 19.4326 -99.1332 ', [19.4326, -99.1332]],
  ['19.4326;-99.1332', [19.4326, -99.1332]],
  ['-90, 180', [-90, 180]],
  ['190.1, 10', undefined],
  ['91, 10', undefined],
  ['calle 5, 12', undefined],
])('reads "%s" as coordinates or as a name', (texto, esperado) => {
  const punto = interpretarCoordenadas(texto)
  expect(punto && [punto.latitud, punto.longitud]).toEqual(esperado)
})

// The limit is 80: that many characters stay whole, while 81 are cut to 77 and an ellipsis, 78 in
// all.
it('cuts a long name for its field, and hands on all of it', () => {
  expect(recortarEtiqueta('a'.repeat(80))).toHaveLength(80)
  expect(recortarEtiqueta('a'.repeat(81))).toBe(`${'a'.repeat(77)}…`)
})

it('chooses the only place of a name when it was asked for, and never by itself', async () => {
  const { selector } = abrir()
  selector.escribir('santiago de queretaro')
  // With `sola` the single match is listed but not chosen; the same search without it chooses.
  // "San Juan" has two matches, so the count of chosen places stays at one.
  await selector.buscar({ sola: true })
  expect([selector.resultados.length, elegidos.length]).toEqual([1, 0])
  await selector.buscar()
  expect(elegidos).toMatchObject([{ etiqueta: 'Santiago de Querétaro, Querétaro', latitud: 20.5888 }])
  selector.escribir('San Juan')
  await selector.buscar()
  expect([selector.resultados.length, elegidos.length]).toEqual([2, 1])
  selector.escribir('Atlántida')
  await selector.buscar()
  expect(selector.mensaje).toBe('Sin resultados. Prueba población o lat, lng')
})

it('who looks again for what he has chosen keeps it, and reads the address of where he is', async () => {
  // 101 characters, more than a field shows uncut. The search must still recognise the place as
  // the one already chosen, and keep the whole name.
  const etiqueta = `Calle ${'Hidalgo '.repeat(12)}`.trim()
  const { selector } = abrir({ lugar: { latitud: 20, longitud: -100, etiqueta } })
  await selector.buscar()
  expect([selector.mensaje, selector.lugar?.etiqueta]).toEqual(['', etiqueta])

  maquina.ubicacion.posicion = { latitud: 20.5888, longitud: -100.3899, precision: 8, ms: Date.now() }
  await selector.ubicar()
  expect(selector.texto).toBe('Mi ubicación · 20.58880, -100.38990')
  // The text names no address, only the device's position, so this search turns the point into the
  // name of what is there.
  await selector.buscar()
  expect([selector.mensaje, selector.texto]).toEqual(['', 'Santiago de Querétaro, Querétaro'])
})

it('shows nothing of a search that was overtaken or whose field is gone', async () => {
  const { selector, cerrar } = abrir()
  selector.escribir('San Juan')
  // Not awaited, so that both searches are under way together. The two matches of "San Juan" must
  // not show, whichever answer comes first.
  const primera = selector.buscar()
  selector.escribir('Mérida')
  const segunda = selector.buscar()
  await Promise.all([primera, segunda])
  expect([selector.resultados.length, elegidos.map(({ etiqueta }) => etiqueta)]).toEqual([
    0,
    ['Mérida, Yucatán'],
  ])
  selector.escribir('Puebla')
  const tercera = selector.buscar()
  // Closed while the answer is still on its way: Puebla must not be added, and the one place from
  // before remains.
  cerrar()
  await tercera
  expect(elegidos).toHaveLength(1)
})

it('shows nothing of what was looked for once the place was chosen elsewhere, and its name instead', async () => {
  const { selector } = abrir()
  selector.escribir('San Juan')
  await selector.buscar()
  // A place from outside that has a name replaces the typed text and clears the list of matches.
  selector.recibir({ latitud: 20.97, longitud: -89.62, etiqueta: 'Mérida, Yucatán' })
  expect([selector.texto, selector.resultados.length]).toEqual(['Mérida, Yucatán', 0])
  selector.escribir('Atlántida')
  await selector.buscar()
  // Dragged there: only a point, and a name that was typed says more.
  selector.recibir({ latitud: 21, longitud: -89, etiqueta: '21.00000, -89.00000' })
  expect([selector.texto, selector.mensaje]).toEqual(['Atlántida', ''])
})

it('does without internet what needs none', async () => {
  const { selector } = abrir()
  maquina.red.cambiar(['ninguna'])
  selector.escribir('Mérida')
  await selector.buscar()
  expect([selector.mensaje, elegidos.length]).toEqual(['Sin internet', 0])
  // Coordinates are read from the text itself, so they are chosen although the network is still
  // off.
  selector.escribir('1.5, 2.5')
  await selector.buscar()
  expect(elegidos).toMatchObject([{ latitud: 1.5, longitud: 2.5, etiqueta: '1.50000, 2.50000' }])
})

it('tells why the device does not know where it is, and takes the last place that it knew', async () => {
  const { selector } = abrir()
  const { ubicacion } = maquina
  const respuestas: string[] = []
  for (const falla of ['apagada', 'negada', 'sinSenal'] as const) {
    ubicacion.fallar(falla)
    await selector.ubicar()
    // The first 30 characters are enough to tell the reasons apart. The third expected text has
    // exactly that length; the other two are shorter, and so are whole messages.
    respuestas.push(selector.mensaje.slice(0, 30))
  }
  expect(respuestas).toEqual([
    'Activa el GPS del dispositivo',
    'Sin permiso de ubicación',
    'El GPS no devolvió coordenadas',
  ])
  // A known position first, then a failure: the selector falls back on that position and shows no
  // message.
  ubicacion.mover({ latitud: 20, longitud: -100, precision: 5, ms: Date.now() })
  ubicacion.fallar('sinSenal')
  await selector.ubicar()
  expect([elegidos[0]?.etiqueta, selector.mensaje]).toEqual(['Mi ubicación · 20.00000, -100.00000', ''])
})

it('moves the place with the map, but keeps its name in the field; without a pin it moves nothing', () => {
  const { selector } = abrir()
  // Stands for a drag. `mover` counts as a move by code and does not cause `alMover`, so the test
  // calls it itself.
  const arrastrar = (latitud: number) => {
    selector.mando.mover({ latitud, longitud: -99 })
    selector.mando.alMover?.()
  }
  // Neither a pin nor a chosen place yet, so there is nothing that the drag could move.
  arrastrar(20)
  expect(elegidos).toEqual([])
  selector.tocar({ latitud: 21, longitud: -99 })
  expect(selector.texto).toBe('21.00000, -99.00000')
  // The map is still where the touch put it, so this must hand out nothing: the list below has two
  // places, not three.
  selector.mando.alMover?.()
  arrastrar(22)
  expect(elegidos.map(({ etiqueta }) => etiqueta)).toEqual(['21.00000, -99.00000', '22.00000, -99.00000'])
  // Typed words outlast a drag in the field, while the place handed out is named by its new
  // coordinates.
  selector.escribir('Casa de Ana')
  arrastrar(23)
  expect([selector.texto, elegidos.at(-1)?.etiqueta]).toEqual(['Casa de Ana', '23.00000, -99.00000'])
  // Taking the place away empties the field too, even of words that were typed.
  selector.recibir(undefined)
  expect(selector.texto).toBe('')
})

// Zoom 12 lies between `lejos` 11 and `cerca` 15; with a pin, a touch moves the centre and leaves
// the zoom alone.
it('stays as near as somebody has it where he touches another place below the pin', () => {
  const { selector } = abrir({ conPin: true })
  selector.mando.mover({ latitud: 20, longitud: -99 }, 12)
  selector.tocar({ latitud: 20.01, longitud: -99 })
  expect(selector.mando.zoom).toBe(12)
})

// A label made of coordinates, with or without "Mi ubicación" before it, holds no address and
// gives an empty text. A real one is kept, without the blank at its end.
it.each([
  ['Av. Juárez 10, Puebla ', 'Av. Juárez 10, Puebla'],
  ['19.04140, -98.20630', ''],
  ['Mi ubicación · 19.04140, -98.20630', ''],
])('of the place “%s” the address is “%s”', (etiqueta, direccion) =>
  expect(direccionDelMapa({ latitud: 19.0414, longitud: -98.2063, etiqueta })).toBe(direccion),
)
