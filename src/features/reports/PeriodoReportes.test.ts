/*
 * Checks two promises of the report period: a query that follows its days drops an answer as soon
 * as they change, and a change of person puts the period back to this month.
 */
import { expect, it } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { registrar } from '#registry'
import { Consulta, estadoDe } from '#ui/lists/Consulta'
import { obtenerPeriodoReportes, PeriodoReportes } from './PeriodoReportes'

it('never leaves the figures of one month under the dates of another', async () => {
  const periodo = obtenerPeriodoReportes()
  // Each question puts its own function here, so the test decides when the latest one is answered:
  // with nothing it resolves to the days asked for, with an error it fails.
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

  // A failure must not bring back the answer for last month either.
  periodo.fijar('mes')
  responder(new Error('Sin base'))
  await expect.poll(() => consulta.falla).toBe('Sin base')
  expect(consulta.vigente).toBeUndefined()
  consulta.alCerrar()
})

it('speaks of this month again when somebody else comes, not when the same one is back', () => {
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  sesion.activarUsuarioLocal()
  const periodo = new PeriodoReportes()
  // Anything but `mes`, or the reset below would not show.
  periodo.fijar('ayer')
  const { usuarioActual } = sesion
  sesion.cerrar()
  sesion.activarUsuarioLocal(usuarioActual)
  expect(periodo.clave).toBe('ayer')
  sesion.activarUsuarioLocal({ ...usuarioActual, idUsuario: -7, usuario: 'maria' })
  expect(periodo.clave).toBe('mes')
  periodo.alCerrar()
})
