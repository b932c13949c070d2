/*
 * Takes one till through the life of its PINs, from the owner's first to the loss of them all. The
 * owner makes a PIN and two sellers, the till is locked, and one seller comes in and finds fewer
 * things open to him. Then the host is stopped, two folders are deleted from its data, and the
 * next start has to say so. Each step builds on what the one before left in the shop, so their
 * order counts.
 */
import fs from 'node:fs'
import type { Page } from '@playwright/test'
import { expect, test } from './prueba'
import { ir } from './vender'

const FOTOS = process.env.FOTOS
/**
 * Leaves the page at 1280 by 800 when it takes pictures; without FOTOS nothing is resized and
 * nothing waits.
 */
const foto = async (page: Page, nombre: string) => {
  if (!FOTOS) return
  for (const width of [390, 1280]) {
    await page.setViewportSize({ width, height: 800 })
    await page.waitForTimeout(500)
    await page.screenshot({ path: `${FOTOS}/${nombre}-${width}.png` })
  }
}

test('at a till without an account everybody comes in by his PIN, and nobody once the PINs are gone', async ({
  page,
  teclado,
  tienda,
}) => {
  const enRuta = (ruta: string) => expect(page).toHaveURL(url => url.hash === `#${ruta}`)
  await ir(page, '/perfil')
  await page.getByRole('button', { name: 'Crear PIN' }).click()
  await foto(page, 'crear-pin')
  await teclado.escribir('2468')
  await teclado.pulsar('Enter')
  await teclado.escribir('2468')
  await teclado.pulsar('F2')
  await teclado.pulsar('F2')
  await expect(page.getByText('PIN guardado en este equipo')).toBeVisible()

  for (const nombre of ['lupita', 'memo']) {
    await page.getByRole('button', { name: 'Agregar vendedor' }).click()
    await teclado.escribir(nombre)
    for (const _ of ['PIN', 'otra vez']) {
      await teclado.pulsar('Enter')
      await teclado.escribir('1357')
    }
    await teclado.pulsar('Enter')
    await page.getByRole('button', { name: 'Entendido, crear', exact: true }).click()
    await expect(page.getByText(`Vendedor «${nombre}» creado`)).toBeVisible()
  }
  const verExportables = async (cuantos: number) => {
    for (const ruta of ['/listar-clientes', '/sincronizacion']) {
      await ir(page, ruta)
      await enRuta(ruta)
      // The heading is awaited before the buttons are counted: a page not yet drawn has no
      // buttons, and a count of 0 would hold there for nothing.
      await expect(page.getByRole('heading', { level: 1 })).toHaveText(/Clientes|Sincronización/)
      await expect(page.getByRole('button', { name: /^Exportar/ })).toHaveCount(cuantos)
    }
  }
  await verExportables(1)
  await teclado.pulsar('Control+Shift+L')
  await enRuta('/auth-usuarios')
  // What was said to the owner is gone with him.
  await expect(page.getByText('Vendedor «memo» creado')).toHaveCount(0)
  await foto(page, 'bloqueo')
  await teclado.pulsar('F7')
  await foto(page, 'quien-eres')
  // Both sellers have the same PIN, so it is the name picked here that decides who comes in.
  await page.getByText('memo').click()
  await teclado.escribir('1357')
  await teclado.pulsar('Enter')
  await enRuta('/')
  // Nor does he take the shop's data home.
  await verExportables(0)
  // What it owes isn't his to read either, though he knows the address.
  await ir(page, '/deuda-proveedor')
  await expect(page.getByText('No tienes permiso para abrir esta pantalla')).toBeVisible()
  await teclado.pulsar('Enter')
  // Whoever worked there last is the one who is asked.
  await teclado.pulsar('Control+Shift+L')
  await expect(page.getByText('memo')).toBeVisible()

  // The host has ended before the folders go, so it can't write them again on its way out. The
  // later restart finds it stopped and goes straight on to the new start.
  await tienda.detener()
  for (const carpeta of ['secretos', 'secretos-copia'])
    fs.rmSync(`${tienda.carpeta}/${carpeta}`, { recursive: true })
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await expect(page.getByText('perdió lo que guarda sus PIN')).toBeVisible()
  await foto(page, 'sin-llaves')
})
