/*
 * Starts a shop with a million sales and walks one page through a day's work: first screen,
 * figures, history, filter, search, reports and a year's results. Each step is timed from Node
 * between two animation frames of the page, so the figures include the calls to the browser. The
 * order matters, because the later steps count on what the earlier ones have loaded. Memory is
 * read last, with all those screens visited.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { Tienda } from '../../e2e/Tienda'
import { ir } from '../../e2e/vender'
import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { llenarCarpeta } from '../llenarCarpeta'
import { type Medida, ms } from '../Medida'

const VENTAS = 1_000_000
/** Of its first month. */
const FOLIO = 'V-000123'

/**
 * A shop of ten years opens like a new one: a million sales, of which a day needs the last few. To fill one takes half an hour:
 * `--llenar CARPETA 1000000` does it once, and `--con CARPETA` takes it from there.
 */
export default (async ({ datos, carpeta, navegador }) => {
  // A folder that already holds the million sales is used as it is; otherwise a temporary one is
  // made and filled first, outside the timings.
  const hecha = datos.medidas.ventas >= VENTAS
  const tienda = new Tienda(hecha ? carpeta() : fs.mkdtempSync(path.join(os.tmpdir(), 'tiendora-diez-')))
  try {
    if (!hecha) await llenarCarpeta(tienda.carpeta, { ventas: VENTAS })
    await tienda.iniciar()
    const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
    const pagina = await contexto.newPage()
    // The page's clock, read in its next animation frame, so a change that is waiting to be drawn
    // comes before the reading.
    const ahora = () =>
      pagina.evaluate(
        () => new Promise<number>(listo => requestAnimationFrame(() => listo(performance.now()))),
      )
    // Milliseconds from just before the keys are sent until the frame after `visible` resolves.
    // `visible` must wait for something that isn't on the page yet, or the result is only the
    // overhead.
    const tardar = async (teclas: () => Promise<void>, visible: () => Promise<void>) => {
      const inicio = await ahora()
      await teclas()
      await visible()
      return (await ahora()) - inicio
    }
    await pagina.goto(tienda.direccion)
    await pagina.locator('[data-lugar]').first().waitFor({ timeout: 120_000 })
    const primera = await ahora()
    await pagina.getByRole('button', { name: CIFRAS_DEL_DIA }).waitFor({ timeout: 120_000 })
    // Counted from the first screen, not from navigation: 400 ms for the screen and 900 ms for the
    // figures give 500.
    const cifras = (await ahora()) - primera
    // A second person at the counter: by then the page has fetched its other screens.
    await pagina.waitForTimeout(5000)
    const { keyboard } = pagina
    const historial = await tardar(
      () => keyboard.press('Control+2'),
      () => pagina.locator('[role=gridcell]').first().waitFor(),
    )
    const filtro = await tardar(
      () => pagina.getByRole('button', { name: /^Cotizaciones/ }).click(),
      () => pagina.getByRole('button', { name: 'Limpiar búsqueda' }).waitFor(),
    )
    await pagina.getByRole('button', { name: 'Limpiar búsqueda' }).click()
    // One letter typed and erased before the clock starts, so the measured text isn't the first
    // input of the search.
    await keyboard.press('v')
    await keyboard.press('Backspace')
    const busqueda = await tardar(
      () => keyboard.insertText(FOLIO),
      () => pagina.locator('[role=gridcell]', { hasText: FOLIO }).first().waitFor(),
    )
    // Who opens the reports for the first time reads that the sales are still being added up.
    const vendido = pagina.getByRole('button', { name: /Vendido \$[\d,.]+ / })
    await ir(pagina, '/menu-reportes')
    await vendido.waitFor({ timeout: 1200_000 })
    // The sums must be finished before the timed visit, which measures reopening the reports and
    // not the first reading of a million sales.
    await pagina.getByText('Leyendo tus ventas').waitFor({ state: 'detached', timeout: 1200_000 })
    // Leaves the reports, so that the toolbar awaited below has to appear anew.
    await ir(pagina, '/')
    await pagina.locator('[data-lugar]').first().waitFor()
    const reportes = await tardar(
      () => ir(pagina, '/menu-reportes'),
      () => pagina.getByRole('toolbar', { name: 'Periodo' }).waitFor(),
    )
    // No keys: the clock starts when the toolbar has been seen, so this is the extra wait for the
    // month's figures and not the whole opening.
    const delMes = await tardar(
      async () => {},
      () => vendido.waitFor(),
    )
    // The period is set to the year beforehand, which leaves only the opening of the statement
    // inside the timing.
    await pagina.getByRole('button', { name: 'Fechas…' }).click()
    await pagina.getByRole('button', { name: 'Este año' }).click()
    await pagina.getByRole('button', { name: 'Ver', exact: true }).click()
    const deUnAnio = await tardar(
      () => ir(pagina, '/estado-resultados'),
      () => pagina.getByText('Te queda').waitFor(),
    )
    const cdp = await contexto.newCDPSession(pagina)
    // Collected first, so that the heap size counts objects still in use and not garbage waiting
    // to be freed.
    await cdp.send('HeapProfiler.collectGarbage')
    const { usedSize } = await cdp.send('Runtime.getHeapUsage')
    await contexto.close()
    const de = 'con 1,000,000 de ventas'
    return [
      {
        nombre: `Cifras del día tras la primera pantalla, ${de}`,
        cifra: ms(cifras),
        alternativa: 'límite 1000 ms',
      },
      { nombre: `Abrir el historial, ${de}`, cifra: ms(historial), alternativa: 'límite 200 ms' },
      { nombre: `Filtrar el historial, ${de}`, cifra: ms(filtro), alternativa: 'límite 200 ms' },
      { nombre: `Buscar en el historial, ${de}`, cifra: ms(busqueda), alternativa: 'límite 200 ms' },
      { nombre: `Abrir los reportes, ${de}`, cifra: ms(reportes), alternativa: 'límite 300 ms' },
      { nombre: `  sus cifras del mes`, cifra: ms(delMes), alternativa: 'límite 1000 ms' },
      { nombre: `Estado de resultados de un año, ${de}`, cifra: ms(deUnAnio), alternativa: 'límite 1000 ms' },
      {
        nombre: `Memoria de la página, ${de}`,
        cifra: `${Math.round(usedSize / 1e6)} MB`,
        alternativa: 'límite 300 MB',
      },
    ]
  } finally {
    await tienda.borrar()
  }
}) satisfies Medida
