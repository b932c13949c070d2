// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { afterEach, expect, it } from 'vitest'
import { RaizInterfaz } from '../RaizInterfaz'
import { CampoNumero } from './CampoNumero'

afterEach(cleanup)

/**
 * Feeds each number read back into the field, as a controller does, so typed text has to survive
 * that round trip.
 */
function Campo({ tipo, inicial }: { tipo: 'dinero' | 'decimal'; inicial: number }) {
  const [valor, setValor] = useState<number | undefined>(inicial)
  return <CampoNumero etiqueta="Monto" tipo={tipo} valor={valor} alCambiar={setValor} />
}

it.each([
  ['dinero', 478.5, '478.50'],
  ['dinero', 0.125, '0.125'],
  ['decimal', 2.5, '2.5'],
] as const)(
  '%s: %s is written as one reads it, and what is typed stays as it stands',
  (tipo, inicial, texto) => {
    render(<Campo tipo={tipo} inicial={inicial} />, { wrapper: RaizInterfaz })
    const campo = screen.getByLabelText<HTMLInputElement>('Monto')
    // Entering swaps the resting form for the plain one. 0.125 would round to 0.13 with two
    // decimals, which is another number, so all its digits are shown.
    fireEvent.focus(campo)
    expect(campo.value).toBe(texto)
    fireEvent.change(campo, { target: { value: '12.' } })
    // The typed text stays while reading it again gives the value held; otherwise money would jump
    // to "12.00" under the cursor.
    expect(campo.value).toBe('12.')
  },
)
