import { when } from 'mobx'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { abrirRuta, navegador } from '#nav/routes/navegador'

/** So long somebody may scan on without having looked up. */
const SIN_MIRAR_MS = 3000
const EN_ABRIR_MS = 10_000
const ID = 'seguir-escaneando'
let reloj: ReturnType<typeof setTimeout> | undefined

/** A document is saved, and its page gone. What is scanned right then is the first line of the next one, and not of a sale. */
export function seguirEscaneando(ruta: string): void {
  // Also below a dialog, as that with the paper of what was saved: waiting for its end, nobody could type in it.
  const lector = () =>
    teclado.ambitosOrdenados.find(({ alEscanear, entrada }) => alEscanear && entrada?.nombre === ruta)
  const empezar = async (codigo: string) => {
    // The next code is for that page, too.
    const soltarTeclas = retenerTeclas()
    try {
      void abrirRuta(ruta)
      await when(() => lector() !== undefined, { timeout: EN_ABRIR_MS })
      await lector()?.alEscanear?.(codigo)
    } catch {
      teclado.ganchos.codigoSuelto?.(codigo)
    } finally {
      soltarTeclas()
    }
  }
  teclado.poner({
    id: ID,
    titulo: '',
    // Behind what takes codes itself, as the till; before the start page, which would sell it.
    prioridad: 9.5,
    atajos: [],
    ocultaBarra: false,
    teclasLibres: [],
    entrada: navegador.pagina,
    alEscanear: empezar,
  })
  clearTimeout(reloj)
  reloj = setTimeout(() => teclado.quitar(ID), SIN_MIRAR_MS)
}
