import Quill from 'quill'
import { buscarOpcional } from '#registry'
import { ponerImagenLocal } from '../images/ponerImagenLocal'
import { esImagenDelEquipo } from './Documento'

interface Nodo {
  new (...argumentos: never[]): object
  create(valor?: unknown): HTMLImageElement
}
const Imagen = Quill.import('formats/image') as Nodo

/** A picture within a text: of the web, or one that this device keeps and the cloud may not have yet. */
export class ImagenEnTexto extends Imagen {
  static override create(src: string): HTMLImageElement {
    // biome-ignore lint/complexity/noThisInStatic: the parent reads the tag from this one
    const nodo = super.create(src)
    const delEquipo = esImagenDelEquipo(src)
    const ruta = delEquipo ? src : buscarOpcional('FuenteImagenes')?.copiaLocal(src)
    if (delEquipo) nodo.removeAttribute('src')
    if (ruta) {
      nodo.dataset.ruta = src
      void ponerImagenLocal(nodo, ruta)
    }
    return nodo
  }

  static value = (nodo: HTMLImageElement) => nodo.dataset.ruta ?? nodo.getAttribute('src')
}
