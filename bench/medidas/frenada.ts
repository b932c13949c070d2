import { CIFRAS_DEL_DIA } from '../CIFRAS_DEL_DIA'
import { type Medida, ms } from '../Medida'
import { VentanaLenta } from '../VentanaLenta'

/** What the user waits for: an element of `selector` with a text that fits. */
const vistas = {
  primera: { selector: '#raiz', texto: '^(?!Iniciando)\\S' },
  cifras: { selector: 'button', texto: CIFRAS_DEL_DIA.source },
  campo: {
    selector: 'input[placeholder^="Buscar pieza"], input[placeholder^="Buscar artículo o kit"]',
    texto: '',
  },
  respuesta: { selector: '[aria-label="Resultados de búsqueda"] li', texto: 'tornillo' },
}
type Vista = keyof typeof vistas

/** Runs in the page: writes into its title after how many milliseconds each of them was drawn. */
function anunciar(buscadas: typeof vistas) {
  const dibujadas: Partial<Record<Vista, number>> = {}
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
      requestAnimationFrame(() =>
        setTimeout(() => {
          dibujadas[nombre] = performance.now() - desde
          document.title = JSON.stringify(dibujadas)
        }),
      )
    }
  }
  new MutationObserver(mirar).observe(document, { subtree: true, childList: true, characterData: true })
}

const leer = (vista: Vista) => (titulo: string) =>
  titulo.startsWith('{') ? (JSON.parse(titulo)[vista] as number | undefined) : undefined

/** As the shop's own PC would: how long until there is a page, an answer to the first search, and the day's figures. */
export default (async ({ host, chromium }) => {
  const { direccion } = await host()
  const medir = async (freno: number) => {
    const ventana = new VentanaLenta(chromium, freno, `(${anunciar})(${JSON.stringify(vistas)})`)
    // Who has been let in once opens any page of the program.
    const abrir = async (vista: Vista, ruta = '') => {
      await ventana.abrir(ruta ? direccion.replace(/#.*/, `#${ruta}`) : direccion)
      return ventana.titulo(leer(vista))
    }
    try {
      // Like every day but the first: the browser knows the program.
      for (let vez = 0; vez < 3; vez++) {
        await abrir('cifras')
        await ventana.cerrarPagina()
      }
      const cifras = await abrir('cifras')
      const primera = await ventana.titulo(leer('primera'))
      await ventana.cerrarPagina()
      const campo = await abrir('campo', '/crear-venta')
      await ventana.escribir('tornillo')
      return { primera, cifras, campo, respuesta: await ventana.titulo(leer('respuesta')) }
    } finally {
      await ventana.cerrar()
    }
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
