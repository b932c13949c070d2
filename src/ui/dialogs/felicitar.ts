import { navegador } from '#nav/routes/navegador'
import { mostrarBannerAviso } from './avisos'

/** First the page says what it did, and a "Deshacer" there is needed more than a good word. */
const MS_PRIMERO = 700

/** For what somebody has done for the first time. */
export async function felicitar(mensaje: string): Promise<void> {
  await new Promise<void>(seguir => setTimeout(seguir, MS_PRIMERO))
  // On another page "¡Listo!" would be taken for what is half done there.
  const { pagina } = navegador
  const mientras = () => navegador.pagina === pagina
  mostrarBannerAviso({ titulo: '¡Listo!', mensaje, tono: 'exito', espera: true, mientras })
}
