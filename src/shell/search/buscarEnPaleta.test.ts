import { describe, expect, it } from 'vitest'
import {
  buscarEnPaleta,
  expandirSinonimos,
  normalizarBusqueda,
  palabrasConsulta,
  raizPalabra,
} from './buscarEnPaleta'

const entrada = (titulo: string, seccion = '', palabrasClave = '') => ({ titulo, seccion, palabrasClave })

const entradas = [
  entrada('Ver clientes guardados', 'Clientes', 'listar expediente cartera'),
  entrada('Kits', 'Productos', 'paquetes combos'),
  entrada('Cobranza y abonos', 'Ventas', 'cobrar abono credito cxc recibo fiado me deben'),
  entrada('Deuda a proveedores', 'Proveedores', 'debo pagar'),
  entrada('Corte de caja', 'Ventas', 'arqueo cierre'),
]
const titulos = (consulta: string, lista = entradas, limite = 12) =>
  buscarEnPaleta(lista, consulta, limite).entradas.map(({ titulo }) => titulo)

it.each([
  ['¿Cómo hago un CORTE?', 'como hago un corte'],
  ['Almacén / Proveedores', 'almacen proveedores'],
  ['  Señal-2 ß', 'senal 2'],
  ['?', ''],
])('reads %j as %j', (texto, normalizado) => expect(normalizarBusqueda(texto)).toBe(normalizado))

it.each([
  ['¿Cómo hago un corte?', ['hago', 'corte']],
  ['de la', ['de', 'la']],
])('seeks %j by %j', (consulta, palabras) => expect(palabrasConsulta(consulta)).toEqual(palabras))

it.each(
  Object.entries({
    configuraciones: 'configura',
    promocion: 'promo',
    cajones: 'cajon',
    paquetes: 'paquete',
    luces: 'luce',
    pagos: 'pago',
    impresora: 'impr',
    vendi: 'vent',
    vendedores: 'vendedor',
    pan: 'pan',
  }),
)('%s comes from %s', (palabra, raiz) => expect(raizPalabra(palabra)).toBe(raiz))

it('knows what people mean by a phrase and by its words, each once', () => {
  const pedido = 'quien me deben'
  expect(expandirSinonimos(pedido, palabrasConsulta(pedido))).toEqual([
    'cobranza',
    'abonos',
    'credito',
    'cxc',
    'clientes',
  ])
})

describe('ranking', () => {
  it.each([
    ['fiado', 'Cobranza y abonos'],
    ['kit', 'Kits'],
    ['clietnes', 'Ver clientes guardados'],
    ['cerrar caja', 'Corte de caja'],
    ['¿quién me debe?', 'Cobranza y abonos'],
  ])('%s finds %s first', (consulta, primera) => expect(titulos(consulta)[0]).toBe(primera))

  it.each(['', ' ¿? ', 'zzzz', 'gato corte perro'])('%j finds nothing', consulta =>
    expect(titulos(consulta)).toEqual([]),
  )

  it('tells a guess from an answer', () => {
    expect(buscarEnPaleta(entradas, 'fiado', 12).debil).toBe(false)
    expect(buscarEnPaleta(entradas, 'listar', 12).debil).toBe(true)
    expect(buscarEnPaleta(entradas, 'zzzz', 12).debil).toBe(true)
    expect(buscarEnPaleta(entradas, '¿?', 12).debil).toBe(false)
  })

  it('cuts after sorting, and sorts equals by their title', () => {
    const iguales = ['Nota c', 'Nota á', 'Nota b'].map(titulo => entrada(titulo))
    expect(titulos('nota', iguales, 2)).toEqual(['Nota á', 'Nota b'])
  })
})
