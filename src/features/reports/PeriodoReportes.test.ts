import { expect, it } from 'vitest'
import { Consulta } from './Consulta'
import { deEstosDias, obtenerPeriodoReportes } from './PeriodoReportes'

it('never leaves the figures of one month under the dates of another', async () => {
  const periodo = obtenerPeriodoReportes()
  let responder = (_: unknown) => {}
  const consulta = new Consulta(
    dias => new Promise<typeof dias>((si, no) => (responder = falla => (falla ? no(falla) : si(dias)))),
    () => periodo.dias,
  )
  responder(undefined)
  await expect.poll(() => deEstosDias(consulta)).toEqual(periodo.dias)

  periodo.fijar('mesPasado')
  await expect.poll(() => deEstosDias(consulta)).toBeUndefined()
  responder(undefined)
  await expect.poll(() => deEstosDias(consulta)).toEqual(periodo.dias)

  periodo.fijar('mes')
  responder(new Error('Sin base'))
  await expect.poll(() => consulta.falla).toBe('Sin base')
  expect(deEstosDias(consulta)).toBeUndefined()
  consulta.alCerrar()
})
