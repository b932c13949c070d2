/*
 * Drives `Renglones` through scans, typed searches and dialogs, and checks the lines that come of
 * them, the faults it reports and the totals. One shop is opened for the whole run, while
 * `documento` builds a fresh set of lines over an observable box. The table of entries compares
 * lines as text, written as name, quantity and price. Tests that open a dialog start the question
 * and its answers together, because the question waits for them.
 */
import { observable } from 'mobx'
import { beforeAll, expect, it, vi } from 'vitest'
import { abrirCaja, responder } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { Renglon } from './Renglon'
import { Renglones } from './Renglones'
import { renglonesDeVenta } from './renglonesDeVenta'

let articulo: Awaited<ReturnType<typeof abrirCaja>>['articulo']
beforeAll(async () => {
  // The products are chosen for their differences: two share the code 7502, cable may be measured
  // in fractions, and one is a service without stock.
  const tienda = await abrirCaja({
    modulos: { variantes: true },
    articulos: [
      { nombre: 'Clavo', codigoBarras: '7501000111222', sku: 'CLA-1' },
      { nombre: 'Brocha', codigoBarras: '7501000111239', sku: 'BRO-00019' },
      { nombre: 'Cable', codigoBarras: '7501000111246', permiteDecimales: true },
      { nombre: 'Galleta', codigoBarras: '7502' },
      { nombre: 'Galleta fina', codigoBarras: '7502' },
      { nombre: 'Corte de llave', codigoBarras: '7503', esServicio: true },
    ],
  })
  articulo = tienda.articulo
})

function documento({ conAltas = true, tallasEnTabla = false } = {}) {
  // With `deep: false` the box keeps the plain array it is given and only its replacement is
  // observed. That is enough, since `Renglones` puts a new array in place of the old one.
  const lineas = observable.box<readonly Renglon[]>([], { deep: false })
  const de = new Renglones<Renglon>({
    leer: () => lineas.get(),
    poner: nuevas => lineas.set(nuevas),
    // A blank price field reaches this as undefined, so the default gives 2.00; a typed price is
    // kept.
    nuevo: (_, precio = '2.00') => ({ precio }),
    conAltas,
    conTextos: true,
    conVariantes: true,
    tallasEnTabla,
  })
  const texto = () =>
    de.todos.map(renglon => `${de.nombreDe(renglon)} ${renglon.cantidad} a ${renglon.precio}`)
  // Stands for typing and pressing Enter: a sure match is chosen, anything else goes to `enviar`,
  // which may add a code or text or do nothing.
  const teclear = (busqueda: string) => {
    de.escribirBusqueda(busqueda)
    const { articulos, seguro } = de.ofrecidos
    return seguro ? de.elegir(articulos[0]!) : de.enviar()
  }
  return { de, texto, teclear }
}

type Documento = ReturnType<typeof documento>
const CLAVO = '7501000111222'
const BROCHA = '7501000111239'

it.each<[string, (documento: Documento) => unknown, string[]]>([
  ['a scanned barcode', ({ de }) => de.escanear(CLAVO), ['Clavo 1 a 2.00']],
  ['our own label', ({ de }) => de.escanear('Clavo de acero|CLA-1'), ['Clavo 1 a 2.00']],
  ['a quantity before its code', ({ de }) => de.escanear(`12*${CLAVO}`), ['Clavo 12 a 2.00']],
  [
    'one piece after the other',
    async ({ de }) => {
      // The first nail is counted as 1 and still stands at 1, so the third scan makes it 2 in its
      // old place instead of adding a line.
      for (const codigo of [CLAVO, BROCHA, CLAVO]) await de.escanear(codigo)
    },
    ['Clavo 2 a 2.00', 'Brocha 1 a 2.00'],
  ],
  [
    'quantities typed before each scan, and a cost',
    async ({ de }) => {
      // Both fields are used up by the first scan. The brush therefore needs its own 24, and its
      // price falls back to 2.00.
      de.escribirProxima('12')
      de.escribirPrecioProximo('3.50')
      await de.escanear(CLAVO)
      de.escribirProxima('24')
      await de.escanear(BROCHA)
    },
    ['Clavo 12 a 3.50', 'Brocha 24 a 2.00'],
  ],
  [
    'a quantity typed into the search',
    async ({ de }) => {
      // A quantity in the search goes before the one in the quantity field, which still holds 1.
      de.escribirBusqueda('12*')
      await de.escanear(CLAVO)
    },
    ['Clavo 12 a 2.00'],
  ],
  [
    'a quantity typed after the scan; the next box of it is a line of its own',
    async ({ de }) => {
      await de.escanear(CLAVO)
      // The count by scanning stays at 1 while the line now says 12. As they differ, the next scan
      // may not add to it.
      de.escribir(de.todos[0]!, { cantidad: 12 })
      await de.escanear(CLAVO)
    },
    ['Clavo 12 a 2.00', 'Clavo 1 a 2.00'],
  ],
  ['a name', ({ teclear }) => teclear('3*broc'), ['Brocha 3 a 2.00']],
  ['a code typed without its dash', ({ teclear }) => teclear('cla1'), ['Clavo 1 a 2.00']],
  ['a code nobody has, though one is similar', ({ teclear }) => teclear('BRO-00099'), ['BRO-00099 1 a 2.00']],
  ['a name nobody has', ({ teclear }) => teclear('martillo'), []],
  ['a name that is like that of another one', ({ teclear }) => teclear('brecha'), []],
  ['half a code that two have', ({ teclear }) => teclear('7501000111'), []],
  [
    'an unknown code: named, and the next scan is the next line',
    async ({ de }) => {
      for (const codigo of ['7509999999999', CLAVO]) await de.escanear(codigo)
    },
    ['7509999999999 1 a 2.00', 'Clavo 1 a 2.00'],
  ],
  ['a code that two products have', ({ de }) => de.escanear('7502'), ['7502 1 a 2.00']],
  ['a text', ({ de }) => de.agregarTexto('Mano de obra'), ['Mano de obra 1 a 2.00']],
])('%s', async (_, hacer, renglones) => {
  const uno = documento()
  await hacer(uno)
  expect(uno.texto()).toEqual(renglones)
})

it('takes labour as a text with Enter, where nothing new can be meant by it', async () => {
  const { teclear, texto } = documento({ conAltas: false })
  await teclear('2*Cambio de chapa')
  // "brecha" is close enough to a brush to be offered one, and as long as anything is offered the
  // words aren't taken as labour.
  await teclear('brecha')
  expect(texto()).toEqual(['Cambio de chapa 2 a 2.00'])
})

it.each<[string, Partial<Renglon>, string | undefined]>([
  ['half a brush', { cantidad: 2.5 }, 'Brocha: escribe una cantidad entera mayor a cero'],
  ['none', { cantidad: 0 }, 'Brocha: escribe una cantidad entera mayor a cero'],
  ['a cost that is none', { precio: 'dos' }, 'Brocha: escribe cuánto cuesta cada uno, 0 o más'],
  ['no cost', { precio: '' }, undefined],
  ['a product that is gone', { articulo: 'x' }, 'Brocha: ya no está en el catálogo, quítalo'],
])('says what is wrong with %s', (_, cambios, falta) => {
  const { de } = documento()
  de.agregar(articulo('Brocha'))
  // Only the named field changes. The product "x" isn't found, yet the message can still say
  // "Brocha" because the line keeps the name it was added with.
  de.cambiar(de.todos[0]!, cambios)
  expect(de.falta).toBe(falta)
})

it('lets nobody save what was looked for and never added', () => {
  const { de } = documento()
  de.agregar(articulo('Clavo'))
  de.escribirBusqueda('broc')
  expect(de.falta).toContain('«broc» se quedó en el buscador')
  // Needs no await: `elegir` empties the search and adds the line before it first waits.
  de.elegir(articulo('Brocha'))
  expect(de.falta).toBeUndefined()
})

it('names what a document can’t take, and lets cable be measured', async () => {
  const { de } = documento({ conAltas: false })
  await de.escanear('7509999999999')
  expect(de.falta).toBe('7509999999999: no está en el catálogo, quítalo')
  de.quitar(de.todos[0]!)
  await de.escanear('7503')
  expect(de.falta).toBe('Corte de llave: es un servicio y no lleva existencia')
  // One less than 1 is 0, which removes the line and its fault with it.
  de.sumar(de.todos[0]!, -1)
  de.agregar(articulo('Cable'), 2.5)
  // 2.5 of cable at 2.00 come to 5.
  expect([de.falta, de.piezas, de.importe]).toEqual([undefined, 2.5, 5])
})

it('a line of 24 is parted into its sizes: so many are one, and then the others', async () => {
  const variantes = obtenerListaVariantes()
  await variantes.carga
  const [m, l] = await Promise.all(
    ['M', 'L'].map(talla =>
      variantes.guardar(variantes.nuevo({ idProducto: articulo('Brocha').idUuid, talla, color: '' })),
    ),
  )
  const { de } = documento()
  await de.escanear(`24*${BROCHA}`)
  const tallas = () => de.todos.map(renglon => [de.varianteDe(renglon)?.talla, renglon.cantidad])
  // The answers must run beside the question: awaited alone, `elegirVariante` would wait for a
  // dialog that nobody answers. They alternate between a size and how many are of it.
  const elegir = (lugar: number, ...respuestas: unknown[]) =>
    Promise.all([
      de.elegirVariante(de.todos[lugar]!),
      responder(...respuestas.map((una): [string, unknown] => ['dialogo', una])),
    ])
  // Of 24, 10 become M and the other 14 a line without a size, which is asked about next and
  // becomes L. The first part keeps the key of the old line, so the cursor goes there.
  await elegir(0, m, 10, l, 14)
  expect(tallas()).toEqual([
    ['M', 10],
    ['L', 14],
  ])
  expect(de.enfocado).toBe(de.todos[0]!.clave)
  // Two of them were counted wrong.
  await elegir(1, m, 2)
  expect(tallas()).toEqual([
    ['M', 10],
    ['M', 2],
    ['L', 12],
  ])
})

it('writes down in one table how many came of each size, and goes on with the next product', async () => {
  // The cursor returns to the search only where `conDedo` says no, so no media query may match
  // here.
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
  const variantes = obtenerListaVariantes()
  const [m, l] = await Promise.all(
    ['M', 'L'].map(talla =>
      variantes.guardar(variantes.nuevo({ idProducto: articulo('Brocha').idUuid, talla })),
    ),
  )
  const { de } = documento({ tallasEnTabla: true })
  const tallas = () => de.todos.map(renglon => [de.varianteDe(renglon)?.talla, renglon.cantidad])
  const contar = (piezas: [string, number][]) =>
    Promise.all([de.elegirVariante(de.todos[0]!), responder(['contar-tallas', new Map(piezas)])])
  // The single piece is only what the line begins with: 3 and 5 exceed it, so no line without a
  // size is left over.
  await de.agregar(articulo('Brocha'))
  await contar([
    [m!.idUuid, 3],
    [l!.idUuid, 5],
  ])
  expect(tallas()).toEqual([
    ['M', 3],
    ['L', 5],
  ])
  // `seBusca` is set in a timeout, after `elegirVariante` has already finished.
  await expect.poll(() => de.seBusca).toBe(true)
  // A paper says 10: what nobody has counted is asked for again.
  const { de: otro } = documento({ tallasEnTabla: true })
  await otro.agregar(articulo('Brocha'), 10)
  // Started before the questions and awaited after them. 6 of 10 are told first, which leaves a
  // line of 4 that the second answer settles.
  const respuestas = responder(
    ['contar-tallas', new Map([[m!.idUuid, 6]])],
    ['contar-tallas', new Map([[l!.idUuid, 4]])],
  )
  expect(await otro.completarVariantes()).toBe(true)
  await respuestas
  expect(otro.todos.map(({ cantidad }) => cantidad)).toEqual([6, 4])
})

it('says nothing of missing products before the catalogue has been read', () => {
  const { de } = documento()
  de.agregar(articulo('Clavo'))
  // Not awaited, so that the fault is read while the list is still loading; a product counts as
  // gone only once the list is loaded.
  void buscar('ListaArticulos').recargar()
  expect(de.falta).toBeUndefined()
})

it('tells a customer who looks on what she will pay for what was found, and not what it cost the shop', () => {
  const de = renglonesDeVenta({ leer: () => [], poner: () => {}, precioDe: () => 1000 })
  const medidas = ['PIEZA', 'KG'].map(unidadMedida => de.deHallado({ ...articulo('Clavo'), unidadMedida }))
  // The amount comes from `precioDe` and not from the product; only the one sold by the kilo has
  // its unit added.
  expect(medidas).toEqual([['$1,000.00'], ['$1,000.00/kg']])
  expect([de.sinCostos, documento().de.sinCostos]).toEqual([true, false])
})
