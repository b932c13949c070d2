import { mostrarBannerAviso } from './avisos'

/** First the page says what it did, and a "Deshacer" there is needed more than a good word. */
const MS_PRIMERO = 700

/** For what somebody has done for the first time. */
export async function felicitar(mensaje: string): Promise<void> {
  await new Promise<void>(seguir => setTimeout(seguir, MS_PRIMERO))
  mostrarBannerAviso({ titulo: '¡Listo!', mensaje, tono: 'exito', espera: true })
}
