import { expect, it } from 'vitest'
import { atenderPrimero, sinPrisa } from './prisa'

it('goes on once the last of those that somebody waits for has ended, failed ones too', async () => {
  const pasos: string[] = []
  let acabar = () => {}
  const tarde = new Promise<void>(seguir => {
    acabar = seguir
  })
  // The next letter is typed while the first answer is still on its way.
  const pronto = Promise.resolve().then(() => void atenderPrimero(tarde).then(() => pasos.push('tarde')))
  atenderPrimero(pronto.then(() => Promise.reject(new Error('sin respuesta')))).catch(() =>
    pasos.push('falla'),
  )
  const lectura = sinPrisa().then(() => pasos.push('lectura'))
  setTimeout(acabar, 5)
  await lectura
  expect(pasos).toEqual(['falla', 'tarde', 'lectura'])
})
