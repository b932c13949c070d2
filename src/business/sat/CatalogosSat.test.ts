/*
 * Checks which invoice uses go with which regime, and what the lists offer once a stored value is
 * added to them.
 */
import { expect, it } from 'vitest'
import {
  conValorGuardado,
  regimenesFiscales,
  usoCfdiCompatible,
  usosCfdi,
  usosCfdiParaRegimen,
} from './CatalogosSat'

it.each([
  ['D01', '612', true],
  ['d01 ', '601', false],
  ['G03', '616', false],
  ['', '616', true],
])('use %j with regime %s: %s', (uso, regimen, cabe) => expect(usoCfdiCompatible(uso, regimen)).toBe(cabe))

it('keeps a stored value visible, and offers only what fits besides', () => {
  // A blank value gives back the very same array, not a copy.
  expect(conValorGuardado(usosCfdi, ' ')).toBe(usosCfdi)
  expect(conValorGuardado(regimenesFiscales, '999')[0]).toEqual({
    clave: '999',
    descripcion: 'Valor guardado (no catálogo)',
  })
  expect(usosCfdiParaRegimen('616', '').map(({ clave }) => clave)).toEqual(['S01'])
  // CN01 doesn't fit regime 601 and stays only because it is the current value.
  const deMoral = usosCfdiParaRegimen('601', 'CN01').map(({ clave }) => clave)
  expect([deMoral.includes('CN01'), deMoral.includes('CP01'), deMoral.includes('D01')]).toEqual([
    true,
    false,
    false,
  ])
})
