/** A formatted text as the editor works on it: pieces in a row; the format of a line stands on its "\n". */
export interface Pieza {
  insert: string | { image?: string; video?: string }
  attributes?: Atributos
}

export interface Atributos {
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strike?: boolean
  code?: boolean
  script?: 'sub' | 'super'
  link?: string
  color?: string
  background?: string
  font?: string
  size?: string
  width?: string
  header?: number
  blockquote?: boolean
  'code-block'?: boolean | string
  list?: 'ordered' | 'bullet' | 'checked' | 'unchecked'
  align?: 'center' | 'right' | 'justify'
  direction?: 'rtl'
  indent?: number
}

/** What letters may have, and what whole lines. */
export const DE_LETRA: readonly (keyof Atributos)[] = [
  ...(['bold', 'italic', 'underline', 'strike', 'code', 'color'] as const),
  ...(['background', 'link', 'script', 'font', 'size'] as const),
]
export const DE_LINEA: readonly (keyof Atributos)[] = [
  ...(['align', 'direction', 'indent', 'header', 'list', 'blockquote', 'code-block'] as const),
]

export type Documento = readonly Pieza[]

/** So many places it takes in the editor: a picture as much as a letter. */
export const largoDe = (documento: Documento): number =>
  documento.reduce((suma, { insert }) => suma + (typeof insert === 'string' ? insert.length : 1), 0)

const COLOR =
  /^(#([\da-f]{3}|[\da-f]{6}|[\da-f]{8})|rgb\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*\)|[a-z]{1,50})$/i
export const colorValido = (color: string | undefined): string | undefined =>
  color !== undefined && COLOR.test(color.trim()) ? color.trim() : undefined

const ENLACE = /^(https?:\/\/|mailto:|tel:)/i
export const enlaceValido = (url: string | undefined): string | undefined =>
  url !== undefined && ENLACE.test(url.trim()) ? url.trim() : undefined

const VIDEO = /^https?:\/\/[\w-]+(\.[\w-]+)+(:\d+)?(\/|$)/i
export const videoValido = (url: string | undefined): string | undefined =>
  url !== undefined && VIDEO.test(url.trim()) ? url.trim() : undefined

const IMAGEN = /^(https?:\/\/|data:image\/(png|jpe?g|gif|webp|avif|bmp);base64,)/i
/** A picture of a product or a report that this device keeps. */
export const esImagenDelEquipo = (src: string): boolean =>
  /^media\/(productos|informes)\/[\w-][\w.-]*$/.test(src)
/** Of the web, one that is kept here, or the picture itself; anything else could be a path into this machine. */
export const imagenValida = (src: string | undefined): string | undefined => {
  const limpio = src?.trim() ?? ''
  return IMAGEN.test(limpio) || esImagenDelEquipo(limpio) ? limpio : undefined
}
