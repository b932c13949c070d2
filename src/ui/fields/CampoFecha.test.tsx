// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { fechaCorta } from '../text/formato'
import { CampoFecha } from './CampoFecha'

// Only `Date` is faked, so promises and timers run as usual. Months count from 0: today is 20 June
// 2027, at noon.
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2027, 5, 20, 12) }))
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Written at each render, so a test can read what the field last handed over.
 */
let valor: Date | undefined
interface Limites {
  desde?: Date
  hasta?: Date
  yaFue?: boolean
}
/**
 * Starts at 1 February 2027, the day that must still stand after a text is refused; `opcional`
 * lets an empty text clear it.
 */
const Prueba = (limites: Limites) => {
  const [elegido, elegir] = useState<Date | undefined>(new Date(2027, 1, 1))
  valor = elegido
  return <CampoFecha etiqueta="Garantía" valor={elegido} alCambiar={elegir} opcional {...limites} />
}

/**
 * 10 July 2027 lies ahead, so "9/7" means 2028. 20 June at midnight is past by noon, so the search
 * starts a year back, on 21 June 2026, and "5/12" falls in 2026. `yaFue` starts there too but sets
 * no limit: a written year may name tomorrow.
 */
const [desde, hasta] = [new Date(2027, 6, 10), new Date(2027, 5, 20)]

it.each<[string, string, string | undefined, Limites]>([
  ['15/03/2028', '15/03/2028', undefined, {}],
  ['150328', '15/03/2028', undefined, {}],
  ['', '', undefined, {}],
  ['31/02/2028', '01/02/2027', 'Escribe el día como 15/03/2028', {}],
  ['9/7', '09/07/2028', undefined, { desde }],
  ['5/12', '05/12/2026', undefined, { hasta }],
  ['19/6', '19/06/2027', undefined, { yaFue: true }],
  ['20/6', '20/06/2027', undefined, { yaFue: true }],
  ['21/6/27', '21/06/2027', undefined, { yaFue: true }],
  ['9/7/27', '01/02/2027', 'Escribe el día como 15/03/2028, desde el 10/07/2027', { desde }],
])('takes "%s" as %s', (texto, dia, falla, limites) => {
  render(<Prueba {...limites} />, { wrapper: RaizInterfaz })
  const campo = screen.getByLabelText<HTMLInputElement>('Garantía')
  fireEvent.change(campo, { target: { value: texto } })
  // A form asks for this before it saves.
  expect(campo.dataset.ilegible).toBe(falla)
  fireEvent.blur(campo)
  expect(fechaCorta(valor)).toBe(dia)
  // Leaving the field turns a readable "150328" into 15/03/2028, while a refused text stays as
  // typed beside its message.
  expect(campo.value).toBe(falla ? texto : dia)
  expect(Boolean(falla && screen.queryByText(falla))).toBe(Boolean(falla))
})
