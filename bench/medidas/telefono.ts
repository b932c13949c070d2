import { ServidorNube } from '#cloud/ServidorNube'
import { ponerBases } from '../../e2e/ponerBases'
import { construirPagina, PAGINA } from '../../e2e/Telefono'
import { type Medida, ms } from '../Medida'
import { VentanaLenta } from '../VentanaLenta'

const FRENO = 4
const TECLAS = 'tornillo hexagonal 3/8'
const CAMPO = 'input[placeholder^="Buscar pieza"], input[placeholder^="Buscar artículo o kit"]'

/** Runs in the page: when the day's figures stand there, and how long each key takes until its next frame. */
function anunciar(campo: string) {
  const teclas: number[] = []
  const dibujar = (hacer: () => void) => requestAnimationFrame(() => setTimeout(hacer))
  addEventListener(
    'keydown',
    ({ timeStamp }) => dibujar(() => teclas.push(performance.now() - timeStamp)),
    true,
  )
  Object.assign(window, { teclas })
  const mirar = new MutationObserver(() => {
    const cifras = Array.from(document.querySelectorAll('button')).some(e =>
      /· \d+ doc\./.test(e.textContent),
    )
    if (!cifras && !document.querySelector(campo)) return
    mirar.disconnect()
    dibujar(() => Object.assign(window, { listo: performance.now() }))
  })
  mirar.observe(document, { subtree: true, childList: true, characterData: true })
}

/** The program alone on a phone: how long until it shows the day, and until a key of a search is answered. */
export default (async ({ carpeta, chromium }) => {
  construirPagina()
  const nube = new ServidorNube()
  await nube.escuchar()
  nube.publicar(PAGINA)
  const ventana = new VentanaLenta(chromium, FRENO, `(${anunciar})(${JSON.stringify(CAMPO)})`, '390,844')
  try {
    await ventana.abrir(`${nube.url}/nube.json`)
    await ponerBases(carpeta(), guion => ventana.evaluar(guion))
    await ventana.cerrarPagina()
    const abrir = async (ruta = '') => {
      await ventana.abrir(`${nube.url}/#${ruta}`)
      // Asked seldom: each question takes the page some of its time.
      for (;;) {
        const tiempo = await ventana.evaluar('window.listo')
        if (typeof tiempo === 'number') return tiempo
        await new Promise(seguir => setTimeout(seguir, 250))
      }
    }
    // Like every day but the first: the program is on the phone.
    await abrir()
    await ventana.evaluar('navigator.serviceWorker.ready.then(() => 1)')
    await ventana.cerrarPagina()
    const arranques: number[] = []
    for (let vez = 0; vez < 5; vez++) {
      arranques.push(await abrir())
      await ventana.cerrarPagina()
    }
    await abrir('/crear-venta')
    // What the program prepares by itself after its start.
    await new Promise(seguir => setTimeout(seguir, 15_000))
    await ventana.evaluar(`document.querySelector(${JSON.stringify(CAMPO)}).focus()`)
    for (const tecla of TECLAS) {
      await ventana.escribir(tecla)
      await new Promise(seguir => setTimeout(seguir, 150))
    }
    const teclas = ((await ventana.evaluar('teclas')) as number[]).sort((a, b) => a - b)
    const en = (tiempos: number[], parte: number) => ms(tiempos[Math.floor(tiempos.length * parte)]!)
    return [
      {
        nombre: 'Teléfono (CPU a un cuarto): cifras del día',
        cifra: en(
          arranques.sort((a, b) => a - b),
          0.5,
        ),
        alternativa: 'límite 3000 ms',
      },
      {
        nombre: '  una tecla en la búsqueda de la caja',
        cifra: `${en(teclas, 0.5)}, 9 de 10 en ${en(teclas, 0.9)}`,
        alternativa: 'límite 50 ms',
      },
    ]
  } finally {
    await ventana.cerrar()
    await nube.cerrar()
  }
}) satisfies Medida
