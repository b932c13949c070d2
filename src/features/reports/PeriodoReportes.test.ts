import { expect, it } from 'vitest'
import { Consulta, estadoDe } from './Consulta'
import { obtenerPeriodoReportes } from './PeriodoReportes'

it('never leaves the figures of one month under the dates of another', async () => {
  const periodo = obtenerPeriodoReportes()
  let responder = (_: unknown) => {}
  const consulta = new Consulta(
    dias => new Promise<typeof dias>((si, no) => (responder = falla => (falla ? no(falla) : si(dias)))),
    () => periodo.dias,
  )
  responder(undefined)
  await expect.poll(() => consulta.vigente).toEqual(periodo.dias)

  periodo.fijar('mesPasado')
  await expect.poll(() => consulta.vigente).toBeUndefined()
  expect(estadoDe(consulta).cargada).toBe(false)
  responder(undefined)
  await expect.poll(() => consulta.vigente).toEqual(periodo.dias)

  periodo.fijar('mes')
  responder(new Error('Sin base'))
  await expect.poll(() => consulta.falla).toBe('Sin base')
  expect(consulta.vigente).toBeUndefined()
  consulta.alCerrar()
})
