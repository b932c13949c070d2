import { test as base } from '@playwright/test'
import { carpetasDeDatos } from '#platform/node/carpetasDeDatos'
import { BasesNode } from '#platform/node/sqlite/BasesNode'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { PreferenciasSqlite } from '#platform/PreferenciasSqlite'
import { darPorConfigurada } from './darPorConfigurada'
import { surtir } from './surtir'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'

export { expect } from '@playwright/test'

interface Piezas {
  /** `test.use({ configurada: false })`: nobody has been through the first-run wizard yet. */
  configurada: boolean
  /** `test.use({ surtida: true })`: a small shop with a little of everything in it. */
  surtida: boolean
  tienda: Tienda
  teclado: Teclado
}

/** A data folder whose shop has been through the first-run wizard. */
export async function prepararDatos(carpeta: string) {
  const motor = new MotorSqlite(carpetasDeDatos(carpeta).bases, { durable: false })
  await darPorConfigurada(await PreferenciasSqlite.abrir(new BasesNode(motor)))
  motor.cerrarTodo()
}

/** What was under way when the host ended, or another window took over: the covered page says why itself. */
const SIN_LINEA = /Se perdió la conexión con Tiendora|rpc is closed/

/**
 * `page` is the program, just started in a shop without data. An error that nobody caught fails the test.
 *
 *     test('…', async ({ page, teclado, tienda }) => {
 *       await teclado.pulsar('F2')
 *       await expect(page.getByText('Total')).toBeVisible()
 *       await tienda.reiniciar()
 *       await page.goto(tienda.direccion)
 *     })
 */
export const test = base.extend<Piezas>({
  configurada: [true, { option: true }],
  surtida: [false, { option: true }],
  tienda: async ({ configurada, surtida }, use) => {
    const tienda = new Tienda()
    if (surtida) await surtir(tienda.carpeta)
    else if (configurada) await prepararDatos(tienda.carpeta)
    await tienda.iniciar()
    await use(tienda)
    await tienda.borrar()
  },
  page: async ({ page, tienda }, use) => {
    const errores: string[] = []
    // What a page still asks for while it is left gets no answer, and nobody waits for one.
    page.on('pageerror', error => {
      if (page.url() !== 'about:blank' && !SIN_LINEA.test(error.message))
        errores.push(error.stack || error.message)
    })
    // The dialog that asks where to save can't be driven; without it the file is a download.
    await page.addInitScript(() => Reflect.deleteProperty(window, 'showSaveFilePicker'))
    tienda.entreArranques = async () => {
      const hasta = errores.length
      // A page that is just going back somewhere by itself calls the first one off.
      await page.goto('about:blank').catch(() => page.goto('about:blank'))
      errores.length = hasta
    }
    await page.goto(tienda.direccion)
    await use(page)
    if (errores.length) throw new Error(`The page threw:\n${errores.join('\n')}`)
  },
  teclado: async ({ page }, use) => use(new Teclado(page)),
})
