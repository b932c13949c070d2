/*
 * Checks the two forms in which a product leaves memory: the JSON that this device keeps and the
 * row that the cloud takes. Most tests start from one complete product, change a few fields, write
 * it out and read it back. Reading a row over the stored product matters most: what the row could
 * not carry must survive, and what it does tell must win.
 */
import { expect, test } from 'vitest'
import { articuloAFila, leerArticuloFila } from '#features/catalogue/filaArticulo'
import { type Articulo, articuloACacheJson, leerArticuloJson } from './Articulo'
import { articuloCompleto as completo } from './pruebas'

// Each case gives raw JSON and only the fields that matter for it. In the last one the blank
// address drops out, a and b fill two of the three slots, and the list is cut after two, which
// leaves c and d.
test.each<[string, Record<string, unknown>, Partial<Articulo>]>([
  ['an id as text', { id: '57.9' }, { idArticulo: 57 }],
  ['letters as id', { idArticulo: 'abc' }, { idArticulo: 0 }],
  [
    'commas differ by field',
    { precioVenta: '12,50', precioMayoreo: '12,50', stock: '1,250' },
    { precioVenta: 0, precioMayoreo: 12.5, stock: 1250 },
  ],
  ['VAT as a number', { tasaIva: 16 }, { tasaIva: '16' }],
  ['VAT 0.0 as text', { tasaIva: '0.0' }, { tasaIva: '16' }],
  ['VAT under its other key', { tasa_iva: ' EXENTO' }, { tasaIva: 'exento' }],
  ['two kinds of flags', { esServicio: 'Si', usaBascula: '1' }, { esServicio: true, usaBascula: false }],
  [
    'numbers that must be above 0',
    { vidaUtilDias: 0, plu: '-4', margenObjetivo: 0 },
    { vidaUtilDias: undefined, plu: undefined, margenObjetivo: undefined },
  ],
  ['blank units', { claveUnidad: ' ', unidadMedida: 'kg ' }, { claveUnidad: 'H87', unidadMedida: 'KG' }],
  ['a name under its other key', { nombreArticulo: 'x' }, { nombre: 'x' }],
  [
    'photos beyond the slots',
    {
      imagenUrl: 'a',
      imagenUrl2: 'b',
      imagenes: ['a', 'b', 'c', 'd'].map(url => ({ url })).concat({ url: ' ' }),
    },
    {
      imagenesExtra: [
        { idRecurso: undefined, url: 'c' },
        { idRecurso: undefined, url: 'd' },
      ],
    },
  ],
])('reads %s', (_, json, esperado) => {
  expect(leerArticuloJson(json)).toMatchObject(esperado)
})

test('what this device keeps loses nothing but the stock, which the ledger has', () => {
  const leido = leerArticuloJson(JSON.parse(JSON.stringify(articuloACacheJson(completo))))
  // Stock is never written, so it reads back as 0.
  expect(leido).toEqual({ ...completo, stock: 0 })
  // A field that this fixture forgets would not be tested.
  const deFabrica = leerArticuloJson({})
  // A field lost in writing reads back as its default. If the fixture held that default, the
  // comparison above would pass all the same, so a new field needs a value of its own there.
  for (const campo of Object.keys(deFabrica) as (keyof Articulo)[])
    expect(completo[campo], campo).not.toEqual(deFabrica[campo])
})

const foto = `https://x.mx/v1/medios/imagen/${'a'.repeat(64)}`

test('a cloud row has only what the cloud takes', () => {
  // 'AZ 1' still has a blank, '123' is one short of 4 characters and '1234567' one short of 8
  // digits, so these codes stay out; 'kgm' fits once it is in capitals.
  const fila = articuloAFila({
    ...completo,
    sku: 'az 1',
    codigoBarras: '123',
    claveProdServ: '1234567',
    claveUnidad: 'kgm',
    precioVenta: -1,
    precioCompra: 1.125,
    cantidadMinMayoreo: undefined,
    ubicacion: 'x'.repeat(50),
    unidadMedida: 'KILOGRAMO',
    imagenUrl: foto,
  })
  expect(fila).toMatchObject({
    precio: 0,
    costo: 1.13,
    unidad: 'kg',
    clave_unidad: 'KGM',
    imagen_url: foto,
    imagen_url_2: null,
  })
  expect(fila.ubicacion).toHaveLength(40)
  // Missing, not null: null empties a column, as the next test shows.
  for (const clave of [
    'sku',
    'codigo_barras',
    'clave_prod_serv',
    'precio_mayoreo',
    'cantidad_min_mayoreo',
    'stock',
  ])
    expect(fila).not.toHaveProperty(clave)
})

test('what was emptied here is emptied in the cloud', () => {
  // The product as it was before goes in second, which is how an emptied code becomes null.
  const nuevo = { ...completo, codigoBarras: '', controlaSerie: false }
  expect(articuloAFila(nuevo, completo)).toMatchObject({ codigo_barras: null, requiere_serie: false })
})

test('a row from the cloud changes what it can carry and leaves the rest', () => {
  // The row can't carry these whole: the code has a blank, the place has 45 letters where 40 fit,
  // and one photo is only local.
  const guardado = {
    ...completo,
    sku: 'con blanco',
    ubicacion: 'y'.repeat(45),
    unidadMedida: 'PAR',
    imagenUrl: 'local.jpg',
    imagenUrl2: foto,
  }
  const fila = {
    ...articuloAFila(guardado),
    id: completo.idUuid.toUpperCase(),
    precio: 99,
    imagen_url_2: null,
  }
  const leido = leerArticuloFila(fila, guardado)
  expect(leido).toEqual({
    ...guardado,
    idArticulo: leido.idArticulo,
    soloEnEquipo: false,
    precioVenta: 99,
    imagenUrl2: undefined,
  })
  expect(leerArticuloFila({ id: 'x', unidad: 'CAJA' })).toMatchObject({
    unidadMedida: 'CAJA',
    permiteDecimales: true,
  })
})

test('a long description with pictures stays whole here', () => {
  const imagen = `<img src="data:image/jpeg;base64,${'A'.repeat(9000)}"/>`
  const texto = `<p>${imagen}${'largo '.repeat(400)}</p>`
  // A picture alone, a picture before 2400 letters, and a tag that opens at 1995 and would be cut
  // in two at 2000.
  for (const descripcion of [imagen, texto, `${'x'.repeat(1995)}<strong>y</strong>`]) {
    const guardado = { ...completo, descripcion }
    const fila = articuloAFila(guardado)
    expect(String(fila.descripcion ?? '').length).toBeLessThanOrEqual(2000)
    expect(fila.descripcion ?? '').not.toMatch(/data:|<[^>]*$/)
    // The shortened text coming back must not replace the whole one; a different text must.
    expect(leerArticuloFila({ id: completo.idUuid, ...fila }, guardado).descripcion).toBe(descripcion)
    expect(
      leerArticuloFila({ id: completo.idUuid, ...fila, descripcion: 'otra' }, guardado).descripcion,
    ).toBe('otra')
  }
})
