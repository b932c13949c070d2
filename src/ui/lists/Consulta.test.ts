/*
 * Checks how `Consulta` keeps its answer up to date, with the real navigator and MobX. The first
 * test goes through page changes, the second through a changed question whose answers are held
 * back by hand. Both close the query at the end, since its reaction would go on listening to the
 * shared navigator.
 */
import { observable, runInAction } from 'mobx'
import { expect, it } from 'vitest'
import { fijarLugares } from '#nav/routes/lugares'
import { abrirRuta, regresar } from '#nav/routes/navegador'
import { Consulta } from './Consulta'

it('asks again when somebody comes back from a page on which he may have changed the answer', async () => {
  const pagina = async () => ({ default: () => null })
  fijarLugares(['/reporte', '/otra'].map(ruta => ({ ruta, pagina, libre: true })))
  void abrirRuta('/reporte')
  let hay = 98
  const consulta = new Consulta(async () => hay)
  await expect.poll(() => consulta.valor).toBe(98)
  void abrirRuta('/otra')
  // A plain variable that MobX doesn't watch: only asking again can bring 97.
  hay = 97
  await regresar()
  await expect.poll(() => consulta.valor).toBe(97)
  consulta.alCerrar()
})

it('hands over what is asked now, not what is still on screen', async () => {
  const dia = observable.box(1)
  const esperas: (() => void)[] = []
  const consulta = new Consulta(
    async cual => {
      // Keeps each question open until `responder` lets the oldest one go.
      await new Promise<void>(seguir => esperas.push(seguir))
      if (cual === 3) throw new Error('Sin base')
      return `Día ${cual}`
    },
    () => dia.get(),
  )
  const responder = () => esperas.shift()!()
  responder()
  expect(await consulta.respuesta()).toBe('Día 1')
  runInAction(() => dia.set(2))
  const pedida = consulta.respuesta()
  responder()
  expect(await pedida).toBe('Día 2')
  runInAction(() => dia.set(3))
  responder()
  // The third question failed, so nothing comes back, though `valor` still holds "Día 2".
  expect(await consulta.respuesta()).toBeUndefined()
  consulta.alCerrar()
})
