import type { Plataforma } from '../Plataforma'

const NOMBRE = 'tiendora'
/** No browser keeps one for longer. */
const SEGUNDOS = 400 * 86_400

/** A cookie: out of room, a browser deletes databases and files together, and leaves these. */
export const notaNavegador: Plataforma['nota'] = {
  leer: () => new RegExp(`(?:^|; )${NOMBRE}=([^;]*)`).exec(document.cookie)?.[1],
  guardar(texto) {
    // biome-ignore lint/suspicious/noDocumentCookie: the other way to write one is missing in some browsers
    document.cookie = `${NOMBRE}=${encodeURIComponent(texto)}; max-age=${SEGUNDOS}; path=/; samesite=strict`
  },
}
