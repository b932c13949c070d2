/*
 * Checks the functions that build and change the lines of a sale, without a screen or a catalogue.
 * One soft drink, 10 a piece and 8.50 from twelve on, and one campaign of 10% serve the pricing
 * cases; further down, plain objects stand in for variants and kits. Requests are fed one after
 * another into the list left by the one before, so a case shows what a second addition does to a
 * line that is already open. The later cases cover moving, free lines and kits.
 */
import { describe, expect, it } from 'vitest'
import type { Promocion } from '#business/price/Promocion'
import {
  type ArticuloPorAgregar,
  abrirLinea,
  agregarLineaKit,
  agregarPorcion,
  conCantidad,
  type LineaAbierta,
  lineaLibre,
  moverLinea,
} from './lineas'
import { articuloDePrueba } from './pruebas'

const refresco = articuloDePrueba({
  nombre: 'Refresco 600',
  precioVenta: 10,
  precioMayoreo: 8.5,
  cantidadMinMayoreo: 12,
})
const promocion: Promocion = {
  id: 'p',
  titulo: 'Verano',
  tipo: 'porcentaje',
  valor: 10,
  alcance: 'todos',
  idsProductos: [],
  reglas: [],
  prioridad: 0,
  activa: true,
}

type Pedido = Partial<ArticuloPorAgregar> & { cantidad?: number }
/**
 * Starts from an empty list and folds the requests into it in order. A request may replace the
 * whole portion; `cantidad` alone sets the quantity of a portion without batch.
 */
const agregar = (...pedidos: Pedido[]) =>
  pedidos.reduce<readonly LineaAbierta[]>(
    (lineas, { cantidad = 1, ...pedido }) =>
      agregarPorcion(lineas, { articulo: refresco, porcion: { cantidad }, ...pedido }),
    [],
  )
/**
 * Quantity and unit price are enough to tell whether pieces were joined and which price rule won.
 */
const resumen = (lineas: readonly LineaAbierta[]) => lineas.map(l => [l.cantidad, l.precioUnitario])

describe('agregarPorcion', () => {
  // The prices can be followed by hand: 6 + 6 reaches 12 and so 8.50, and 10% off that is 7.65. In
  // the last case the line at 9.50 is left behind: the promotion is taken off the list price of 10
  // and gives 9, not 8.55.
  it.each<[string, Pedido[], number[][]]>([
    ['joins the same article', [{}, { cantidad: 2 }], [[3, 10]]],
    ['reaches the wholesale price', [{ cantidad: 6 }, { cantidad: 6 }], [[12, 8.5]]],
    ['keeps a price of its own', [{ precio: 9 }, { cantidad: 20 }], [[21, 9]]],
    ['no price of zero', [{ precio: 0 }], [[1, 10]]],
    ['adds nothing for no quantity', [{ cantidad: 0 }, { cantidad: -1 }], []],
    [
      'batches stay apart',
      [{ porcion: { idLote: 'a', cantidad: 1.2 } }, { porcion: { idLote: 'b', cantidad: 1.3 } }],
      [
        [1.2, 10],
        [1.3, 10],
      ],
    ],
    ['a promotion comes off the wholesale price', [{ cantidad: 12, promociones: [promocion] }], [[12, 7.65]]],
    ['a given price keeps promotions out', [{ precio: 9, promociones: [promocion] }], [[1, 9]]],
    [
      'a promotion of others changes no price, typed or not',
      [{ precio: 9.123456 }, { promociones: [{ ...promocion, activa: false }] }],
      [[2, 9.123456]],
    ],
    ['more pieces are priced anew', [{ precio: 9.5 }, { promociones: [promocion] }], [[2, 9]]],
  ])('%s', (_caso, pedidos, esperado) => {
    expect(resumen(agregar(...pedidos))).toEqual(esperado)
  })

  it('records the promotion, and forgets it once it has ended', () => {
    const [linea] = agregar({ promociones: [promocion] })
    expect(linea).toMatchObject({
      nombreArticulo: 'REFRESCO 600',
      nombreArticuloCatalogo: 'Refresco 600',
      idPromocion: 'p',
      modoPromo: 'porcentaje',
      etiquetaPromo: '-10% Verano',
      precioLista: 10,
    })
    const vencida = { ...promocion, activa: false }
    // The second addition meets a line at 9 that carries a promotion. Its price must come from the
    // list again, or the discount would outlive the campaign as if it were a typed price.
    const [despues] = agregar({ promociones: [promocion] }, { promociones: [vencida] })
    expect(despues).toMatchObject({ cantidad: 2, precioUnitario: 10 })
    expect(despues!.precioLista).toBeUndefined()
  })

  it('takes size, colour and cost from the variant', () => {
    const variante = {
      idUuid: 'v',
      idProducto: 'x',
      talla: 'M',
      color: '',
      stock: 1,
      sku: '',
      codigoBarras: '',
      costo: 4,
      nombre: '',
    }
    // The request without a variant lies between two with one: it opens a line of its own, and the
    // third still finds the first.
    expect(
      agregar({ variante }, {}, { variante }).map(l => [l.cantidad, l.tallaVariante, l.costoVariante]),
    ).toEqual([
      [2, 'M', 4],
      [1, undefined, undefined],
    ])
  })
})

/**
 * Opened once and shared by the cases below, which works because `moverLinea` returns a new list
 * and leaves this one as it is.
 */
const tres = ['a', 'b', 'c'].map(concepto => abrirLinea(lineaLibre(concepto, 1, 5)))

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
  // Same SKU as the kit, but with an article number and no `idKit`, so it has to stay at quantity
  // 1.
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
  // Two kits without a SKU have nothing to be recognised by and stay two lines.
  expect(agregarLineaKit(agregarLineaKit([], { ...kit, sku: '' }), { ...kit, sku: '' })).toHaveLength(2)
  expect(conCantidad(lineas[1]!, 0).componentesKit![0]!.cantidad).toBe(8)
})
