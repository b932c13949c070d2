/*
 * Delivers a ticket of three lines through entregarRemision, with the printing function replaced
 * by a spy, and checks what would reach the paper. The expected pieces are compared whole, so a
 * price or other extra value in one of them fails the test. Only the footer note is expected; the
 * one set with fijarNota must stay out.
 */
import { expect, it, vi } from 'vitest'
import { imprimirRemisionTaller } from '#features/documents/puertas'
import { abrirLinea, lineaLibre } from './lines/lineas'
import { abrirCaja } from './pruebas'
import { entregarRemision } from './salidasDocumento'

// The rest of the module stays real; only printing is cut off, so its argument can be read.
vi.mock('#features/documents/puertas', async original => ({
  ...(await original<object>()),
  imprimirRemisionTaller: vi.fn(),
}))

it('a workshop reads the notes for the customer, and none of those for the shop', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [
      { nombre: 'Balatas', sku: 'BP-1', precioVenta: 300 },
      { nombre: 'Manguera', sku: 'M-1', unidadMedida: 'METRO', claveUnidad: 'MTR', permiteDecimales: true },
    ],
  })
  await caja.agregarArticulo(articulo('Balatas'), 2)
  await caja.agregarArticulo(articulo('Manguera'), 1.5)
  // A free line has no article behind it, so its unit, part number and brand are expected as empty
  // strings.
  caja.actual.fijarLineas([...caja.actual.lineas, abrirLinea(lineaLibre('Ajuste', 1, 50))])
  caja.actual.fijarNota('Paga tarde')
  caja.actual.pie.cambiar('notas', 'Entregar en bahía 2')
  await entregarRemision(caja.actual)
  expect(imprimirRemisionTaller).toHaveBeenCalledWith(
    expect.objectContaining({
      de: caja.actual.comprador,
      taller: 'PUBLICO GENERAL',
      observaciones: 'Entregar en bahía 2',
      piezas: [
        { cantidad: 2, unidad: '', numeroParte: 'BP-1', marca: '', descripcion: 'BALATAS' },
        { cantidad: 1.5, unidad: 'METRO', numeroParte: 'M-1', marca: '', descripcion: 'MANGUERA' },
        { cantidad: 1, unidad: '', numeroParte: '', marca: '', descripcion: 'AJUSTE' },
      ],
    }),
  )
})
