import { expect, it } from 'vitest'
import { fechaIso } from '../text/formato'
import { conDesde, periodosRapidos, resumenSucursales, sucursalesOfrecidas } from './periodos'

it('offers the usual periods', () => {
  const rapidos = periodosRapidos(new Date(2025, 2, 5, 18, 30))
  const textos = Object.values(rapidos).map(({ desde, hasta }) => `${fechaIso(desde)} ${fechaIso(hasta)}`)
  expect(textos).toEqual([
    '2025-01-01 2025-03-05',
    '2024-01-01 2024-12-31',
    '2024-12-05 2025-03-05',
    '2000-01-01 2025-03-05',
  ])
  expect(rapidos['Este año']?.hasta.getHours()).toBe(0)
})

it('moves the end along with a start that would pass it', () => {
  const [enero, marzo, mayo] = [0, 2, 4].map(mes => new Date(2025, mes, 1)) as [Date, Date, Date]
  expect(conDesde({ desde: enero, hasta: marzo }, mayo)).toEqual({ desde: mayo, hasta: mayo })
  expect(conDesde({ desde: marzo, hasta: mayo }, enero)).toEqual({ desde: enero, hasta: mayo })
})

const sucursales = [
  { id: 1, nombre: ' Centro ' },
  { id: 2, nombre: '' },
  { id: 3, nombre: 'Vieja', eliminado: ' s' },
  { nombre: 'Sin número' },
]

it('offers only branches that are still there', () => {
  expect(sucursalesOfrecidas(sucursales).map(({ id }) => id)).toEqual([1, 2])
})

it.each([
  [true, [], 'Todas las sucursales'],
  [false, [], 'Sin sucursales'],
  [false, [undefined], 'Sin sucursal'],
  [false, [1], 'Centro'],
  [false, [2], 'Sucursal #2'],
  [false, [9], 'Sucursal #9'],
  [false, [1, 2, undefined], '3 sucursales'],
])('all: %s, chosen: %o → %s', (todas, elegidas, resumen) => {
  expect(resumenSucursales(todas, new Set(elegidas), sucursales)).toBe(resumen)
})
