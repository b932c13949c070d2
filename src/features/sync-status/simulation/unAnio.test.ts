/*
 * Lets two tills trade through a simulated year over one cloud, then checks money and goods
 * against independent sums. Time is moved by raising `hora.desfase`, which the code inside
 * `reloj.run` sees as the current date. After each step the tills sync, and the stock is noted as
 * months end. At the end both tills' reports for each month and for the whole year are compared
 * with sums taken from the cloud, and the last cuts of both drawers with the cloud's money totals.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fechaIso } from '#ui/text/formato'
import { cuentasNube, dineroNube } from './cuentasNube'
import { NubeInsegura } from './NubeInsegura'
import { abrirPuestos, azar, compararCuentas, HORA, reloj } from './pruebas'
import { sumasNube } from './sumasNube'

/** `PASOS=3000 SEMILLA=7 npx vitest run unAnio` makes it another year, with more to do. */
const PASOS = Number(process.env.PASOS ?? 150)
const ANIO = new Date().getFullYear() + 1

const { TZ } = process.env
beforeAll(() => {
  // Where the evening is the next day in UTC.
  process.env.TZ = 'America/Mexico_City'
})
// Assigning undefined to an environment variable would store the text "undefined", so a zone that
// wasn't set has to be deleted.
afterAll(() => {
  if (TZ === undefined) delete process.env.TZ
  else process.env.TZ = TZ
})

test('after a year at two tills every report agrees with the history, the cuts, the kardex and a plain sum', async () => {
  const n = azar(Number(process.env.SEMILLA ?? 1))
  const nube = new NubeInsegura(n)
  nube.fallas = 0
  const hora = { desfase: new Date(ANIO, 0, 1, 8).getTime() - Date.now() }
  const puestos = await abrirPuestos(n, nube, { cuantos: 2, hora })
  const [primero, segundo] = puestos.map(({ caja }) => caja) as [
    (typeof puestos)[0]['caja'],
    (typeof puestos)[0]['caja'],
  ]
  const alDia = async () => {
    for (const caja of [primero, segundo, primero]) await caja.sincronizar({ bajar: true })
  }
  await reloj.run(hora, async () => {
    await primero.surtir()
    await alDia()
    // Until the first cut nobody keeps books of a drawer.
    for (const caja of [primero, segundo]) await caja.cortar()

    /** What there was when each month ended. */
    const alCierre: ReadonlyMap<string, number>[] = []
    const terminados = () => (new Date().getFullYear() > ANIO ? 12 : new Date().getMonth())
    for (let paso = 0; paso < PASOS && alCierre.length < 12; paso++) {
      await (n(2) ? primero : segundo).trabajarConDinero()
      await alDia()
      // With 150 steps the bound is 1051200 / 150 = 7008 minutes. Even draws average half of that,
      // so all steps together cover about 525600 minutes, one year.
      hora.desfase += n((2 * 365 * 24 * 60) / PASOS) * (HORA / 60)
      // A long jump can pass several month ends when there are few steps, hence a loop. No work is
      // done between the jump and this reading, so the stock is still that of the month's end.
      while (alCierre.length < terminados()) alCierre.push(sumasNube(nube).stock)
    }

    const periodos = alCierre.map(
      (hay, mes) => [new Date(ANIO, mes, 1), new Date(ANIO, mes + 1, 0), hay] as const,
    )
    const todo = [new Date(ANIO, 0, 1), new Date(), sumasNube(nube).stock] as const
    for (const [desde, hasta, hay] of [...periodos, todo]) {
      const plano = cuentasNube(nube, fechaIso(desde), fechaIso(hasta))
      const [una, otra] = [
        await primero.leerCuentas({ desde, hasta }),
        await segundo.leerCuentas({ desde, hasta }),
      ]
      compararCuentas(una, plano, hay, fechaIso(hasta))
      compararCuentas(otra, plano, hay, `${fechaIso(hasta)}, second till`)
      expect(otra.papeles).toEqual(una.papeles)
    }

    const cortes = [await primero.cortar(), await segundo.cortar()]
    const suma = (...cifras: (keyof (typeof cortes)[0])[]) =>
      cortes.reduce((total, corte) => cifras.reduce((t, cifra) => t + corte[cifra], total), 0)
    const { credito, ventas, abonos, anticipos, pagosDeuda } = dineroNube(nube)
    const { vendido, gastos } = cuentasNube(nube, fechaIso(todo[0]), fechaIso(todo[1]))
    expect(ventas + credito).toBeCloseTo(vendido, 6)
    expect(suma('credito', 'saldoFavor')).toBeCloseTo(credito, 6)
    expect(suma('contado', 'abonos', 'entradas') - suma('devoluciones', 'devueltoBanco')).toBeCloseTo(
      ventas + abonos + anticipos,
      6,
    )
    expect(suma('gastos')).toBeCloseTo(gastos, 6)
    expect(suma('pagosDeuda')).toBeCloseTo(pagosDeuda, 6)
    for (const caja of [primero, segundo]) await caja.cerrar()
  })
}, 600_000)
