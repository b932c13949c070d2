import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { buscarParecidos } from './buscarParecidos'

it('proposes for a line of an invoice only what shares a word with it, or is another name for it', async () => {
  await abrirCaja({
    articulos: ['Amortiguador giro libre', 'Galletas Marías 170 g', 'Destornillador plano'].map(nombre => ({
      nombre,
    })),
  })
  const propuestos = (texto: string) => buscarParecidos(texto).map(({ nombre }) => nombre)
  expect([propuestos('LIBRO'), propuestos('LIBRO DE CUENTOS')]).toEqual([[], []])
  expect(propuestos('CAJA GALLETA MARIAS 12/170 G')).toEqual(['Galletas Marías 170 g'])
  expect(propuestos('DESARMADOR PLANO')).toEqual(['Destornillador plano'])
})
