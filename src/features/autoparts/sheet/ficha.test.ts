/*
 * Tests the sheet of a part from the article editor down to the stored records: saving, edits by
 * two people, refused input, merged articles, families and the texts shown. Articles are made
 * through the editor, so its checks and conversions run as they do for a user. The till is opened
 * anew before each test and its lists are loaded, since the tests read them without waiting.
 */
import { beforeEach, expect, it } from 'vitest'
import type { Articulo } from '#business/article/Articulo'
import { registrarOperacion } from '#data/sync/operaciones'
import { EditorArticulo } from '#features/catalogue/editor/EditorArticulo'
import { obtenerListaTaxonomia } from '#features/catalogue/taxonomy/ListaTaxonomia'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { type DatosFicha, datosDeFicha } from '../DatosFicha'
import { sugerirFamiliaSat } from '../familiasSat'
import { obtenerRefacciones } from '../IndiceRefacciones'
import { revisarTocados } from '../revisarFicha'
import { textoAplicacion, textoMedidasCriticas } from '../textos'
import { crearVariantes, variantesHechas } from './variantesFamilia'

const modulos = {
  compatibilidad: true,
  ubicacion_gavetas: true,
  niveles_precio_cliente: true,
  cascos_cambio: true,
}

beforeEach(async () => {
  await abrirCaja({ modulos })
  await Promise.all([obtenerListaTaxonomia().carga, obtenerRefacciones().cargar()])
})

/**
 * None of these tests adds a vehicle `v` to the catalogue: they look at the link, not at what it
 * points to.
 */
const vehiculo = { idVehiculo: 'v', posicion: 'delantera', notas: 'Con ABS' }

/**
 * Fills in the editor field by field and saves; without `articulo` it makes a new one. A refusal
 * doesn't throw here: it comes back as `falla`, so a test can read either outcome. The price of
 * 100 is there so that tests needn't give one.
 */
async function guardar(datos: Partial<DatosFicha> & { nombre?: string }, articulo?: Articulo) {
  const editor = new EditorArticulo(articulo, { datos: { precio: '100' } }, { completo: true })
  // The casts only satisfy the types: lists, switches and measures pass through the same loop as
  // texts.
  for (const [campo, valor] of Object.entries(datos))
    editor.formulario.cambiar(campo as 'nombre', valor as string)
  const guardado = await editor.formulario.guardar()
  return { guardado, falla: editor.formulario.falla }
}

it('saves an article with its sheet, vehicles and codes, and an empty sheet not at all', async () => {
  const { fichas } = obtenerRefacciones()
  await guardar({ nombre: 'Aceite' })
  // A name and a price alone leave no record of a sheet.
  expect(fichas.todos).toEqual([])
  const { guardado } = await guardar({
    nombre: 'Balata',
    numeroParte: 'gp-1593',
    medidas: { pines: '4', viscosidad: ' 5W-30 ', dientes: '' },
    precioTaller: '1,250',
    requiereCasco: true,
    importeCasco: '300',
    vehiculos: [vehiculo],
    codigosPieza: [{ tipo: 'oem', marcaReferencia: 'NISSAN', codigo: 'D1060-1HA0A' }],
  })
  const balata = guardado!
  const refacciones = obtenerRefacciones()
  // What is typed is put in order on saving: `gp-1593` in capitals, `'4'` as a number, the spaces
  // around `5W-30` gone. Origin and conversion factor were not given and come out with their
  // defaults.
  expect(refacciones.fichaDe(balata)).toMatchObject({
    numero_parte: 'GP-1593',
    especificaciones_tecnicas: { pines: 4, viscosidad: '5W-30' },
    origen_calidad: 'aftermarket',
    factor_conversion: 1,
  })
  // Amounts return to the form with two decimals and no separator: `1,250` reads `1250.00`.
  expect(datosDeFicha(balata)).toMatchObject({ precioTaller: '1250.00', importeCasco: '300.00' })
  expect(refacciones.aplicacionesDe(balata)).toMatchObject([vehiculo])

  // Somebody else fills in what this user doesn't touch.
  const editor = new EditorArticulo(balata, undefined, { completo: true })
  const vista = refacciones.fichaDe(balata)!
  // Written after the editor was opened, so the editor's picture of the sheet is older than this
  // `X1`. Saving the whole sheet from it would wipe `X1` out.
  await fichas.guardar({ ...vista, oem_principal: 'X1' }, vista)
  editor.formulario.cambiar('marcaPieza', 'wagner')
  editor.formulario.cambiar('vehiculos', [])
  await editor.formulario.guardar()
  expect(refacciones.fichaDe(balata)).toMatchObject({ oem_principal: 'X1', marca_pieza: 'WAGNER' })
  expect(refacciones.aplicacionesDe(balata)).toEqual([])
  // Emptying the vehicles leaves the codes alone: the one saved above is still there.
  expect(refacciones.equivalentesDe(balata)).toHaveLength(1)
})

it('keeps what another till has written since of a part that had no sheet', async () => {
  const balata = (await guardar({ nombre: 'Balata' })).guardado!
  // Opened while the part has no sheet, so the editor has no earlier record to compare with when
  // it saves.
  const { formulario } = new EditorArticulo(balata, undefined, { completo: true })
  const refacciones = obtenerRefacciones()
  // Only builds the change; the next line records it, as if it came from elsewhere. Both sides
  // then write a first sheet for the same part, and both fields must survive.
  const deOtra = refacciones.cambioFicha(balata, { numero_parte: 'GP-1593' })!
  await registrarOperacion({ tipo: 'articulo.actualizar', descripcion: '', ...deOtra })
  formulario.cambiar('marcaPieza', 'wagner')
  await formulario.guardar()
  expect(refacciones.fichaDe(balata)).toMatchObject({ numero_parte: 'GP-1593', marca_pieza: 'WAGNER' })
})

it('saves no part that asks for the old one without saying for how much', async () => {
  const pedida = { nombre: 'Alternador', requiereCasco: true }
  // The fault is put at the missing amount, not at the switch that asks for it.
  expect((await guardar(pedida)).falla).toMatchObject({ campo: 'importeCasco' })
  // The same rule for an article saved before, where the amount is a field that the user never
  // touched.
  const { guardado } = await guardar({ nombre: 'Alternador' })
  const { formulario } = new EditorArticulo(guardado, undefined, { completo: true })
  formulario.cambiar('requiereCasco', true)
  await formulario.guardar()
  // The switch could only be framed: why, the user reads at the amount.
  expect(formulario.falla).toMatchObject({ campo: 'importeCasco' })
})

it('tells in a dialog of the sheet only what was typed there', async () => {
  const { guardado } = await guardar({ nombre: 'Balata', numeroParte: 'GP-1593', marcaPieza: 'FRITEC' })
  // Still to be filled in, in the form below the dialog.
  const vistos = { ...datosDeFicha(guardado!), requiereCasco: true }
  // The switch already stood without its amount when the dialog opened, so a valid warranty of 30
  // days gives no fault; 1.5 days is a fault of what was typed.
  expect(revisarTocados({ ...vistos, diasGarantia: '30' }, vistos)).toBeUndefined()
  expect(revisarTocados({ ...vistos, diasGarantia: '1.5' }, vistos)?.campo).toBe('diasGarantia')
  // The same number became another part by its maker, and is the same part by it again.
  const gates = { ...vistos, marcaPieza: 'GATES' }
  // Only the maker differs between the two, yet the number is reported, since the pair of both
  // identifies a part. No article is passed, so the saved «Balata» counts as another one.
  expect(revisarTocados(vistos, gates)?.campo).toBe('numeroParte')
})

it('refuses the number of another part of the same maker, until that one is deleted', async () => {
  const { guardado } = await guardar({ nombre: 'Balata', numeroParte: 'GP-1593', marcaPieza: 'FRITEC' })
  // A space for the hyphen, small letters and a trailing space: still the same number of the same
  // maker.
  const otra = { nombre: 'Otra', numeroParte: 'gp 1593', marcaPieza: 'fritec ' }
  const { falla } = await guardar(otra)
  expect(falla).toMatchObject({ campo: 'numeroParte' })
  expect(falla!.mensaje).toContain('«Balata»')
  // Another maker may use the same number.
  expect((await guardar({ ...otra, marcaPieza: 'GATES' })).falla).toBeUndefined()
  expect((await guardar({ factorConversion: '0' }, guardado)).falla?.campo).toBe('factorConversion')
  await buscar('ServicioArticulos').ocultarArticulos([guardado!])
  expect((await guardar(otra)).falla).toBeUndefined()
})

it('keeps what is known of a part whose two records become one', async () => {
  const { guardado: queda } = await guardar({ nombre: 'Balata' })
  const { guardado: sobra } = await guardar({ nombre: 'Balata 2', numeroParte: 'B1', vehiculos: [vehiculo] })
  // The article that stays had no sheet, so its number and vehicle can only come from the one that
  // goes.
  await buscar('ServicioArticulos').unirArticulos([{ queda: queda!, sobra: sobra!, datos: queda! }])
  expect(datosDeFicha(queda!)).toMatchObject({ numeroParte: 'B1', vehiculos: [vehiculo] })
})

it('makes a family in one go, or nothing of it', async () => {
  // The base fits one vehicle twice, front and rear, with different notes.
  const { guardado } = await guardar({
    nombre: 'Amortiguador',
    numeroParte: 'A1',
    precioTaller: '90',
    vehiculos: [vehiculo, { ...vehiculo, posicion: 'trasera', notas: 'Reforzado' }],
  })
  const base = guardado!
  const refacciones = obtenerRefacciones()
  const [izquierda, derecha] = await crearVariantes(base, 'posicion', ['izquierda', 'derecha'], true)
  expect([izquierda!.nombre, derecha!.nombre]).toEqual(['Amortiguador (IZQUIERDA)', 'Amortiguador (DERECHA)'])
  expect(refacciones.fichaDe(derecha!)).toMatchObject({
    numero_parte: 'A1-DER',
    posicion_pieza: 'derecha',
    id_producto_padre: base.idUuid,
  })
  expect(datosDeFicha(derecha!).precioTaller).toBe('90.00')
  // The two links have become one at the variant's own side. The exact array proves that there is
  // no second; the notes of both are looked for in the one left.
  expect(refacciones.aplicacionesDe(derecha!)).toEqual([
    expect.objectContaining({
      idVehiculo: 'v',
      posicion: 'derecha',
      notas: expect.stringMatching('Con ABS'),
    }),
  ])
  expect(refacciones.aplicacionesDe(derecha!)[0]!.notas).toContain('Reforzado')
  // Sorted because the order of the set is of no concern here.
  expect([...variantesHechas(base, 'posicion')].sort()).toEqual(['derecha', 'izquierda'])
  const cuantos = () => buscar('ListaArticulos').todos.length
  const habia = cuantos()
  // `trasera` would be free, but `derecha` exists with the number A1-DER. The count below shows
  // that not even the free one was made.
  await expect(crearVariantes(base, 'posicion', ['trasera', 'derecha'], true)).rejects.toThrow('A1-DER')
  expect(cuantos()).toBe(habia)
})

// Capitals, accents and plurals still find their family. `Toledo` contains `led` and must not pass
// for a lamp, so the last one has no suggestion.
it.each([
  ['BATERÍA 12 placas', '26111701'],
  ['Disco de clutch', '25172900'],
  ['Bomba de agua', '25172000'],
  ['Tira LEDs', '25171700'],
  ['Tapete Toledo', undefined],
])('invoices call %s %s', (nombre, clave) => {
  expect(sugerirFamiliaSat(nombre)?.claveProdServ).toBe(clave)
})

it('tells what a part fits and measures in a line', () => {
  expect(textoAplicacion({ ...vehiculo, anioDesde: 1992, anioHasta: 2017 })).toBe(
    '1992-2017 · Delantera · Con ABS',
  )
  // The position `unica` adds nothing to the line, so without years and notes it stays empty.
  expect(textoAplicacion({ ...vehiculo, posicion: 'unica', notas: '' })).toBe('')
  // With one end of the years only that one is shown, and a position outside the vocabulary is
  // shown as it stands.
  expect(textoAplicacion({ ...vehiculo, anioHasta: 2001, posicion: 'rara', notas: '' })).toBe('2001 · rara')
  const ficha = obtenerRefacciones().fichas.nuevo({
    especificaciones_tecnicas: { pines: 4, amperaje_cca: 600, otra: 'x' },
  })
  // Known measures get their unit; an unknown one is its value followed by its key.
  expect(textoMedidasCriticas(ficha)).toBe('4 pines · 600 CCA · x otra')
})
