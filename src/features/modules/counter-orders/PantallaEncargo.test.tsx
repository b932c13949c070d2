// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { Entrada } from '#nav/routes/Entrada'
import { ContextoEntrada } from '#nav/routes/pagina'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import PantallaEncargo from './PantallaEncargo'

afterEach(cleanup)

// Names a part, overwrites its price, names the same part again and then another one. The typed
// price has to outlast the third step and give way at the fourth.
it('keeps the price that was agreed for a part, and asks it for no other one', async () => {
  await abrirCaja({
    modulos: { encargos: true },
    articulos: [
      { nombre: 'Marcha', precioVenta: 500 },
      { nombre: 'Alternador', precioVenta: 450 },
    ],
  })
  render(
    <ContextoEntrada value={new Entrada({ tipo: 'pagina', nombre: '/nuevo-encargo' })}>
      <PantallaEncargo />
    </ContextoEntrada>,
    { wrapper: RaizInterfaz },
  )
  const pieza = screen.getByRole<HTMLInputElement>('textbox', { name: /^Descripción de la refacción/ })
  const precio = screen.getByRole<HTMLInputElement>('textbox', { name: /^Precio unit/ })
  // Types a name and leaves the field, without picking from a list.
  const nombrar = (nombre: string) => {
    pieza.focus()
    fireEvent.change(pieza, { target: { value: nombre } })
    pieza.blur()
  }
  nombrar('marcha')
  // 580.00 is the 500 of the article plus 16 %, as 522.00 below is 450 plus 16 %.
  await vi.waitFor(() => expect([pieza.value, precio.value]).toEqual(['Marcha', '580.00']))
  fireEvent.change(precio, { target: { value: '400' } })
  nombrar('marcha')
  await vi.waitFor(() => expect(pieza.value).toBe('Marcha'))
  // The price is set after an awaited lookup, so a wrong overwrite could come later than the name.
  // The short wait gives it time to show.
  await new Promise(listo => setTimeout(listo, 20))
  expect(precio.value).toBe('400')
  nombrar('alternador')
  await vi.waitFor(() => expect([pieza.value, precio.value]).toEqual(['Alternador', '522.00']))
})
