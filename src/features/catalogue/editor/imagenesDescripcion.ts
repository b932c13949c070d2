import { cambiarImagenes } from '#ui/rich-text/cambiarImagenes'
import { guardarFoto } from './fotosArticulo'

/** Keeps a picture of a description as photos of the product are kept; answers what the text names it by. */
export const guardarImagen = async (bytes: Uint8Array): Promise<string | undefined> =>
  (await guardarFoto({ nombre: 'descripcion.jpg', bytes }))?.url

/** Pasted pictures are part of the text: all stations are to see them, and the catalogue isn't to carry them in memory. */
export const sacarImagenes = (html: string): Promise<string> => cambiarImagenes(html, guardarImagen)
