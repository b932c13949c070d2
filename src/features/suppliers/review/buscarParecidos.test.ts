/*
 * Checks what the words of an invoice line find in a small catalogue that abrirCaja fills. The
 * first case pins what buscarParecidos lets through, the second which words porDondeBuscar offers
 * to begin with.
 */
import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { buscarParecidos, porDondeBuscar } from './buscarParecidos'

it('proposes for a line of an invoice only what shares a word with it, or is another name for it', async () => {
  await abrirCaja({
    articulos: ['Amortiguador giro libre', 'Galletas Marías 170 g', 'Destornillador plano'].map(nombre => ({
      nombre,
    })),
  })
  const propuestos = (texto: string) => buscarParecidos(texto).map(({ nombre }) => nombre)
  expect([propuestos('LIBRO'), propuestos('LIBRO DE CUENTOS')]).toEqual([[], []])
  // Endings of plural and gender are cut on both sides, so GALLETA and Galletas meet as the same
  // word.
  expect(propuestos('CAJA GALLETA MARIAS 12/170 G')).toEqual(['Galletas Marías 170 g'])
  expect(propuestos('DESARMADOR PLANO')).toEqual(['Destornillador plano'])
})

it('begins to search for a line with words that find something, and not what stands there already', async () => {
  const { articulo } = await abrirCaja({
    articulos: ['Tornillo 1/4 galvanizado', 'Balata delantera', 'Jabón rosa'].map(nombre => ({ nombre })),
  })
  const { idArticulo: jabon } = articulo('Jabón rosa')
  // JABON ROSA finds only the soap, which is ruled out here, so the whole text comes back; PASTA
  // CORTA finds nothing and comes back trimmed.
  expect(
    [
      ['TORNILLO CAB HEX GDO 5 1/4 X 2 NC'],
      ['JGO BALATA TRAS NISSAN 92-17'],
      ['BALATA DELANTERA'],
      ['JABON ROSA', jabon],
      [' PASTA CORTA '],
    ].map(([texto, menos]) => porDondeBuscar(String(texto), menos as number)),
  ).toEqual(['TORNILLO', 'BALATA', 'BALATA DELANTERA', 'JABON ROSA', 'PASTA CORTA'])
})
