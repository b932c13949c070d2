/*
 * Exercises the search for spare parts against a small stock: part numbers, equivalent codes,
 * sheet data and the vehicles that a part fits. Before each test `surtir` opens a till with the
 * compatibility module, then registers vehicles, sheets, applications and equivalents as one
 * operation. The tests query the shared index through `hallar`, or ask the reader of whole codes
 * and the check behind Enter. Articles are joined to their data and to the expected results by
 * name alone, so the names in `PIEZAS` must stay unique.
 */
import { beforeEach, expect, it } from 'vitest'
import type { DatosFicha } from '#business/article/FichaRefaccion'
import type { ParteOperacion } from '#data/records/Registros'
import { unirPartes } from '#data/records/Registros'
import { registrarOperacion } from '#data/sync/operaciones'
import { idDeAplicacion, idDeEquivalente, obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { cargarCodigos, hallarEntero } from './codigoEntero'
import { seRefiereA } from './coincidencias'
import { losPedidos, obtenerIndiceBusqueda } from './IndiceBusqueda'

type Pieza = [nombre: string, ficha: Partial<DatosFicha>, vehiculos: string[], codigos?: string[]]

/**
 * The keys are what `PIEZAS` refers to. The years bound what may be found: a search for a Tsuru of
 * 2019 must fail because its span ends in 2017.
 */
const VEHICULOS: Record<string, [marca: string, modelo: string, desde: number, hasta: number]> = {
  tsuru: ['NISSAN', 'TSURU III', 1992, 2017],
  versa: ['NISSAN', 'VERSA', 2012, 2019],
  jetta: ['VOLKSWAGEN', 'JETTA A4 / CLASICO', 1999, 2015],
  ft150: ['ITALIKA', 'FT150 / FT150G', 2014, 2026],
  np300: ['NISSAN', 'NP300', 2009, 2015],
  mazda: ['MAZDA', 'MAZDA 3', 2014, 2018],
  rav4: ['TOYOTA', 'RAV4', 2019, 2026],
}

/**
 * Vehicles are written "key:year:position:notes", with the later pieces optional. Some entries
 * clash on purpose: "BP 1234" is an equivalent of the front pad and the own number of the rear
 * one, and "15930" begins with the digits of "GP-1593". The first pad has no vehicle at all and is
 * found for a Tsuru by its name only.
 */
const PIEZAS: Pieza[] = [
  ['Balata delantera Tsuru económica', { marca_pieza: 'WAGNER' }, []],
  ['Balata delantera', { numero_parte: 'GP-1593', oem_principal: 'D1060-1HA0A' }, ['tsuru'], ['BP 1234']],
  ['Balata trasera', { numero_parte: 'BP-1234', marca_pieza: 'BREMBO' }, ['versa', 'jetta']],
  ['Filtro de aceite', { medida_pieza: 'M20' }, ['jetta', 'ft150']],
  ['Filtro de aire', { origen_calidad: 'premium' }, ['tsuru:2008']],
  ['Llanta', { numero_parte: '15930' }, []],
  ['Marcha', {}, ['np300']],
  ['Bobina', {}, ['rav4']],
  ['Horquilla', {}, ['mazda']],
  ['Maza', {}, ['versa::trasera:CON ABS', 'tsuru::delantera']],
]

async function surtir() {
  await abrirCaja({ modulos: { compatibilidad: true }, articulos: PIEZAS.map(([nombre]) => ({ nombre })) })
  const refacciones = obtenerRefacciones()
  await refacciones.cargar()
  const { vehiculos, aplicaciones, equivalentes } = refacciones
  const ids = Object.fromEntries(
    Object.entries(VEHICULOS).map(([clave, [marca, modelo, anioDesde, anioHasta]]) => {
      const vehiculo = vehiculos.nuevo({ marca, modelo, anioDesde, anioHasta })
      return [clave, vehiculo]
    }),
  )
  // Changes are only gathered here and in the loop below; they are registered together at the end,
  // vehicles ahead of the applications that point to them.
  const partes: (ParteOperacion | undefined)[] = Object.values(ids).map(vehiculo =>
    vehiculos.cambio(vehiculo),
  )
  for (const [nombre, ficha, suyos, codigos = []] of PIEZAS) {
    const articulo = buscar('ListaArticulos').todos.find(a => a.nombre === nombre)!
    const idProducto = articulo.idUuid
    // An empty sheet leaves `undefined` in the list, which the `flatMap` at the end drops.
    partes.push(Object.keys(ficha).length ? refacciones.cambioFicha(articulo, ficha) : undefined)
    for (const suyo of suyos) {
      // Defaults stand in for missing pieces, not for empty ones: "tsuru" gets the position
      // "unica", while "versa::trasera:CON ABS" has an empty year, which the next check turns into
      // `undefined`.
      const [clave = '', anio, posicion = 'unica', notas = ''] = suyo.split(':')
      const datos = { idProducto, idVehiculo: ids[clave]!.idUuid, posicion, notas }
      const anioDesde = anio ? Number(anio) : undefined
      // The year stays out of `datos`, so the id is made without it.
      partes.push(aplicaciones.cambio({ idUuid: idDeAplicacion(datos), ...datos, anioDesde }))
    }
    for (const codigo of codigos) {
      const datos = { idProducto, tipo: 'intercambio', marcaReferencia: '', codigo }
      partes.push(equivalentes.cambio({ idUuid: idDeEquivalente(datos), ...datos }))
    }
  }
  await registrarOperacion({
    tipo: 'articulo.actualizar',
    descripcion: '',
    ...unirPartes(partes.flatMap(parte => parte ?? [])),
  })
}

beforeEach(surtir)

const hallar = (consulta: string) =>
  losPedidos(obtenerIndiceBusqueda().buscar(buscar('ListaArticulos').todos, consulta)).map(
    ({ nombre }) => nombre,
  )

it('finds parts by their codes, by the words of customers and by the vehicles that they fit', () => {
  // `Object.entries` visits the whole-number keys 1234 and 1593 first, so the cases don't run in
  // the order written. Where two names are expected, their order is part of the check.
  for (const [consulta, hallados] of Object.entries({
    gp1593: ['Balata delantera'],
    'GP 1593': ['Balata delantera'],
    'gp-15': ['Balata delantera'],
    'd1060 1ha': ['Balata delantera'],
    // The rest is worn off.
    1593: ['Llanta', 'Balata delantera'],
    1234: ['Balata trasera', 'Balata delantera'],
    // Its own number before another maker's.
    'bp-1234': ['Balata trasera', 'Balata delantera'],
    'pastilla tsuru': ['Balata delantera Tsuru económica', 'Balata delantera'],
    'balata tsuru 2004': ['Balata delantera'],
    'balata tsuru 94': ['Balata delantera'],
    'balata para tzuru': ['Balata delantera Tsuru económica', 'Balata delantera'],
    'balata tsuru 2019': [],
    'balata versa 2015': ['Balata trasera'],
    'filtro vw jetta': ['Filtro de aceite'],
    'filtro nissan 2005': [],
    'filtro nissan 2010': ['Filtro de aire'],
    ft150: ['Filtro de aceite'],
    'balata brembo': ['Balata trasera'],
    'marcha np 300': ['Marcha'],
    'bobina rav 4': ['Bobina'],
    'horquilla mazda3 2016': ['Horquilla'],
    'maza versa trasera': ['Maza'],
    'maza versa con abs 2015': ['Maza'],
    'maza versa delantera': [],
  }))
    expect(hallar(consulta), consulta).toEqual(hallados)
})

// The tyre has no vehicles noted, so it is offered as near. The air filter fits the Tsuru from
// 2008 only and the oil filter no Nissan, so 2005 gets nothing. An empty answer is marked "cerca"
// as well.
it('offers what may fit where nobody has noted for which cars it is, and never what is for another one', () => {
  for (const [consulta, hallados] of Object.entries({
    'llanta versa 2015': ['Llanta'],
    'llanta para un vw': ['Llanta'],
    'filtro nissan 2005': [],
    'volante versa': [],
  })) {
    const { articulos, como } = obtenerIndiceBusqueda().buscar(buscar('ListaArticulos').todos, consulta)
    expect([articulos.map(({ nombre }) => nombre), como], consulta).toEqual([hallados, 'cerca'])
  }
})

// The steps build on one another: each changes one kind of record and then searches again, without
// reloading anything.
it('follows sheets, codes and vehicles as they change', async () => {
  const { vehiculos, equivalentes } = obtenerRefacciones()
  expect(hallar('llanta rin15')).toEqual([])
  const llanta = buscar('ListaArticulos').todos.find(({ nombre }) => nombre === 'Llanta')!
  await registrarOperacion({
    tipo: 'articulo.actualizar',
    descripcion: '',
    ...obtenerRefacciones().cambioFicha(llanta, { medida_pieza: 'RIN15' }),
  })
  expect(hallar('llanta rin15')).toEqual(['Llanta'])
  // With the equivalents gone, only the pad whose own number it is still answers to "bp-1234".
  await equivalentes.borrar(equivalentes.todos)
  expect(hallar('bp-1234')).toEqual(['Balata trasera'])
  const versa = vehiculos.todos.find(({ modelo }) => modelo === 'VERSA')!
  // The copy keeps its `idUuid`, to which the applications point, so the rear pad follows the
  // vehicle to its new name and leaves the old one.
  await vehiculos.guardar({ ...versa, modelo: 'TIIDA' }, versa)
  expect([hallar('balata tiida'), hallar('balata versa')]).toEqual([['Balata trasera'], []])
})

it('reads a part number as any other whole code', async () => {
  await cargarCodigos()
  const leer = (codigo: string) => hallarEntero(codigo)?.articulos.map(({ nombre }) => nombre)
  expect(leer('gp1593')).toEqual(['Balata delantera'])
  // The search lists both pads for this code; read as a whole code it means only the one whose own
  // number it is.
  expect(leer('BP1234')).toEqual(['Balata trasera'])
  expect(leer('D10601HA0A')).toEqual(['Balata delantera'])
  // The beginning of a number is no whole code.
  expect(leer('GP15')).toBeUndefined()
  // Half of it and Enter: the only one that was seen.
  const [balata] = hallarEntero('gp1593')!.articulos
  // The same half code is accepted with 1 as the last argument and refused with 2.
  expect([seRefiereA('gp-15', balata!, 1), seRefiereA('gp-15', balata!, 2)]).toEqual([true, false])
})

// "98" is read as 1998, within 1992 to 2017. A make alone is enough, but the Jetta belongs to the
// rear pad, not to this one.
it.each([
  ['balata tsuru 98', true],
  ['balata nissan', true],
  ['balata tsuru 2019', false],
  ['balata jetta', false],
  // He has only said his car.
  ['tsuru 98', false],
])('«%s» and Enter means the brake pad that fits a Tsuru: %s', (escrito, esEsa) => {
  const balata = buscar('ListaArticulos').todos.find(({ nombre }) => nombre === 'Balata delantera')!
  expect(seRefiereA(escrito, balata, 3)).toBe(esEsa)
})
