// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, it } from 'vitest'
import { abrirCaja } from '../pruebas'
import { useManejoVenta } from './useManejoVenta'

it('keeps the keys of a line out of the search, also where there is no line', async () => {
  const { caja } = await abrirCaja()
  const { teclaDeLinea } = renderHook(() => useManejoVenta(caja)).result.current
  // The signs count as taken though no line is chosen yet; "3" has no action and stays for the
  // search.
  expect(['+', '-', '*', '/', '3'].map(teclaDeLinea)).toEqual([true, true, true, true, false])
  caja.agregarLineaLibre('Flete', 1, 50)
  // Works without choosing a line first: the one just added is chosen, and goes from 1 to 2.
  teclaDeLinea('+')
  expect(caja.actual.lineas).toMatchObject([{ cantidad: 2 }])
})
