/*
 * Checks that a `Consulta` asks again on the return to its page: `hay` is a plain variable that
 * tells nobody of its change from 98 to 97, so only coming back can bring the new answer.
 */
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
  hay = 97
  await regresar()
  await expect.poll(() => consulta.valor).toBe(97)
  consulta.alCerrar()
})
