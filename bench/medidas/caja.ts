/*
 * Times the till from inside the page. A capturing listener marks each keydown, a mutation
 * observer on the total records the milliseconds since the latest mark, and the Node side collects
 * that number after each scan or payment. Mark and reading share the page's clock, so traffic
 * between Node and the browser doesn't count. One sale of 100 scans gives the first figure; the 30
 * small sales after it give the second.
 */
import { type Medida, ms } from '../Medida'

const lineas = 100
const ventas = 30

type ConTiempos = { tiempos: number[] }

/**
 * Sorts the caller's array in place. For 30 values it returns index 15, the upper of the two
 * middle ones.
 */
const mitad = (tiempos: number[]) => tiempos.sort((a, b) => a - b)[Math.floor(tiempos.length / 2)]!

/** The program itself with the keyboard: from the Enter of a scan or a payment until the total on screen has changed. */
export default (async ({ datos, host, navegador }) => {
  const { direccion } = await host()
  const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
  const pagina = await contexto.newPage()
  const { keyboard } = pagina
  // Before the program has listeners of its own, which may keep a key to themselves.
  await pagina.addInitScript(() => addEventListener('keydown', () => performance.mark('tecla'), true))
  await pagina.goto(direccion)
  await pagina.waitForURL('**/#/')
  await pagina.evaluate(() => location.assign('#/crear-venta'))
  await pagina.waitForSelector('span:text-is("TOTAL") + output')
  await pagina.evaluate(() => {
    const total = [...document.querySelectorAll('span + output')].find(
      uno => uno.previousSibling?.textContent === 'TOTAL',
    )!
    const tiempos: number[] = []
    // The latest mark is the Enter: text put in with insertText fires no keydown.
    const desdeTecla = () => performance.now() - performance.getEntriesByName('tecla').at(-1)!.startTime
    new MutationObserver(() => tiempos.push(desdeTecla())).observe(total, {
      subtree: true,
      childList: true,
      characterData: true,
    })
    Object.assign(window, { tiempos })
  })
  const tiempo = async (): Promise<number> => {
    await pagina.waitForFunction(() => (window as unknown as ConTiempos).tiempos.length > 0)
    // Takes the first change and empties the list, so the next wait can't be satisfied by a
    // leftover.
    return pagina.evaluate(() => (window as unknown as ConTiempos).tiempos.splice(0)[0]!)
  }

  const codigos = datos.articulos.filter(a => a.stock >= 20).map(a => a.codigoBarras)
  const escanear = async (codigo: string) => {
    await keyboard.insertText(codigo)
    await keyboard.press('Enter')
    return tiempo()
  }
  const alAgregar: number[] = []
  // The last scan reads index 99 * 97 = 9603, so at least 9,604 products must have a stock of 20.
  for (let i = 0; i < lineas; i++) alAgregar.push(await escanear(codigos[i * 97]!))

  const alCobrar: number[] = []
  const cobrar = async () => {
    await keyboard.press('F2')
    await pagina.getByRole('dialog', { name: 'VENTA DE CONTADO' }).waitFor()
    await keyboard.press('Enter')
    alCobrar.push(await tiempo())
    await pagina.getByRole('dialog').waitFor({ state: 'detached' })
  }
  // Closes the sale of 100 lines; slice(1) below keeps this payment out of the median.
  await cobrar()
  for (let i = 0; i < ventas; i++) {
    for (let j = 0; j < 3; j++) await escanear(codigos[i * 7 + j]!)
    await cobrar()
  }
  await contexto.close()
  return [
    {
      nombre: 'Agregar un código escaneado a la venta',
      cifra: ms(mitad(alAgregar)),
      alternativa: 'límite 16 ms',
    },
    {
      nombre: 'Guardar una venta de contado',
      cifra: ms(mitad(alCobrar.slice(1))),
      alternativa: 'límite 50 ms',
    },
  ]
}) satisfies Medida
