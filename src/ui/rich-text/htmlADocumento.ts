/*
 * Reads HTML or plain text into the pieces that the editor works with. The parsed tree is walked
 * from the top, and each element hands its children a copy of the formats in force, so nothing
 * leaks to its siblings. A single writer is shared by the whole walk: it collects the open line
 * and moves it to the result when a block, a break or a list ends it. At the end, neighbouring
 * pieces of one format are joined.
 */
import { parseDocument } from 'htmlparser2'
import { sinHuecos } from '#data/database/valores'
import { pareceHtml } from '../text/pareceHtml'
import {
  type Atributos,
  colorValido,
  type Documento,
  enlaceValido,
  imagenValida,
  type Pieza,
  videoValido,
} from './Documento'

type Nodo = ReturnType<typeof parseDocument>['children'][number]
type Elemento = Extract<Nodo, { attribs: unknown }>

/**
 * These begin and end a line. Tags that are neither here nor in the next list only pass their
 * formats on to their children.
 */
const BLOQUES = /^(p|div|h[1-6]|blockquote|pre|li|tr|section|article|header|footer|figure|address|dd|dt|hr)$/
/**
 * Left out together with all that they contain.
 */
const SE_OMITE = /^(script|style|head|title|meta|template|object|svg|math|noscript|select|textarea)$/
const EN_LINEA: Record<string, Atributos> = {
  strong: { bold: true },
  b: { bold: true },
  em: { italic: true },
  i: { italic: true },
  u: { underline: true },
  ins: { underline: true },
  s: { strike: true },
  strike: { strike: true },
  del: { strike: true },
  code: { code: true },
  sub: { script: 'sub' },
  sup: { script: 'super' },
}

const estilos = (elemento: Elemento): Record<string, string> =>
  Object.fromEntries(
    (elemento.attribs.style ?? '').split(';').flatMap(regla => {
      // Only the first colon separates name and value: the rest is joined again, so a value may
      // hold colons itself. A rule without one is dropped.
      const [nombre = '', ...valor] = regla.split(':')
      return valor.length ? [[nombre.trim().toLowerCase(), valor.join(':').trim()]] : []
    }),
  )

const claseQl = ({ attribs }: Elemento, nombre: string) =>
  new RegExp(`(?:^|\\s)ql-${nombre}-([\\w-]+)`).exec(attribs.class ?? '')?.[1]

function formatoEnLinea(elemento: Elemento): Atributos {
  const css = estilos(elemento)
  const { name, attribs } = elemento
  const adorno = css['text-decoration'] ?? css['text-decoration-line'] ?? ''
  const formato: Atributos = {
    ...EN_LINEA[name],
    link: name === 'a' ? enlaceValido(attribs.href) : undefined,
    color: colorValido(css.color ?? (name === 'font' ? attribs.color : undefined)),
    background: colorValido(css['background-color']),
    bold: /^(bold|bolder|[6-9]00)$/.test(css['font-weight'] ?? '') || undefined,
    italic: css['font-style'] === 'italic' || undefined,
    underline: adorno.includes('underline') || undefined,
    strike: adorno.includes('line-through') || undefined,
    font: claseQl(elemento, 'font'),
    size: claseQl(elemento, 'size'),
  }
  // The formats of the tag are spread a second time because the undefined results of the CSS
  // checks have overwritten them: a plain <b> would lose its bold. The last entry stays outside
  // `sinHuecos`, as its undefined has to overwrite a bold that comes from further out.
  return {
    ...sinHuecos({ ...formato, ...EN_LINEA[name] }),
    // What is copied from some programs lies in a <b> that says of itself that it isn't bold.
    ...(/^(normal|lighter|[1-5]00)$/.test(css['font-weight'] ?? '') && { bold: undefined }),
  }
}

function formatoDeLinea(elemento: Elemento): Atributos {
  const { name, attribs } = elemento
  // The first source that is present decides, even if its value isn't one of the three known
  // below.
  const alineada = claseQl(elemento, 'align') ?? estilos(elemento)['text-align'] ?? attribs.align
  const derecha = claseQl(elemento, 'direction') === 'rtl' || attribs.dir === 'rtl'
  return sinHuecos({
    align: (['center', 'right', 'justify'] as const).find(uno => uno === alineada?.toLowerCase()),
    direction: derecha ? 'rtl' : undefined,
    indent: Number(claseQl(elemento, 'indent')) || undefined,
    header: /^h[1-6]$/.test(name) ? Number(name[1]) : undefined,
    blockquote: name === 'blockquote' || undefined,
    'code-block': name === 'pre' || undefined,
  })
}

/**
 * Holds the open line apart from the finished pieces, as its format is written only with the break
 * that ends it.
 */
class Escritor {
  readonly piezas: Pieza[] = []
  private linea: Pieza[] = []
  /** A line was begun, even if nothing stands in it. */
  private abierta = false

  texto(texto: string, formato: Atributos) {
    if (!texto) return
    this.linea.push(conFormato({ insert: texto }, formato))
    this.abierta = true
  }

  objeto(insert: Pieza['insert'], formato: Atributos) {
    this.linea.push(conFormato({ insert }, formato))
    this.abierta = true
  }

  get vacia() {
    return this.linea.length === 0
  }

  /** Ends the line, if there is one. */
  cerrar(formato: Atributos) {
    // Without an open line nothing is written, so a <p> within a <div> ends one line and not two.
    if (this.abierta) this.saltar(formato)
  }

  saltar(formato: Atributos) {
    const ultima = this.linea.at(-1)
    // HTML shows no blank at the end of a line. A piece that was nothing but that blank is empty
    // now and is filtered out below.
    if (ultima && typeof ultima.insert === 'string') ultima.insert = ultima.insert.replace(/ $/, '')
    this.piezas.push(...this.linea.filter(p => p.insert !== ''), conFormato({ insert: '\n' }, formato))
    this.linea = []
    this.abierta = false
  }
}

/**
 * Without formats there is no `attributes` key at all, so unformatted pieces look alike when they
 * are compared.
 */
const conFormato = (pieza: Pieza, formato: Atributos): Pieza =>
  Object.keys(formato).length ? { ...pieza, attributes: formato } : pieza

/**
 * Passed down by copy: `linea` goes onto the line breaks, `texto` onto what stands between them.
 */
interface Lugar {
  linea: Atributos
  texto: Atributos
  /** How many lists stand around it. */
  listas: number
  literal?: boolean
}

function recorrer(nodos: readonly Nodo[], lugar: Lugar, salida: Escritor) {
  for (const nodo of nodos) {
    if (nodo.type === 'text') {
      // Runs of white space count as one blank, as in a browser, except within <pre>.
      const texto = lugar.literal ? nodo.data : nodo.data.replace(/[\t\n\r\f ]+/g, ' ')
      if (lugar.literal) {
        // A last break is taken off, since the end of the block writes one: 'a\nb\n' gives two
        // lines and not three.
        const lineas = texto.replace(/\n$/, '').split('\n')
        for (const [i, parte] of lineas.entries()) {
          salida.texto(parte, lugar.texto)
          if (i < lineas.length - 1) salida.saltar(lugar.linea)
        }
      } else salida.texto(salida.vacia ? texto.trimStart() : texto, lugar.texto)
    } else if ('attribs' in nodo && !SE_OMITE.test(nodo.name)) recorrerElemento(nodo, lugar, salida)
  }
}

function recorrerElemento(elemento: Elemento, lugar: Lugar, salida: Escritor) {
  const { name, attribs, children } = elemento
  // Ends the line even if it is empty, which is how empty lines within a paragraph survive.
  if (name === 'br') return salida.saltar(lugar.linea)
  if (name === 'img') {
    const src = imagenValida(attribs.src)
    // Accepts '80', '80px' or '50%'. With anything else the picture stays, but without a width.
    const ancho = /^\d+(px|%)?$/.test(attribs.width ?? '') ? { width: attribs.width } : {}
    if (src) salida.objeto({ image: src }, { ...lugar.texto, ...ancho })
    return
  }
  if (name === 'iframe') {
    const video = videoValido(attribs.src)
    if (video) salida.objeto({ video }, {})
    return
  }
  if (name === 'ol' || name === 'ul') {
    // The text of an item ends here with the item's own format, before the inner list writes its
    // lines.
    salida.cerrar(lugar.linea)
    return recorrer(children, { ...lugar, listas: lugar.listas + 1 }, salida)
  }
  if (!BLOQUES.test(name)) {
    const texto = sinHuecos({ ...lugar.texto, ...formatoEnLinea(elemento) })
    recorrer(children, { ...lugar, texto }, salida)
    // Cells of a table stay apart.
    if (name === 'td' || name === 'th') salida.texto(' ', {})
    return
  }
  // Text that stands loose before this block becomes a line of its own, in the format of its
  // surroundings.
  salida.cerrar(lugar.linea)
  const linea = {
    ...lugar.linea,
    ...formatoDeLinea(elemento),
    ...(name === 'li' && formatoLista(elemento, lugar)),
  }
  // Remembers how much was written, to tell afterwards whether the element produced any line.
  const desde = salida.piezas.length
  recorrer(children, { ...lugar, linea, literal: lugar.literal || name === 'pre' }, salida)
  salida.cerrar(linea)
  // An empty paragraph of another program is an empty line.
  if (salida.piezas.length === desde && /^(p|li)$/.test(name)) salida.saltar(linea)
}

function formatoLista(elemento: Elemento, { listas }: Lugar): Atributos {
  const marcado = elemento.attribs['data-checked']
  const ordenada = (elemento.parent as Elemento | null)?.name === 'ol'
  const lista =
    marcado === 'true' ? 'checked' : marcado === 'false' ? 'unchecked' : ordenada ? 'ordered' : 'bullet'
  // The class wins over the nesting, as a list may skip levels: ql-indent-3 stays 3 though only
  // three lists stand around it, which would give 2. An item of the outermost list gets no indent.
  const sangria = Number(claseQl(elemento, 'indent')) || listas - 1
  return { list: lista, ...(sangria > 0 && { indent: sangria }) }
}

/** A text of any origin as the editor can take it: what it doesn't know is dropped, and nothing in it can run. */
export function htmlADocumento(texto: string | undefined): Documento {
  const limpio = texto?.trim() ?? ''
  // Plain text keeps its own line breaks and gets one at its end.
  if (!pareceHtml(limpio)) return [{ insert: `${limpio}\n` }]
  const salida = new Escritor()
  recorrer(parseDocument(limpio).children, { linea: {}, texto: {}, listas: 0 }, salida)
  // Ends what stands behind the last block, which nobody else would close.
  salida.cerrar({})
  // The result has at least one line break, even if everything in the text was dropped.
  return salida.piezas.length ? unir(salida.piezas) : [{ insert: '\n' }]
}

/** Neighbours of one format are one piece. */
function unir(piezas: readonly Pieza[]): Pieza[] {
  const unidas: Pieza[] = []
  for (const pieza of piezas) {
    const anterior = unidas.at(-1)
    const juntas =
      anterior &&
      typeof anterior.insert === 'string' &&
      typeof pieza.insert === 'string' &&
      JSON.stringify(anterior.attributes) === JSON.stringify(pieza.attributes)
    // Puts a new object in place of the old one, so the pieces handed in aren't altered.
    if (juntas) unidas[unidas.length - 1] = { ...anterior, insert: `${anterior.insert}${pieza.insert}` }
    else unidas.push(pieza)
  }
  return unidas
}
