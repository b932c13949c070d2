import Quill from 'quill'

interface Nodo {
  new (...argumentos: never[]): object
  create(valor?: unknown): HTMLElement
}
const Incrustado = Quill.import('blots/embed') as Nodo

/** A video within a text: named here, and only played where its link leads. */
export class VideoEnlazado extends Incrustado {
  static blotName = 'video'
  static tagName = 'SPAN'
  static className = 'ql-video'

  static override create(url: string): HTMLElement {
    // biome-ignore lint/complexity/noThisInStatic: the parent reads tag and class from this one
    const nodo = super.create(url)
    nodo.dataset.url = url
    nodo.textContent = `▶ ${url.replace(/^https?:\/\//i, '')}`
    return nodo
  }

  static value = (nodo: HTMLElement) => nodo.dataset.url
}
