/*
 * Holds a copy open by hand and checks who waits for it: a request that shares a file does, also
 * when the copy then fails, and one that shares none goes ahead.
 */
import { expect, it } from 'vitest'
import { CopiasEnCurso } from './CopiasEnCurso'

it('keeps a file in its place while it is copied, also where the copy fails, and no other one', async () => {
  const copias = new CopiasEnCurso()
  const pasos: string[] = []
  let terminar = (_: Error) => {}
  const copia = copias.copiar(
    ['tienda.db', 'nueva.db'],
    () => new Promise((_, rechazar) => (terminar = rechazar)),
  )
  // One file in common, 'nueva.db', is enough to wait.
  const mudanza = copias.esperar(['_otra.db', 'nueva.db']).then(() => pasos.push('mudanza'))
  await copias.esperar(['_otra.db', 'ajustes.db'])
  pasos.push('copia')
  terminar(new Error('sin lugar'))
  await expect(copia).rejects.toThrow('sin lugar')
  await mudanza
  await copias.esperar(['tienda.db'])
  expect(pasos).toEqual(['copia', 'mudanza'])
})
