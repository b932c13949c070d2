/*
 * Builds punches by hand and checks the shifts that are made of them. Mostly `turnosDe` pairs the
 * punches first, and its result goes on to what sums hours, picks weeks, orders shifts or tells
 * who is here; `salidaA` and the legal limit are asked directly. The moment that counts as now is
 * handed in wherever shifts are made, so the outcome doesn't hang on the day on which the tests
 * run.
 */
import { describe, expect, it } from 'vitest'
import type { Checada } from './Checada'
import {
  estadoLimiteLegal,
  horasTrabajadas,
  limiteLegalSemanal,
  porUltimaChecada,
  presenciaDe,
  salidaA,
  turnosDe,
  turnosDeSemana,
  turnosPorPagar,
} from './turnos'

/**
 * Gives each punch an id of its own; `turnosDe` orders punches of the same instant by it.
 */
let n = 0
/** Days of January 2027: the 4th is a Monday. */
const checada = (momento: string, tipo: Checada['tipo'] = 'entrada', idEmpleado = 'ana'): Checada => ({
  idUuid: `c${n++}`,
  idEmpleado,
  idSucursal: '',
  tipo,
  horaEquipo: new Date(`2027-01-${momento}`),
  horaServidor: undefined,
  anotadaPor: '',
})
/**
 * Friday noon. An arrival counts as forgotten after 16 hours, so one from before 20:00 on Thursday
 * is no longer open.
 */
const ahora = new Date('2027-01-08T12:00')

describe('working hours', () => {
  it('are those between coming and going, whatever the tills took them for', () => {
    // The departure on the 4th has no arrival before it and becomes a forgotten shift; the arrival
    // at 16:30 closes the one of 08:00.
    const turnos = turnosDe([checada('05T08:00'), checada('05T16:30'), checada('04T08:00', 'salida')], ahora)
    expect(turnos.map(({ salida, olvidada }) => [Boolean(salida), olvidada])).toEqual([
      [true, false],
      [false, true],
    ])
    expect(horasTrabajadas(turnos)).toBe(8.5)
  })

  it('aren’t spoilt by a punch that was forgotten, nor by two arrivals of tills that knew nothing of each other', () => {
    const horas = (...suyas: Checada[]) => horasTrabajadas(turnosDe(suyas, ahora))
    const lunes = [checada('04T09:00'), checada('04T14:00', 'salida'), checada('04T18:00')]
    const martes = [
      ...[checada('05T09:00'), checada('05T14:00', 'salida')],
      ...[checada('05T15:00'), checada('05T18:00', 'salida')],
    ]
    // On Monday 18:00 stays without an end, so 09:00 to 14:00 gives 5; Tuesday gives 5 + 3.
    expect(horas(...lunes, ...martes)).toBe(5 + 8)
    // On Tuesday morning nobody has worked through the night.
    expect(horas(...lunes, martes[0]!)).toBe(5)
    // The owner notes when he came back on Monday.
    expect(horas(...lunes, checada('04T15:00'), ...martes)).toBe(8 + 8)
    // A departure follows the second arrival within 16 hours, so he came at 10:00, and the arrival
    // at 09:00 counts nothing.
    expect(horas(checada('06T09:00'), checada('06T10:00'), checada('06T14:00', 'salida'))).toBe(4)
  })

  it('of whoever has just gone come before those of who came after him', () => {
    const turnos = turnosDe(
      [checada('05T08:00'), checada('05T09:00', 'entrada', 'luis'), checada('05T16:00', 'salida')],
      new Date('2027-01-05T16:01'),
    )
    // By arrival alone Luis would stand first, 09:00 against 08:00; Ana's departure at 16:00 puts
    // her before him.
    expect(porUltimaChecada(turnos).map(({ idEmpleado }) => idEmpleado)).toEqual(['ana', 'luis'])
  })

  it('of a night belong to the week in which it began', () => {
    const turnos = turnosDe(
      [checada('10T22:00'), checada('11T06:00', 'salida')],
      new Date('2027-01-12T12:00'),
    )
    expect(horasTrabajadas(turnosDeSemana(turnos, new Date('2027-01-10T12:00')))).toBe(8)
    expect(turnosDeSemana(turnos, new Date('2027-01-12T12:00'))).toEqual([])
  })

  it('end at the hour that the owner was told, after midnight too; no shift is as long as a day', () => {
    // The clock bears a date in February on purpose: its hours and minutes count, the day comes
    // from the arrival.
    const [tarde, reloj] = [checada('10T18:00'), (hora: string) => new Date(`2027-02-01T${hora}`)]
    expect(salidaA(tarde, reloj('23:15'))).toEqual(new Date('2027-01-10T23:15'))
    expect(salidaA(tarde, reloj('02:00'))).toEqual(new Date('2027-01-11T02:00'))
    // The same hour as the arrival means the next day, and 24 hours are more than the 16 allowed.
    expect(salidaA(tarde, reloj('18:00'))).toBeUndefined()
  })

  it('of last week are those until Sunday midnight', () => {
    const turnos = turnosDe([checada('10T08:00'), checada('10T16:00'), checada('11T08:00')], ahora)
    const { estaSemana, laPasada } = turnosPorPagar(turnos, new Date('2027-01-11T09:00'))
    expect([estaSemana.length, horasTrabajadas(laPasada)]).toEqual([1, 8])
  })

  it('end where somebody forgot to say that he went: the next morning he comes', () => {
    const turnos = turnosDe([checada('07T08:00'), checada('08T08:00')], ahora)
    expect(horasTrabajadas(turnos)).toBe(0)
    expect(turnos.map(({ olvidada }) => olvidada)).toEqual([false, true])
    expect(presenciaDe(turnos, ahora)).toBe('presente')
  })

  it('are held against what the law allows that year', () => {
    // For 2025 the formula gives 50 and for 2040 it gives 20; both are held within 40 and 48.
    expect([2025, 2026, 2027, 2030, 2040].map(limiteLegalSemanal)).toEqual([48, 48, 46, 40, 40])
    expect([41.5, 43.2, 48, 48.02].map(horas => estadoLimiteLegal(2026, horas))).toEqual([
      'normal',
      'cerca_limite',
      'cerca_limite',
      'limite_excedido',
    ])
  })
})

it('who is here today', () => {
  // At noon Luis has been in for 13 hours and is still here, Eva for more than three days, which
  // counts as forgotten. Ana's second arrival is read as her departure.
  const turnos = turnosDe(
    [
      checada('08T08:00'),
      checada('08T11:00'),
      checada('07T23:00', 'entrada', 'luis'),
      checada('05T08:00', 'entrada', 'eva'),
    ],
    ahora,
  )
  expect(
    ['ana', 'luis', 'eva', 'raul'].map(quien =>
      presenciaDe(
        turnos.filter(({ idEmpleado }) => idEmpleado === quien),
        ahora,
      ),
    ),
  ).toEqual(['salio', 'presente', 'sin_registro', 'sin_registro'])
})
