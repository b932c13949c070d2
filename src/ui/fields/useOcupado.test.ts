// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { useOcupado } from './useOcupado'

it('what opened a page is free again, also where that page waits in the background for ever', async () => {
  const pagina = (nombre: string) => new Entrada({ tipo: 'pagina', nombre })
  navegador.poner(pagina('/'))
  const abrir = vi.fn(() => {
    navegador.poner(pagina('/configuracion'))
    // This promise never settles, so only the change of page can end the race in `useOcupado`.
    return new Promise(() => {})
  })
  const { result } = renderHook(() => useOcupado(abrir))
  await act(() => result.current[1]())
  // Were the control still held by the first press, this one would return at once and `abrir`
  // would count one call.
  await act(() => result.current[1]())
  expect([result.current[0], abrir.mock.calls.length]).toEqual([false, 2])
})
