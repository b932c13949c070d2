import { deBase64 } from '#data/secure/base64'

const DENTRO_DEL_TEXTO = /(?<=\ssrc=["'])data:image\/[\w.+-]+;base64,([^"']+)/gi

/** Puts what `cambiar` answers in the place of each picture that is part of the text itself; where that is nothing, it stays. */
export async function cambiarImagenes(
  html: string,
  cambiar: (bytes: Uint8Array) => Promise<string | undefined>,
): Promise<string> {
  let texto = html
  for (const [entera, datos = ''] of html.matchAll(DENTRO_DEL_TEXTO)) {
    const bytes = deBase64(datos)
    const otra = bytes && (await cambiar(bytes))
    if (otra) texto = texto.replace(entera, otra)
  }
  return texto
}
