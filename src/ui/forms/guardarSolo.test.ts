// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { avisoError } from '../dialogs/avisos'
import { Formulario } from './Formulario'
import { guardarSolo } from './guardarSolo'

// The mocked dialogs stay silent and count their calls, which the first test reads from
// avisoError.
vi.mock('../dialogs/avisos')
beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('a form saves by itself after a pause, or when a field is left; where that fails it says so once, and tries until it is saved', async () => {
  const guardados: string[] = []
  let lleno = false
  const f = new Formulario(
    { nota: '' },
    {
      guardar: async ({ nota }) => {
        if (lleno) throw new Error('lleno')
        guardados.push(nota)
        return nota
      },
    },
  )
  let puede = true
  // The answer is read anew at each attempt, so changing puede below takes effect without
  // registering again.
  const soltar = guardarSolo(f, () => puede)
  f.cambiar('nota', 'Go')
  await vi.advanceTimersByTimeAsync(1000)
  f.cambiar('nota', 'Gotea')
  // The second change restarts the 2500 ms wait, so 2000 ms after it nothing is saved yet; the
  // next 1000 ms pass the mark, and "Go" is never stored by itself.
  await vi.advanceTimersByTimeAsync(2000)
  expect(guardados).toEqual([])
  await vi.advanceTimersByTimeAsync(1000)
  expect(guardados).toEqual(['Gotea'])
  f.cambiar('nota', 'Gotea mucho')
  // Leaving a field doesn't wait for the pause; advancing by 0 ms merely lets the pending promises
  // finish.
  document.dispatchEvent(new Event('focusout'))
  await vi.advanceTimersByTimeAsync(0)
  expect(guardados).toEqual(['Gotea', 'Gotea mucho'])

  puede = false
  // A form that may not be saved counts as nothing ready, not as a failure: no dialog and no retry
  // follow.
  f.cambiar('nota', 'Sin título')
  await vi.advanceTimersByTimeAsync(5000)
  puede = lleno = true
  f.cambiar('nota', 'A')
  await vi.advanceTimersByTimeAsync(5000)
  f.cambiar('nota', 'B')
  // The attempt after the pause fails, and so does each retry 10 seconds after the last. These run
  // with callado set because sinGuardar is already filled, so the count stays at 1.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([f.sinGuardar, vi.mocked(avisoError).mock.calls.length]).toEqual([
    expect.stringMatching(/No se pudo/),
    1,
  ])
  lleno = false
  // One more retry interval is enough, and it stores the latest text: "Sin título" and "A" never
  // reach guardados.
  await vi.advanceTimersByTimeAsync(10_000)
  expect([guardados.slice(2), f.sinGuardar]).toEqual([['B'], undefined])
  f.cambiar('nota', 'D')
  // Letting go saves what is still waiting at once, without the pause.
  soltar()
  await vi.advanceTimersByTimeAsync(0)
  expect(guardados.slice(3)).toEqual(['D'])
})

test('a field that needs somebody holds up none of the others', async () => {
  const guardados: object[] = []
  // push answers the new length, and anything but undefined counts as saved.
  const f = new Formulario({ nota: '', precio: '' }, { guardar: async datos => guardados.push(datos) })
  const soltar = guardarSolo(f, () => (f.datos.precio === '?' ? ['precio'] : true))
  f.cambiar('nota', 'Gotea')
  f.cambiar('precio', '?')
  await vi.advanceTimersByTimeAsync(20_000)
  // The withheld price goes into the saved record with its old value, while the typed "?" remains
  // among the changes.
  expect([guardados, f.cambios]).toEqual([[{ nota: 'Gotea', precio: '' }], { precio: '?' }])
  f.cambiar('precio', '12')
  await vi.advanceTimersByTimeAsync(5000)
  expect([guardados[1], f.tocado]).toEqual([{ nota: 'Gotea', precio: '12' }, false])
  soltar()
})

test('what was typed before the program ended is saved once it is back', async () => {
  const guardar = vi.fn(async () => true)
  const f = new Formulario({ nota: '' }, { guardar })
  // Typed before guardarSolo is attached, so its reaction has to start the wait on its first run,
  // with no further change.
  f.cambiar('nota', 'Gotea')
  const soltar = guardarSolo(f, () => true)
  await vi.advanceTimersByTimeAsync(3000)
  expect(guardar).toHaveBeenCalledOnce()
  soltar()
})
