// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { precioConIva } from '#business/price/precioConIva'
import { registrar } from '#registry'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import type { LineasVenta } from '../lines/LineasVenta'
import { abrirLinea, lineaLibre } from '../lines/lineas'
import { DialogoPrecioLinea } from './DialogoPrecioLinea'

// A dialog that still moves when the page is gone fails the whole run.
afterEach(cleanup)

it('charges a price as it was typed, with VAT or without, and leaves one alone that nobody touched', async () => {
  const cambiar = vi.fn()
  registrar('PreferenciasApp', {
    permitirPrecioMenorCatalogo: true,
    tecleaPreciosConIva: false,
    cambiar,
  } as never)
  // Answering false keeps the dialog open, which lets one rendering be saved again and again.
  const cambiarPrecio = vi.fn(async () => false)
  // Net price with more decimals than the field shows: times 1.16 it is 7.00, while the field
  // reads 6.03.
  const linea = abrirLinea(lineaLibre('Flete', 1, 6.034483))
  render(
    <DialogoPrecioLinea
      lineas={{ cambiarPrecio, conIva: precioConIva, establecido: () => undefined } as never as LineasVenta}
      linea={linea}
      cerrar={() => {}}
    />,
    { wrapper: RaizInterfaz },
  )
  const campo = screen.getByLabelText<HTMLInputElement>('Costo unitario')
  const seGuarda = async (precio: number) => {
    fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
    await waitFor(() => expect(cambiarPrecio).toHaveBeenLastCalledWith(linea, precio))
  }
  // Saved untouched, it must go out with all six decimals and not as the 6.03 on screen.
  await seGuarda(6.034483)
  // Throws where the text is missing, so it is a check in itself.
  screen.getByText('El cliente paga $7.00 con IVA')
  // Nobody has typed yet, so the switch rewrites the field and leaves the net price behind it.
  fireEvent.click(screen.getByRole('switch', { name: /^c\/IVA/ }))
  expect(campo.value).toBe('7.00')
  // The next price is typed the same way.
  expect(cambiar).toHaveBeenCalledWith({ tecleaPreciosConIva: true })
  await seGuarda(6.034483)
  // With VAT on, 1,160 / 1.16 gives the 1000 expected next; the thousands comma must not get in
  // the way.
  fireEvent.change(campo, { target: { value: '1,160' } })
  await seGuarda(1000)
  // What was typed stays as it is, whichever way it is meant.
  fireEvent.click(screen.getByRole('switch', { name: /^c\/IVA/ }))
  expect(campo.value).toBe('1,160')
  // With the switch off the same text is a net price, so 1160 is saved undivided.
  await seGuarda(1160)
  fireEvent.click(screen.getByRole('switch', { name: /^c\/IVA/ }))
  await seGuarda(1000)
})

it('takes a price as what the customer pays where the document has no VAT', async () => {
  // The remembered habit is typing with VAT, which must not count in this document.
  registrar('PreferenciasApp', { permitirPrecioMenorCatalogo: true, tecleaPreciosConIva: true } as never)
  const cambiarPrecio = vi.fn(async () => false)
  // `conIva` gives the price back unchanged, and that is how the dialog recognizes a document
  // without VAT.
  const sinIva = { cambiarPrecio, conIva: (precio: number) => precio, establecido: () => undefined }
  const linea = abrirLinea(lineaLibre('Flete', 1, 100))
  render(<DialogoPrecioLinea lineas={sinIva as never as LineasVenta} linea={linea} cerrar={() => {}} />, {
    wrapper: RaizInterfaz,
  })
  const campo = screen.getByLabelText<HTMLInputElement>('Costo unitario')
  expect(campo.value).toBe('100.00')
  fireEvent.change(campo, { target: { value: '90' } })
  fireEvent.click(screen.getByRole('button', { name: 'Guardar' }))
  // 90 goes out as 90; divided by 1.16 it would have been 77.586207.
  await waitFor(() => expect(cambiarPrecio).toHaveBeenLastCalledWith(linea, 90))
})
