// @vitest-environment happy-dom
import { render, screen } from '@testing-library/react'
import { beforeAll, expect, it } from 'vitest'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { precargarVistas } from '#ui/vistaPerezosa'
import type { DatosArticulo } from './DatosArticulo'
import { AvisoGanancia } from './Margen'

// Vitest waits for what this returns before it runs the first case.
beforeAll(precargarVistas)

it.each([
  ['', '116', /falta el costo/],
  ['', '', /falta el costo/],
  ['100', '116', /el margen es ≤ 0/],
  ['100', '', undefined],
  ['80', '116', undefined],
])(
  'with a cost of «%s» and a price of «%s» says before saving why no profit can be put aside',
  (costo, precio, aviso) => {
    // The cost is without tax and the price with 16 %: 116 / 1.16 = 100, so a cost of 100 leaves
    // nothing and one of 80 leaves 20.
    const precios = { costo, costoConIva: false, precio, conIva: true, tasaIva: '16' }
    const datos = { ...precios, esServicio: false, separarGananciaInventario: true } as DatosArticulo
    const { unmount } = render(<AvisoGanancia datos={datos} />, { wrapper: RaizInterfaz })
    // No notice becomes an empty text, which only /^$/ accepts.
    expect(screen.queryByText(/^Aviso/)?.textContent ?? '').toMatch(aviso ?? /^$/)
    unmount()
  },
)
