/** Drawing beside the page: what takes seconds would stop the till. */

type Respuesta = { bytes: Uint8Array } | { falla: string }

/** Gives a thread its work and ends it; nothing where `cancelado` ended first. */
export function dibujarEnHilo(
  hilo: Worker,
  datos: unknown,
  cancelado: Promise<void> = new Promise(() => {}),
): Promise<Uint8Array | undefined> {
  const hecho = new Promise<Uint8Array>((resolver, fallar) => {
    hilo.onmessage = ({ data }: MessageEvent<Respuesta>) =>
      'bytes' in data ? resolver(data.bytes) : fallar(new Error(data.falla))
    hilo.onerror = ({ message }) => fallar(new Error(message))
  })
  hilo.postMessage(datos)
  return Promise.race([hecho, cancelado.then(() => undefined)]).finally(() => hilo.terminate())
}

/** All that the file of such a thread does. */
export const atenderEnHilo = <D>(dibujar: (datos: D) => Promise<Uint8Array>): void =>
  addEventListener('message', async ({ data }: MessageEvent<D>) => {
    try {
      postMessage({ bytes: await dibujar(data) })
    } catch (error) {
      postMessage({ falla: String(error) })
    }
  })
