// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { DialogoProductoLibre } from './DialogoProductoLibre'

afterEach(cleanup)

it('gives something away by mouse, too, once its price was looked at', async () => {
  // Prices are typed without tax and conIva returns them as they are, so the amounts reach cerrar
  // unchanged.
  registrar('PreferenciasApp', { tecleaPreciosConIva: false } as never)
  const cerrar = vi.fn()
  render(<DialogoProductoLibre conIva={precio => precio} cerrar={cerrar} />, { wrapper: RaizInterfaz })
  const boton = screen.getByRole('button', { name: 'Agregar' })
  // A simulated click moves no focus by itself, so the button takes it first, as under a real
  // mouse.
  const presionar = () => {
    boton.focus()
    fireEvent.click(boton)
  }
  fireEvent.change(screen.getByLabelText(/^Concepto/), { target: { value: 'bolsa' } })
  // The price still reads '0' and had no focus yet, so this press only leads there; the second one
  // closes.
  presionar()
  await waitFor(() => expect(document.activeElement).toBe(screen.getByLabelText(/^Precio unitario/)))
  expect(cerrar).not.toHaveBeenCalled()
  presionar()
  await waitFor(() =>
    expect(cerrar).toHaveBeenCalledWith({ descripcion: 'BOLSA', cantidad: 1, precioUnitario: 0 }),
  )
})
