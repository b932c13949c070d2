import type { Page } from '@playwright/test'
import { type Medida, ms } from '../Medida'

/** What the user waits for: the elements of `selector` with a text that fits. */
const vistas = {
  primera: { selector: '#raiz', texto: '^(?!Iniciando)\\S' },
  cifras: { selector: 'button', texto: 'último corte · [1-9].*\\$[\\d,]+\\.' },
  campo: { selector: 'input[placeholder^="Buscar artículo o kit"]', texto: '' },
  respuesta: { selector: '[role=option]', texto: 'tornillo' },
}
type Vista = keyof typeof vistas

/** The page says by itself what is drawn, and when: to be asked from outside is work for a slow one. */
function anunciar(buscadas: typeof vistas) {
  const faltan = new Set(Object.keys(buscadas) as Vista[])
  let ultimaTecla = 0
  addEventListener('keydown', ({ timeStamp }) => {
    ultimaTecla = timeStamp
  })
  const mirar = () => {
    for (const nombre of faltan) {
      const { selector, texto } = buscadas[nombre]
      const hay = Array.from(document.querySelectorAll(selector)).some(e =>
        new RegExp(texto, 'i').test(e.textContent.trim()),
      )
      if (!hay) continue
      faltan.delete(nombre)
      const desde = nombre === 'respuesta' ? ultimaTecla : 0
      requestAnimationFrame(() => setTimeout(() => console.log(nombre, performance.now() - desde)))
    }
  }
  new MutationObserver(mirar).observe(document, { subtree: true, childList: true, characterData: true })
}

const cuando = async (pagina: Page, vista: Vista) => {
  const predicate = (mensaje: { text(): string }) => mensaje.text().startsWith(`${vista} `)
  const mensaje = await pagina.waitForEvent('console', { predicate, timeout: 120_000 })
  return Number(mensaje.text().split(' ')[1])
}

/** As the shop's own PC would: how long until there is a page, an answer to the first search, and the day's figures. */
export default (async ({ host, navegador }) => {
  const { direccion } = await host()
  const medir = async (freno: number) => {
    const contexto = await navegador.newContext({ viewport: { width: 1280, height: 800 } })
    await contexto.addInitScript(anunciar, vistas)
    const abrir = async () => {
      const pagina = await contexto.newPage()
      const protocolo = await contexto.newCDPSession(pagina)
      await protocolo.send('Emulation.setCPUThrottlingRate', { rate: freno })
      return { pagina, ir: () => pagina.goto(direccion, { waitUntil: 'commit' }) }
    }
    const inicio = await abrir()
    const [primera, cifras] = await Promise.all([
      cuando(inicio.pagina, 'primera'),
      cuando(inicio.pagina, 'cifras'),
      inicio.ir(),
    ])
    await inicio.pagina.close()

    const venta = await abrir()
    const [campo] = await Promise.all([
      cuando(venta.pagina, 'campo'),
      venta.ir().then(() => venta.pagina.evaluate(() => location.assign('#/crear-venta'))),
    ])
    const [respuesta] = await Promise.all([
      cuando(venta.pagina, 'respuesta'),
      venta.pagina.keyboard.type('tornillo'),
    ])
    await contexto.close()
    return { primera, cifras, campo, respuesta }
  }
  const [libre, frenada] = [await medir(1), await medir(6)]
  const fila = (nombre: string, clave: Vista, limite = '') => ({
    nombre,
    cifra: ms(frenada[clave]),
    alternativa: `${ms(libre[clave])} sin freno${limite}`,
  })
  return [
    fila('PC lenta (CPU a un sexto): primera pantalla', 'primera'),
    fila('  cifras del día', 'cifras', ' · límite 3000 ms'),
    fila('  campo para buscar en la caja', 'campo'),
    fila('  primera búsqueda, desde la última letra', 'respuesta'),
  ]
}) satisfies Medida
