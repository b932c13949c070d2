import { expect, it, vi } from 'vitest'
import { imprimirRemisionTaller } from '#features/documents/puertas'
import { abrirCaja } from './pruebas'
import { entregarRemision } from './salidasDocumento'

vi.mock('#features/documents/puertas', async original => ({
  ...(await original<object>()),
  imprimirRemisionTaller: vi.fn(),
}))

it('a workshop reads the notes for the customer, and none of those for the shop', async () => {
  const { caja, articulo } = await abrirCaja({
    articulos: [{ nombre: 'Balatas', sku: 'BP-1', precioVenta: 300 }],
  })
  await caja.agregarArticulo(articulo('Balatas'), 2)
  caja.actual.fijarNota('Paga tarde')
  caja.actual.pie.cambiar('notas', 'Entregar en bahía 2')
  await entregarRemision(caja.actual)
  expect(imprimirRemisionTaller).toHaveBeenCalledWith(
    expect.objectContaining({
      taller: 'PUBLICO GENERAL',
      observaciones: 'Entregar en bahía 2',
      piezas: [expect.objectContaining({ cantidad: 2, numeroParte: 'BP-1', descripcion: 'BALATAS' })],
    }),
  )
})
