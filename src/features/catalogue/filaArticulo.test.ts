/*
 * Sends products through articuloAFila and back through conFila, then compares them with the
 * original. The first test is a station that has no copy yet, where filaDeFicha and leerFicha
 * carry what the product's own row leaves out. The second lays a row over a product that is kept
 * already.
 */
import { expect, test } from 'vitest'
import { type Articulo, leerArticuloJson } from '#business/article/Articulo'
import { articuloCompleto } from '#business/article/pruebas'
import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { conFicha, conFila, filaDeFicha, leerFicha } from './fichaArticulo'
import { articuloAFila } from './filaArticulo'

const foto = (letra: string) => `https://x.mx/v1/medios/imagen/${letra.repeat(64)}`
const de = (tipo: string) => asignarNumero(tipo, nuevoUuid())

test('other stations learn all of a product but what each finds out for itself', () => {
  const completo: Articulo = {
    ...articuloCompleto,
    descripcion: 'Morena',
    precioVenta: 20.512345,
    precioCompra: 15.1234,
    precioMayoreo: 18.123456,
    tasaIva: '8',
    idProveedorPreferido: de('proveedor'),
    idDepartamento: de('taxonomia'),
    idCategoriaArticulo: de('taxonomia'),
    imagenUrl: foto('a'),
    imagenUrl2: foto('b'),
    imagenUrl3: foto('c'),
    imagenesExtra: [{ url: foto('d') }],
  }
  const { idUuid: id } = completo
  const { ficha } = leerFicha(filaDeFicha({ ...completo, montosAjenos: undefined })[0]!)!
  // The exact 20.512345 wins over the amount in the row because both round to 20.51.
  const llegado = conFicha(conFila({ ...articuloAFila(completo), id }), ficha)
  const campos = Object.keys(leerArticuloJson({})) as (keyof Articulo)[]
  const faltan = campos.filter(campo => JSON.stringify(llegado[campo]) !== JSON.stringify(completo[campo]))
  // The order counts: it is that of the keys of leerArticuloJson({}). Stock is missing because
  // articuloAFila writes no column for it.
  expect(faltan).toEqual([
    'idArticulo',
    'soloEnEquipo',
    'stock',
    'nombreDepartamento',
    'nombreCategoriaArticulo',
    'etiquetas',
    'idRecursoImagen',
    'idRecursoImagen2',
    'idRecursoImagen3',
    'fechaCreacion',
    'montosAjenos',
  ])
})

// The column has no 8, so a row that says 16 leaves a kept 8 alone, while 0 replaces it.
test.each([
  ['8', '16', '8'],
  ['8', '0', '0'],
  ['0', '16', '16'],
  ['16', '8', '8'],
] as const)('of goods at %s %%, a row that says %s leaves %s', (tasaIva, tasa_iva, queda) => {
  const fila = articuloAFila({ ...articuloCompleto, tasaIva })
  expect(['16', '0', 'exento']).toContain(fila.tasa_iva)
  expect(conFila({ ...fila, tasa_iva }, { ...articuloCompleto, tasaIva }).tasaIva).toBe(queda)
})
