// @vitest-environment happy-dom
import { cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { avisos } from './dialogs/avisos'
import { useLeido } from './useLeido'

afterEach(cleanup)

it('shows nothing of whoever was looked up before, and tells where nobody can be', async () => {
  const leer = async (de: string) => {
    if (de === 'beto') throw new Error('disco')
    return `lo de ${de}`
  }
  // Each render passes a new `leer`, but only a changed `de` or `vez` starts another read.
  const { result, rerender } = renderHook(
    ({ de, vez }) => useLeido(() => leer(de), { de, segun: [vez], falta: ['Cuentas', 'Falta la suya'] }),
    { initialProps: { de: 'ana', vez: 1 } },
  )
  expect(result.current).toBeUndefined()
  await waitFor(() => expect(result.current).toBe('lo de ana'))
  rerender({ de: 'ana', vez: 2 })
  // The second read is still pending here, so the first answer stands.
  expect(result.current).toBe('lo de ana')
  rerender({ de: 'beto', vez: 2 })
  // The state still holds ana's answer; its `de` no longer matches, so it is hidden in this very
  // render.
  expect(result.current).toBeUndefined()
  await waitFor(() => expect(avisos.banner?.mensaje).toMatch(/^Falta la suya/))
  // A failed read sets no state.
  expect(result.current).toBeUndefined()
})
