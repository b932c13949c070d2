import { type Medida, ms } from '../Medida'

/** As the shop's own PC would: how long until there is a page, an answer to the first search, and the day's figures. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const medir = async (freno: number) => {
    const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
    const abrir = async (ruta: string) => {
      const pagina = await contexto.newPage()
      const protocolo = await contexto.newCDPSession(pagina)
      await protocolo.send('Emulation.setCPUThrottlingRate', { rate: freno })
      const inicio = performance.now()
      await pagina.goto(direccion.replace('/#', `/#${ruta}`), { waitUntil: 'commit' })
      return { pagina, desde: () => performance.now() - inicio }
    }
    const inicio = await abrir('')
    await inicio.pagina.waitForFunction(() => {
      const texto = document.getElementById('raiz')?.textContent.trim()
      return texto && !texto.startsWith('Iniciando')
    })
    const primera = inicio.desde()
    await inicio.pagina
      .getByRole('button', { name: /último corte · [1-9].*\$[\d,]+\./ })
      .waitFor({ timeout: 120_000 })
    const cifras = inicio.desde()
    await inicio.pagina.close()

    const venta = await abrir('')
    await venta.pagina.evaluate(() => location.assign('#/crear-venta'))
    const campo = venta.pagina.getByPlaceholder('Buscar artículo o kit')
    await campo.waitFor({ timeout: 120_000 })
    const hayCampo = venta.desde()
    await campo.pressSequentially('tornillo')
    const escrito = venta.desde()
    await venta.pagina.getByRole('option').first().waitFor({ timeout: 120_000 })
    const hallado = venta.desde()
    await contexto.close()
    return { primera, cifras, hayCampo, respuesta: hallado - escrito }
  }
  const [libre, frenada] = [await medir(1), await medir(6)]
  const fila = (nombre: string, clave: keyof typeof libre, limite = '') => ({
    nombre,
    cifra: ms(frenada[clave]),
    alternativa: `${ms(libre[clave])} sin freno${limite}`,
  })
  return [
    fila('PC lenta (CPU a un sexto): primera pantalla', 'primera'),
    fila('  cifras del día', 'cifras', ' · límite 3000 ms'),
    fila('  campo para buscar en la caja', 'hayCampo'),
    fila('  primera búsqueda, desde la última letra', 'respuesta'),
  ]
}) satisfies Medida
