/*
 * Sets several TurnoLectura objects against one another. They share one set of running lists and
 * one queue of waiters for the whole module, so a test has to end the readings it began, or they
 * would hold up the next test.
 */
import { expect, test } from 'vitest'
import { TurnoLectura } from './TurnoLectura'

const alFinal = () => new Promise(seguir => setTimeout(seguir))

test('whom somebody asked for last is read first, what is read ahead of time last', async () => {
  const [adelantada, pantallaAnterior, pantalla] = [
    new TurnoLectura(),
    new TurnoLectura(),
    new TurnoLectura(),
  ]
  const pasos: string[] = []
  pantallaAnterior.pedir()
  for (const turno of [adelantada, pantallaAnterior, pantalla]) turno.empezar()
  // The requests now stand at 0, 1 and 2, so the first two lists wait in `ceder` and this one
  // passes at once.
  pantalla.pedir()
  void adelantada.ceder().then(() => pasos.push('adelantada'))
  void pantallaAnterior.ceder().then(() => pasos.push('pantalla anterior'))
  await pantalla.ceder()
  await alFinal()
  expect(pasos).toEqual([])

  // Somebody went back to it.
  pantallaAnterior.pedir()
  await alFinal()
  expect(pasos).toEqual(['pantalla anterior'])
  pantallaAnterior.terminar()
  await alFinal()
  expect(pasos).toEqual(['pantalla anterior'])
  // Also where its business has closed meanwhile.
  pantalla.terminar()
  await alFinal()
  expect(pasos).toEqual(['pantalla anterior', 'adelantada'])
  adelantada.terminar()
})

test('a list goes on all the same where the more urgent one waits for it', async () => {
  const [sucursales, articulos] = [new TurnoLectura(), new TurnoLectura()]
  for (const turno of [sucursales, articulos]) {
    turno.pedir()
    turno.empezar()
  }
  const leidas = sucursales.ceder().then(() => sucursales.terminar())
  // `articulos` asked later and never finishes a portion, so what ends this wait is the 250 ms
  // limit.
  await leidas
  articulos.terminar()
})
