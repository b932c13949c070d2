/*
 * Checks how `lineasPorSucursal` splits the new lines of a sold note by the branch that their
 * goods leave from. The note belongs to `CENTRO`, and each result is flattened to quantity and
 * branch in turn, so the order of its lines counts too.
 */
import { expect, it } from 'vitest'
import { leerLineaDocumento } from './LineaDocumento'
import { lineasPorSucursal } from './sucursalDeLineas'

const [CENTRO, NORTE] = ['centro', 'norte']
const clavos = (cantidad: number, sucursal?: string) => ({
  ...leerLineaDocumento({ idArticulo: 1, nombreArticulo: 'Clavo' }),
  cantidad,
  sucursal,
})
/**
 * The size stands only in the part, so two such sets differ by nothing but `componentesKit`.
 */
const brocas = (cantidad: number, idVariante: string, sucursal?: string) => ({
  ...leerLineaDocumento({ nombreArticulo: 'Juego de brocas' }),
  cantidad,
  sucursal,
  componentesKit: [{ idArticulo: 2, idVariante, nombre: 'Broca', sku: '', cantidad: 2 }],
})

// `undefined` among the expected values is the note's own branch. In the first row 2 of the 5
// nails had left from there, which leaves 3 for `NORTE`.
it.each([
  ['what is added leaves from here', [clavos(2)], [clavos(5)], NORTE, [2, undefined, 3, NORTE]],
  [
    'of two lines each keeps its own branch when a piece of the first comes back',
    [clavos(3), clavos(2, NORTE)],
    [clavos(2), clavos(2, NORTE)],
    NORTE,
    [2, undefined, 2, NORTE],
  ],
  [
    'what is added here, where all else had left from here, too, though the note was made elsewhere',
    [clavos(2, NORTE)],
    [clavos(2, NORTE), { ...clavos(1), idArticulo: 9 }],
    NORTE,
    [2, NORTE, 1, NORTE],
  ],
  [
    'a set with another size in it is another one',
    [brocas(1, '8 mm')],
    [brocas(1, '8 mm'), brocas(1, '10 mm')],
    NORTE,
    [1, undefined, 1, NORTE],
  ],
])('%s', (_caso, items, lineas, aqui, esperado) =>
  expect(
    lineasPorSucursal(lineas, { items, idSucursal: CENTRO }, aqui).flatMap(({ cantidad, sucursal }) => [
      cantidad,
      sucursal,
    ]),
  ).toEqual(esperado),
)
