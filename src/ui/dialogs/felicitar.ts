import { when } from 'mobx'
import { avisos, mostrarBannerAviso } from './avisos'

/** First the page says what it did … */
const MS_PRIMERO = 700
/** … but what stays there until somebody deals with it doesn't hold up a good word. */
const MS_ESPERA = 4000

const pasar = (ms: number) => new Promise<void>(seguir => setTimeout(seguir, ms))

/** For what somebody has done for the first time. */
export async function felicitar(mensaje: string): Promise<void> {
  await pasar(MS_PRIMERO)
  await Promise.race([when(() => !avisos.banner), pasar(MS_ESPERA)])
  mostrarBannerAviso({ titulo: '¡Listo!', mensaje, tono: 'exito', segundos: 3 })
}
