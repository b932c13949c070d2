import type { Page } from '@playwright/test'
import { expect as comprobar } from './prueba'
import type { Teclado } from './Teclado'

const expect = comprobar.configure({ timeout: 20_000 })

/** To another page; on a phone no faster than a thumb, whose next tap there would be taken for a slip of the one before. */
export const ir = (page: Page, ruta: string) =>
  page.evaluate(async hash => {
    location.assign(hash)
    if (matchMedia('(pointer: coarse)').matches) await new Promise(seguir => setTimeout(seguir, 550))
  }, `#${ruta}`)

/** A new ticket with one thing that the catalogue doesn't know. */
export async function venderSuelto(page: Page, teclado: Teclado, nombre: string, precio: string) {
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  await teclado.pulsar('F10')
  await teclado.escribir(nombre)
  await teclado.ir('Precio')
  await teclado.escribir(precio)
  await teclado.pulsar('Enter')
  await expect(page.getByText(nombre.toUpperCase())).toBeVisible()
}

/** Two nails at 45.50, without VAT, paid with the exact amount; or that much in cash and the rest by card. */
export async function vender(page: Page, teclado: Teclado, { efectivo = '' } = {}) {
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeVisible()
  await teclado.pulsar('F3')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  await teclado.pulsar('F10')
  await expect(page.getByLabel('Concepto / descripción')).toBeFocused()
  await teclado.escribir('CLAVO DE ACERO')
  await teclado.pulsar('Tab')
  await teclado.escribir('2')
  await teclado.pulsar('Tab')
  await teclado.escribir('45.50')
  await teclado.pulsar('Enter')
  await expect(page.getByText('CLAVO DE ACERO')).toBeVisible()
  await teclado.pulsar('F2')
  const pago = page.getByRole('dialog', { name: 'VENTA DE CONTADO' })
  await expect(pago).toBeVisible()
  if (efectivo) {
    await teclado.escribir(efectivo)
    await teclado.pulsar('F3')
    await pago.getByText('Tarjeta de débito').click()
    await teclado.escribir('1234')
  }
  await teclado.pulsar('Enter')
  await expect(pago).toHaveCount(0)
}

/** At the till: whoever was looked for in vain becomes a new customer; his form is open. */
export async function anotarCliente(page: Page, teclado: Teclado, nombre: string) {
  await teclado.pulsar('F6')
  await teclado.escribir(nombre)
  await teclado.ir('Opciones de cliente')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'Opciones de cliente' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('textbox', { name: 'Alias', exact: true })).toHaveValue(nombre.toUpperCase())
}
