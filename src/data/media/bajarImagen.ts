/*
 * Fetches a picture with one GET and answers undefined alike for a malformed address, a failed
 * request or an unfit reply.
 */
import { esDeLaNube } from '#data/cloud/urls'
import { plataforma } from '#platform/Plataforma'

const PESO_MAXIMO = 1_572_864
const limites = { conexion: 30_000, recepcion: 30_000 }

/** A picture from the web; nothing where there is none, or something else. */
export async function bajarImagen(url: string): Promise<Uint8Array | undefined> {
  if (!/^https?:/i.test(url) || !URL.canParse(url)) return undefined
  const respuesta = await plataforma()
    .http.pedir({ metodo: 'GET', url, soloPublicas: !esDeLaNube(url), limites })
    .catch(() => undefined)
  const { estado, cuerpo, encabezados } = respuesta ?? {}
  const tipo = encabezados?.['content-type'] ?? ''
  // A missing content type passes, as does application/octet-stream; text/html does not.
  const sirve = estado === 200 && /^$|image\/|octet/.test(tipo)
  // An empty body gives undefined; exactly 1,572,864 bytes still pass.
  return sirve && cuerpo?.length && cuerpo.length <= PESO_MAXIMO ? cuerpo : undefined
}
