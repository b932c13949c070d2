// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { RaizInterfaz } from '#ui/RaizInterfaz'
import { pedirAbono } from './pedirAbono'

afterEach(cleanup)

it('a discount leaves so much less to be paid where all of it was, and no more than is owed', async () => {
  await abrirBaseDePrueba()
  const pedido = pedirAbono('Renta', 205)
  // The dialog is already on top when pedirAbono returns. Its promise is kept aside and awaited at
  // the end, because it settles only once cerrar is called.
  const dialogo = navegador.tope!
  const cerrar = (respuesta?: unknown) => navegador.cerrarEntrada(dialogo, respuesta)
  render(dialogo.dibujar!(cerrar), { wrapper: RaizInterfaz })
  const campo = (nombre: RegExp) => screen.getByRole<HTMLInputElement>('textbox', { name: nombre })
  const escribir = (nombre: RegExp, value: string) => fireEvent.change(campo(nombre), { target: { value } })
  escribir(/Descuento/, '5')
  // 205.00 was proposed, which is all of it, so a discount of 5 brings the amount down to 200.00.
  expect(campo(/Monto/).value).toBe('200.00')
  // 203 + 5 = 208, more than the 205 that are owed.
  escribir(/Monto/, '203')
  fireEvent.click(screen.getByRole('button', { name: 'Abonar' }))
  await screen.findByText(/no puede exceder lo que debe/)
  // Rounded to whole cents this is 0, which is refused once there is no discount beside it.
  escribir(/Monto/, '0.004')
  escribir(/Descuento/, '')
  fireEvent.click(screen.getByRole('button', { name: 'Abonar' }))
  await screen.findByText(/debe ser mayor a 0/)
  escribir(/Monto/, '150')
  // 150 is not all of 205, so this discount leaves the amount as typed.
  escribir(/Descuento/, '10')
  fireEvent.click(screen.getByRole('button', { name: 'Abonar' }))
  expect(await pedido).toEqual({ monto: 150, descuento: 10, nota: '' })
})
