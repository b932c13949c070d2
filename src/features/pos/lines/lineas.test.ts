/*
 * Checks the functions that add, join, scale and move the lines of a document, on plain arrays and
 * without opening a till. Each function returns the new list, so results are fed from one call
 * into the next. The cases fix when something joins a line that is there and when it opens its
 * own.
 */
import { expect, it } from 'vitest'
import { articuloDePrueba } from '../pruebas'
import {
  abrirLinea,
  agregarLineaKit,
  conCantidad,
  type LineaAbierta,
  lineaLibre,
  moverLinea,
  sumarArticulo,
} from './lineas'

const refresco = articuloDePrueba({ nombre: 'Refresco 600', sku: 'R6' })
const resumen = (lineas: readonly LineaAbierta[]) => lineas.map(l => [l.cantidad, l.precioUnitario])

it('makes one line of an article and one of each size, and keeps what was written on it', () => {
  const variante = {
    idUuid: 'v',
    idProducto: 'x',
    talla: 'M',
    color: '',
    stock: 1,
    sku: 'R6-M',
    codigoBarras: '',
  }
  const grande = { ...variante, costo: 4, nombre: '' }
  const una = sumarArticulo([], { articulo: refresco, cantidad: 1, nombre: ' Refresco frío ' })
  // The first adds to the line of 1 and makes 3, the size opens a line of its own, and 0 and -1
  // change nothing.
  const pedidos = [{ cantidad: 2 }, { cantidad: 1, variante: grande }, { cantidad: 0 }, { cantidad: -1 }]
  const lineas = pedidos.reduce<readonly LineaAbierta[]>(
    (antes, pedido) => sumarArticulo(antes, { articulo: refresco, ...pedido }),
    una,
  )
  expect(lineas).toMatchObject([
    { cantidad: 3, nombreArticulo: 'REFRESCO FRÍO', nombreArticuloCatalogo: 'Refresco 600', sku: 'R6' },
    { cantidad: 1, nombreArticulo: 'REFRESCO 600', tallaVariante: 'M', costoVariante: 4, sku: 'R6-M' },
  ])
})

const tres = ['a', 'b', 'c'].map(concepto => abrirLinea(lineaLibre(concepto, 1, 5)))

// Places are counted while the line still stands in the list: moving 0 to 3 takes A out and puts
// it in at 2, BCA. Moving 1 to 2 is its own place, and a place or line outside the list changes
// nothing.
it.each([
  [0, 3, 'BCA'],
  [0, 2, 'BAC'],
  [2, 0, 'CAB'],
  [1, 1, 'ABC'],
  [1, 2, 'ABC'],
  [3, 0, 'ABC'],
  [0, 4, 'ABC'],
  [-1, 0, 'ABC'],
])('moves line %d to place %d', (desde, hacia, orden) => {
  expect(
    moverLinea(tres, desde, hacia)
      .map(l => l.nombreArticulo)
      .join(''),
  ).toBe(orden)
})

it('gives a free line a quantity and no negative price', () => {
  expect(lineaLibre(' tornillo especial ', 0, -5)).toMatchObject({
    nombreArticulo: 'TORNILLO ESPECIAL',
    cantidad: 1,
    precioUnitario: 0,
    sku: 'LIBRE',
  })
})

it('joins a kit to its line, parts and all, but never to a plain article', () => {
  const kit = {
    ...lineaLibre('Afinación', 1, 500),
    idKit: 3,
    sku: 'AF-1',
    componentesKit: [
      { cantidad: 4, nombre: 'Bujía', sku: '' },
      { cantidad: 1, nombre: 'Filtro', sku: '' },
    ],
  }
  // Same SKU as the kit, but with an article's number and no kit's, so the kit must pass it by.
  const articulo = abrirLinea({ ...kit, idKit: undefined, componentesKit: undefined, idArticulo: 9 })
  const lineas = agregarLineaKit(agregarLineaKit([articulo], kit), {
    ...kit,
    sku: 'af-1 ',
    precioUnitario: 450,
  })
  expect(resumen(lineas)).toEqual([
    [1, 500],
    [2, 450],
  ])
  expect(lineas[1]!.componentesKit!.map(c => c.cantidad)).toEqual([8, 2])
  // Without a SKU there is nothing to recognise a kit by, so each one opens a line.
  expect(agregarLineaKit(agregarLineaKit([], { ...kit, sku: '' }), { ...kit, sku: '' })).toHaveLength(2)
  // Parts can't be scaled to 0 and back, so they keep their 8.
  expect(conCantidad(lineas[1]!, 0).componentesKit![0]!.cantidad).toBe(8)
  const escrita = { ...lineas[1]!, nombreArticulo: 'AFINACIÓN · SERIE 12' }
  expect(agregarLineaKit([escrita], kit)[0]).toMatchObject({ nombreArticulo: 'AFINACIÓN · SERIE 12' })
})
