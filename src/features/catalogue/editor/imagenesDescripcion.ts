import { deBase64 } from '#data/secure/base64'
import { guardarFoto } from './fotosArticulo'

/** Keeps a picture of a description as photos of the product are kept; answers what the text names it by. */
export const guardarImagen = async (bytes: Uint8Array): Promise<string | undefined> =>
  (await guardarFoto({ nombre: 'descripcion.jpg', bytes }))?.url

const DENTRO_DEL_TEXTO = /(?<=\ssrc=")data:image\/[\w.+-]+;base64,([^"]+)/gi

/** Pasted pictures are part of the text: all stations are to see them, and the catalogue isn't to carry them in memory. */
export async function sacarImagenes(html: string): Promise<string> {
  let texto = html
  for (const [entera, datos = ''] of html.matchAll(DENTRO_DEL_TEXTO)) {
    const bytes = deBase64(datos)
    const url = bytes && (await guardarImagen(bytes))
    if (url) texto = texto.replace(entera, url)
  }
  return texto
}
