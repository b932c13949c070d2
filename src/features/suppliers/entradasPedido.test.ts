/*
 * Checks the text that goes to a supplier, from lines of a sale or from articles straight out of
 * the catalogue. Both tests fill a till with articles, turn them into entries and compare the
 * grouped text as a whole, so order, quantities and codes are all held fast. The second also
 * checks that shelf labels tell the same two parts apart.
 */
import { expect, test } from 'vitest'
import { leerLineaDocumento } from '#business/document/LineaDocumento'
import { fichaDePrueba } from '#features/autoparts/pruebas'
import { abrirCaja } from '#features/pos/pruebas'
import { etiquetaDeArticulo } from '#features/printing/labels/etiquetaDeArticulo'
import { buscar } from '#registry'
import { entradaPedido, entradasDeLineas } from './entradasPedido'
import { agruparPedidoProveedor } from './textoPedido'

test('a sale is ordered again by what the goods are known by, kits by their parts', async () => {
  const { articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Atún', sku: '', skuProveedor: '', codigoBarras: '7501' },
      { nombre: 'Jitomate', sku: '', skuProveedor: '', codigoBarras: '' },
      { nombre: 'Bujía', sku: 'INT', skuProveedor: 'ngk-1' },
      { nombre: 'Flete', sku: 'FLETE', skuProveedor: '', codigoBarras: '', esServicio: true },
    ],
  })
  const de = (nombre: string, cantidad: number) => ({
    idArticulo: articulo(nombre).idArticulo,
    nombreArticulo: nombre,
    cantidad,
  })
  // A line for each way to be known or left out: by barcode, by name alone, a service, a line with
  // no article, a free line, a deposit for an old part, and a kit.
  const lineas = [
    de('Atún', 2),
    de('Jitomate', 1.5),
    de('Flete', 1),
    { nombreArticulo: 'Saludo', cantidad: 1 },
    { nombreArticulo: 'Chapa especial', sku: 'LIBRE', cantidad: 1 },
    {
      nombreArticulo: 'DEPÓSITO CASCO: BUJÍA',
      sku: 'LIBRE',
      cantidad: 8,
      cascoDe: articulo('Bujía').idArticulo,
    },
    {
      nombreArticulo: 'Afinación',
      sku: 'KIT-1',
      cantidad: 2,
      componentesKit: [de('Bujía', 8), de('Atún', 1)],
    },
  ]
  // Atún adds up to 3: 2 sold alone and 1 from the kit. Bujía stays at 8, since a kit's parts
  // aren't multiplied by its quantity of 2, and goes by the supplier's code rather than by INT.
  // Flete, Saludo and the deposit leave no line.
  expect(agruparPedidoProveedor(entradasDeLineas(lineas.map(leerLineaDocumento)))).toBe(
    '3 X 7501\n1 X CHAPA ESPECIAL\n1.5 X JITOMATE\n8 X NGK-1',
  )
})

test('the same part of two makers is ordered and labelled as two', async () => {
  await abrirCaja({
    modulos: { compatibilidad: true },
    articulos: [{ nombre: 'Balata' }, { nombre: 'Balata' }],
  })
  // Taken by position, since both have the same name.
  const [una, otra] = buscar('ListaArticulos').todos
  await fichaDePrueba(una!, { numero_parte: '7402', marca_pieza: 'WAGNER' })
  await fichaDePrueba(otra!, { numero_parte: 'D1060', marca_pieza: 'MOOG' })
  const entradas = [una!, otra!].map(articulo => entradaPedido({ articulo, cantidad: 1 }))
  expect(agruparPedidoProveedor(entradas)).toBe('1 X #7402 · WAGNER\n1 X #D1060 · MOOG')
  expect([una!, otra!].map(articulo => etiquetaDeArticulo(articulo, 1).sku)).toEqual(['7402', 'D1060'])
})
