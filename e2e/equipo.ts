/*
 * Gives a test a second, independent shop program with its own page, and signs a cloud account in
 * on it. `nuevoEquipo` comes first, and the page it returns is what the sign-in helpers work on.
 */
import type { Browser, Page } from '@playwright/test'
import { prepararDatos } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'
import { ir } from './vender'

/** A device of its own: another data folder, another browser. Its `tienda` is to be deleted. */
export async function nuevoEquipo(browser: Browser, nube: string) {
  const tienda = new Tienda()
  // The data has to be in the folder before the program starts on it.
  await prepararDatos(tienda.carpeta)
  await tienda.iniciar('--nube', nube)
  const page = await (await browser.newContext({ locale: 'es-MX' })).newPage()
  await page.goto(tienda.direccion)
  await page.locator('[data-lugar]').first().waitFor()
  return { tienda, page, teclado: new Teclado(page) }
}

export async function entrar(page: Page, correo: string, contrasena: string) {
  await ir(page, '/auth-usuarios')
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.keyboard.press('Enter')
  // Typed without naming a field: it relies on the Enter above having moved focus to the password.
  await page.keyboard.type(contrasena)
  await page.keyboard.press('Enter')
}

/** Without a PIN yet: "Más tarde". */
export async function entrarSinPin(page: Page, correo: string, contrasena: string) {
  await entrar(page, correo, contrasena)
  // The PIN dialog may ask to create or to enter one; Escape puts off either, and the hash `#/`
  // then tells that sign-in is over.
  await page.getByText('Crea tu PIN').or(page.getByText('Escribe tu PIN')).first().waitFor()
  await page.keyboard.press('Escape')
  await page.waitForURL(url => url.hash === '#/')
}
