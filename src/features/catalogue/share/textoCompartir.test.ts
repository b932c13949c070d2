/*
 * Checks what a customer reads about a product, as a chat message and as lines under a photo. The
 * message cases go from a product through its display data to the final text, with settings that
 * show or hide the optional parts. Line breaking is tried with a plain letter count in place of
 * real font widths, and the drawing with a fake canvas that records what is written.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { leerArticuloJson } from '#business/article/Articulo'
import { fijarConVentas } from '#business/document/conVentas'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { fotoConDatos, partirEnRenglones } from './fotoConDatos'
import { datosParaCompartir, textoCompartir } from './textoCompartir'

// The fake canvas is global and would otherwise leak into later tests.
afterEach(() => vi.unstubAllGlobals())

const jamon = leerArticuloJson({
  nombre: ' Jamón ',
  sku: 'JAM',
  descripcion: '<p>De <b>pavo</b></p>',
  unidadMedida: 'KG',
  stock: 2.5,
})

// The third row asks for everything, yet a service shows no availability, and the empty code and
// description leave no blank lines.
test.each([
  [jamon, false, '*Jamón*\n_SKU: JAM_\n*Precio: $1,250.50/kg*'],
  [jamon, true, '*Jamón*\n_SKU: JAM_\n*Precio: $1,250.50/kg*\nDe pavo\n*Disponible:* 2.5 kg'],
  [{ ...jamon, sku: '', descripcion: '', esServicio: true }, true, '*Jamón*\n*Precio: $1,250.50/kg*'],
])('a customer reads what the shop wants to tell', (articulo, todo, texto) => {
  const opciones = { compartirMostrarDescripcion: todo, compartirMostrarDisponibilidad: todo }
  expect(textoCompartir(datosParaCompartir(articulo, 1250.5, opciones))).toBe(texto)
})

test('nobody is promised what is put aside for somebody else', async () => {
  await abrirBaseDePrueba()
  const taladro = { ...jamon, idUuid: 'taladro', stock: 3, unidadMedida: 'PIEZA' }
  const disponible = (cantidad: number) => {
    const lineas = [{ articulo: 'taladro', variante: '', cantidad }]
    const apartado = { idUuid: 'a', sucursal: '', lineas, para: () => 'Ana' }
    // One reservation stands in for all, and it is replaced on each call, so the two quantities
    // don't add up.
    fijarConVentas([{ reservas: { cargar: async () => {}, todas: () => [apartado] } }])
    const opciones = { compartirMostrarDescripcion: false, compartirMostrarDisponibilidad: true }
    return datosParaCompartir(taladro, 900, opciones).disponible
  }
  // Of 3 in stock, 1 put aside leaves 2; 4 put aside would leave -1, which is shown as 0.
  expect([1, 4].map(disponible)).toEqual(['Disponible: 2 pzas', 'Disponible: 0 pzas'])
})

test('where no photo comes along, the text says where it can be seen', () => {
  const datos = { nombre: 'Foco', sku: '', precio: 'Precio: $20.00', descripcion: '', disponible: '' }
  expect(textoCompartir(datos, 'https://x.mx/foco.jpg')).toBe(
    '*Foco*\n*Precio: $20.00*\n*Imagen:* https://x.mx/foco.jpg',
  )
})

test('a long name is broken between words, and ends in dots where there is no more room', () => {
  const cabe = (renglon: string) => renglon.length <= 8
  // "Foco led" fills the 8 letters exactly, and the line break in the text is kept although "de"
  // starts a new line anyway.
  expect(partirEnRenglones('Foco led\nde 9 watts, luz cálida', cabe)).toEqual([
    'Foco led',
    'de 9',
    'watts,',
    'luz',
    'cálida',
  ])
  // Unlimited, the second line would be "ahorrado"; it loses a letter to make room for the dots.
  expect(partirEnRenglones('Foco ahorrador de 9 watts', cabe, 2)).toEqual(['Foco', 'ahorrad…'])
  // The code is cut every 8 letters, and what remains of it, "A", shares its line with the next
  // word.
  expect(partirEnRenglones('SKU: BAL-7845-CERAMICA X', cabe)).toEqual(['SKU:', 'BAL-7845', '-CERAMIC', 'A X'])
})

test('under its photo all stands that a drill can do, a line each', async () => {
  const escritos: string[] = []
  const pincel = {
    // One unit a letter against some 550 of room, so no line here is broken for its width.
    measureText: (texto: string) => ({ width: texto.length }),
    fillText: (texto: string) => void escritos.push(texto),
    fillRect() {},
    drawImage() {},
  }
  class Lienzo {
    getContext = () => pincel
    convertToBlob = async () => new Blob()
  }
  vi.stubGlobal('OffscreenCanvas', Lienzo)
  vi.stubGlobal('createImageBitmap', async () => ({ width: 600, height: 400, close() {} }))
  const datos = Array.from({ length: 12 }, (_, i) => `Dato ${i + 1}`)
  const taladro = { nombre: 'Taladro', sku: '', precio: 'Precio: $900.00', disponible: '' }
  await fotoConDatos(new Uint8Array(), { ...taladro, descripcion: datos.join('\n') })
  // Twelve lines stay under the description's limit of 16, and the empty code and availability are
  // never drawn.
  expect(escritos).toEqual(['Taladro', 'Precio: $900.00', ...datos])
})
