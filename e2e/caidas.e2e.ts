/*
 * Kills the shop's process at awkward moments and checks what is left on disk. The first test
 * speaks to the host directly, without a browser, writes as fast as it can and compares each
 * restart with the list of writes that were confirmed. The other two use the page: they cut off a
 * first start and the recovery of a damaged database after various delays, and expect the next
 * start to come through.
 */
import fs from 'node:fs'
import path from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { WebSocket } from 'ws'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { prepararDatos } from './prueba'
import { articulos, surtir } from './surtir'
import { Tienda } from './Tienda'

const caidas = 100
const tiendas = 4

/**
 * A sale and its payment are written in one transaction, so after a cut either both rows are there
 * or neither.
 */
const esquema = {
  version: 1,
  crear: [
    { sql: 'CREATE TABLE venta (id INTEGER PRIMARY KEY)' },
    { sql: 'CREATE TABLE pago (venta INTEGER)' },
  ],
  pasos: {},
}

async function conectar({ direccion }: Tienda) {
  // The shop's address carries the key after its #. The origin is passed on by hand, as this
  // WebSocket, unlike a browser's, does not send one by itself.
  const { origin: origen, hash } = new URL(direccion)
  class Socket extends WebSocket {
    constructor(url: string, protocolos: string[]) {
      super(url, protocolos, { origin: origen })
    }
  }
  return conectarPuertos({
    origen,
    llave: hash.slice(1),
    WebSocket: Socket as unknown as typeof globalThis.WebSocket,
  })
}

/** Sells until the power goes out, again and again; after each cut everything confirmed must be there. */
async function venderEntreCaidas(cortes: number) {
  const tienda = new Tienda()
  const confirmadas: number[] = []
  let ultima = 0
  // Ctrl+C half-way through a write comes last.
  const finales = [...Array<NodeJS.Signals>(cortes).fill('SIGKILL'), 'SIGINT', undefined] as const
  for (const final of finales) {
    await tienda.iniciar()
    const { bases, preferencias, conexion } = await conectar(tienda)
    const base = await bases.abrir('tienda.db', esquema)
    const ventas = (await base.consultar<{ id: number }>('SELECT id FROM venta')).map(fila => fila.id)
    const pagos = (await base.consultar<{ venta: number }>('SELECT venta FROM pago')).map(fila => fila.venta)
    expect(new Set(pagos)).toEqual(new Set(ventas))
    const guardadas = new Set(ventas)
    // This holds in one direction. A sale that was stored but whose answer was lost in the cut may
    // be there without being in the list.
    expect(confirmadas.filter(id => !guardadas.has(id))).toEqual([])
    // May be ahead of the list, since the cut can fall between the saving and the push, but not
    // behind it.
    expect(preferencias.leer('ultima') ?? 0).toBeGreaterThanOrEqual(confirmadas.at(-1) ?? 0)
    if (!final) break

    // Between one and ten more confirmed sales before the cut, so that it does not fall at a
    // regular point.
    const meta = confirmadas.length + 1 + Math.floor(Math.random() * 10)
    const vender = async () => {
      for (;;) {
        // The counter goes on across restarts. A number whose fate is unknown is not used again,
        // which could break the primary key.
        const id = ++ultima
        await base.transaccion([
          { sql: 'INSERT INTO venta VALUES (?)', args: [id] },
          { sql: 'INSERT INTO pago VALUES (?)', args: [id] },
        ])
        await preferencias.guardar('ultima', id)
        // Comes last on purpose: a sale counts as confirmed once both writes have been answered.
        confirmadas.push(id)
      }
    }
    // The loop has no end of its own; the cut makes a write fail, and that failure is expected.
    const cortada = vender().catch(() => {})
    while (confirmadas.length < meta) await new Promise(seguir => setTimeout(seguir, Math.random() * 4))
    await tienda.detener(final)
    conexion.cerrar()
    // The old loop must be over before the next round starts, or it could still add to the list
    // while that is being checked.
    await cortada
  }
  await tienda.borrar()
}

test('a hundred power cuts during writes lose nothing that was confirmed', async () => {
  test.setTimeout(300_000)
  await Promise.all(Array.from({ length: tiendas }, () => venderEntreCaidas(caidas / tiendas)))
})

async function abrirTienda(page: Page, tienda: Tienda) {
  // Before the program runs again: the page from before would find it, and load itself anew.
  // One that was still being loaded ends in an error, which may come in between.
  await expect(async () => void (await page.goto('about:blank'))).toPass()
  await tienda.iniciar()
  await page.goto(tienda.direccion)
}

async function cortar(page: Page, tienda: Tienda, espera: number) {
  await page.waitForTimeout(espera)
  await tienda.detener('SIGKILL')
}

test('a first start that is cut off, whenever that is, locks no shop', async ({ page }) => {
  test.setTimeout(240_000)
  for (const espera of [0, 60, 120, 250, 500, 900]) {
    const tienda = new Tienda()
    await prepararDatos(tienda.carpeta)
    await tienda.iniciar()
    // Not waited for, as the cut is to come during the load, which then ends in an error.
    void page.goto(tienda.direccion).catch(() => {})
    await cortar(page, tienda, espera)
    await abrirTienda(page, tienda)
    await expect(page.locator('[data-lugar]').first()).toBeVisible()
    await tienda.borrar()
  }
})

test('a recovery that is cut off goes on at the next start, and nothing is lost', async ({ page }) => {
  test.setTimeout(240_000)
  const tienda = new Tienda()
  await surtir(tienda.carpeta)
  const base = path.join(tienda.carpeta, 'bases', 'orvan_offline_local.db')
  const copias = path.join(tienda.carpeta, 'bases-copias', 'orvan_offline_local.db')
  await abrirTienda(page, tienda)
  // The recovery needs a copy to draw on, so nothing is damaged before one exists.
  await expect.poll(() => fs.readdirSync(copias), { timeout: 60_000 }).toHaveLength(1)
  for (const espera of [0, 30, 80]) {
    await page.goto('about:blank')
    await tienda.detener()
    // Nine thousand letters instead of a database, written while the shop is stopped and does not
    // hold the file.
    fs.writeFileSync(base, 'x'.repeat(9000))
    await abrirTienda(page, tienda)
    await page.getByRole('button', { name: 'Recuperar los datos' }).press('Enter')
    await cortar(page, tienda, espera)
    await abrirTienda(page, tienda)
    const recuperar = page.getByRole('button', { name: 'Recuperar los datos' })
    const inicio = page.locator('[data-lugar]').first()
    // Depending on the delay the recovery was cut off or had already finished, so either screen is
    // right here. It is started again only where it is still offered.
    await expect(recuperar.or(inicio).first()).toBeVisible()
    if (await recuperar.count()) await recuperar.press('Enter')
    await expect(inicio).toBeVisible()
    await page.evaluate(() => location.assign('#/?tab=productos'))
    await expect(page.getByRole('button', { name: `Todos ${articulos.length}` })).toBeVisible()
  }
  await tienda.borrar()
})
