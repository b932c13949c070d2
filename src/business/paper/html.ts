/*
 * Turns HTML into a flat list of paragraphs, headings, list items and pictures, each with its
 * alignment and indent. The text is parsed into a tree, and one Conversor walks it, gathering
 * styled fragments until a block ends and terminar stores them. Styles pass down the tree as
 * arguments, while the open fragments, the current place, the list flag and the depth are state of
 * the walk. Text that doesn't look like HTML skips the parser and becomes a single paragraph.
 */
import { parseDocument } from 'htmlparser2'
import { pareceHtml } from '#ui/text/pareceHtml'

interface FragmentoTexto {
  readonly texto: string
  readonly negrita: boolean
  readonly cursiva: boolean
  readonly subrayado: boolean
  readonly tachado: boolean
  /** "#RRGGBB" */
  readonly color?: string
}

type Estilo = Omit<FragmentoTexto, 'texto'>

interface Lugar {
  readonly alineacion: 'left' | 'center' | 'right' | 'justify'
  /** Steps to the right. */
  readonly sangria: number
}

/** What stands before an item: its number, a box to tick, or else a dot. */
interface MarcaLista {
  readonly numero?: number
  readonly marcado?: boolean
}

/** One paragraph, heading, list item or picture of a formatted text. */
export type BloqueHtmlPdf = Lugar &
  (
    | { readonly tipo: 'parrafo'; readonly fragmentos: readonly FragmentoTexto[] }
    | { readonly tipo: 'titulo'; readonly nivel: number; readonly fragmentos: readonly FragmentoTexto[] }
    | (MarcaLista & { readonly tipo: 'lista'; readonly fragmentos: readonly FragmentoTexto[] })
    | { readonly tipo: 'imagen'; readonly src: string }
  )

type Nodo = ReturnType<typeof parseDocument>['children'][number]
type Elemento = Extract<Nodo, { attribs: unknown }>

const SIN_ESTILO: Estilo = { negrita: false, cursiva: false, subrayado: false, tachado: false }
const AL_INICIO: Lugar = { alineacion: 'left', sangria: 0 }

/**
 * Outside a list each of these makes a paragraph of its own; within one they only pass on their
 * style, so a p inside an li stays part of that item.
 */
const CONTENEDORES = ['p', 'div', 'blockquote']
/**
 * Finds a declaration only at the start of the style or after a semicolon, so a search for color
 * doesn't hit background-color.
 */
const declara = (estilo: string, patron: string) => new RegExp(`(?:^|;)\\s*${patron}`, 'i').exec(estilo)

/**
 * Three digits are doubled, abc to AABBCC; eight lose their last two, the alpha; other lengths
 * than six give no colour.
 */
function colorDeCifras(cifras: string): string | undefined {
  const hex = cifras.length === 3 ? cifras.replace(/./g, '$&$&') : cifras
  return hex.length === 6 || hex.length === 8 ? `#${hex.slice(0, 6).toUpperCase()}` : undefined
}

/** As text processors write their plainest colours. */
const CON_NOMBRE = new Map([
  ['black', '#000000'],
  ['red', '#FF0000'],
  ['maroon', '#800000'],
  ['blue', '#0000FF'],
  ['navy', '#000080'],
  ['green', '#008000'],
  ['lime', '#00FF00'],
  ['teal', '#008080'],
  ['aqua', '#00FFFF'],
  ['purple', '#800080'],
  ['fuchsia', '#FF00FF'],
  ['olive', '#808000'],
  ['yellow', '#FFFF00'],
  ['gray', '#808080'],
  ['silver', '#C0C0C0'],
])

/**
 * The color attribute wins if it is a usable hex value; then the style is tried as hex, rgb and
 * name. Parts of rgb are capped at 255, so 300, 0, 12 becomes #FF000C. An unknown name gives
 * undefined, and the inherited colour stays.
 */
function colorPropio({ color = '', style = '' }: Record<string, string>): string | undefined {
  const atributo = /^#([\da-f]+)$/i.exec(color.trim())
  const propio = atributo && colorDeCifras(atributo[1]!)
  if (propio) return propio
  const hex = declara(style, 'color\\s*:\\s*#([\\da-f]{3,8})')
  if (hex) return colorDeCifras(hex[1]!)
  const rgb = declara(style, 'color\\s*:\\s*rgba?\\(\\s*(\\d+)\\s*,\\s*(\\d+)\\s*,\\s*(\\d+)')
  const partes = rgb?.slice(1, 4).map(parte => Math.min(255, Number(parte)).toString(16).padStart(2, '0'))
  if (partes) return `#${partes.join('').toUpperCase()}`
  const nombre = declara(style, 'color\\s*:\\s*([a-z]+)')?.[1] ?? color.trim()
  return CON_NOMBRE.get(nombre.toLowerCase())
}

/**
 * Marks only add up: a child can switch bold on but not off. For colour, the innermost one found
 * wins.
 */
function conEstilo(estilo: Estilo, { name, attribs }: Elemento): Estilo {
  const css = attribs.style ?? ''
  const es = (etiquetas: string[], patron: string) =>
    etiquetas.includes(name) || declara(css, patron) !== null
  return {
    negrita: estilo.negrita || es(['strong', 'b'], 'font-weight\\s*:\\s*(bold|bolder|[6-9]00)'),
    cursiva: estilo.cursiva || es(['em', 'i'], 'font-style\\s*:\\s*italic'),
    subrayado: estilo.subrayado || es(['u'], 'text-decoration(?:-line)?\\s*:[^;]*underline'),
    tachado: estilo.tachado || es(['s', 'strike', 'del'], 'text-decoration(?:-line)?\\s*:[^;]*line-through'),
    color: colorPropio(attribs) ?? estilo.color,
  }
}

/**
 * An alignment class beats text-align in the style. Nothing is taken from the parent element: what
 * isn't stated here is left and 0.
 */
function lugarDe({ attribs }: Elemento): Lugar {
  const clases = (attribs.class ?? '').split(/\s+/)
  const porClase = (['center', 'right', 'justify'] as const).find(a => clases.includes(`ql-align-${a}`))
  const porEstilo = /text-align\s*:\s*(left|center|right|justify)/i.exec(attribs.style ?? '')?.[1]
  const sangria = clases.map(clase => /^ql-indent-(\d+)$/.exec(clase)?.[1]).find(Boolean)
  return {
    alineacion: porClase ?? ((porEstilo?.toLowerCase() ?? 'left') as Lugar['alineacion']),
    sangria: Number(sangria ?? 0),
  }
}

/** Nobody writes deeper; what is pasted or comes from outside may be, and then counts as text alone. */
const HONDO = 100

/**
 * Keeps its own stack instead of recursing, so depth can't exhaust the call stack. Children go on
 * reversed because the last one pushed is read first.
 */
function textoDe(elemento: Elemento): string {
  const pila: Nodo[] = [elemento]
  let texto = ''
  for (let nodo = pila.pop(); nodo; nodo = pila.pop()) {
    if (nodo.type === 'text') texto += nodo.data
    else if ('children' in nodo && nodo.type === 'tag') pila.push(...nodo.children.toReversed())
  }
  return texto
}

class Conversor {
  bloques: BloqueHtmlPdf[] = []
  private nivel = 0
  private fragmentos: FragmentoTexto[] = []
  private lugar = AL_INICIO
  private enLista = false

  recorrer(nodos: readonly Nodo[], estilo: Estilo) {
    for (const nodo of nodos) {
      if (nodo.type === 'text') this.agregar(nodo.data, estilo)
      else if ('attribs' in nodo) {
        // Counts the elements open around the text; the 101st is flattened by textoDe, which
        // bounds the recursion.
        this.nivel++
        if (this.nivel > HONDO) this.agregar(textoDe(nodo), estilo)
        else this.elemento(nodo, estilo)
        this.nivel--
      } else if ('children' in nodo) this.recorrer(nodo.children, estilo)
    }
  }

  terminar(bloque: { tipo: 'parrafo' } | ({ tipo: 'lista' } & MarcaLista) = { tipo: 'parrafo' }) {
    if (this.fragmentos.length) this.bloques.push({ ...bloque, ...this.lugar, fragmentos: this.fragmentos })
    // A new array, not an emptied one: the stored block still holds the old one.
    this.fragmentos = []
  }

  private agregar(texto: string, estilo: Estilo) {
    // Blanks between blocks are dropped, but those after a fragment stay, since they part words.
    if (texto === '' || (!texto.trim() && this.fragmentos.length === 0)) return
    this.fragmentos.push({ texto: texto.replaceAll('\u00A0', ' '), ...estilo })
  }

  private elemento(elemento: Elemento, estilo: Estilo) {
    const { name, attribs, children } = elemento
    const propio = conEstilo(estilo, elemento)
    if (['script', 'style', 'title'].includes(name)) return
    // Pushed directly because agregar would drop a line break that opens a block.
    if (name === 'br') this.fragmentos.push({ texto: '\n', ...estilo })
    else if (name === 'img') this.imagen(attribs.src?.trim())
    else if (name === 'ul' || name === 'ol') this.lista(elemento, estilo)
    else if (name === 'li') this.renglon(elemento, estilo)
    else if (/^h[1-6]$/.test(name)) {
      if (!this.enLista) this.terminar()
      this.dentro(elemento, () => {
        this.recorrer(children, propio)
        const { fragmentos, lugar } = this
        this.bloques.push({ tipo: 'titulo', nivel: Number(name[1]), ...lugar, fragmentos })
        this.fragmentos = []
      })
    } else if (CONTENEDORES.includes(name) && !this.enLista) {
      this.terminar()
      this.dentro(elemento, () => {
        this.recorrer(children, propio)
        // Must run before dentro puts the outer place back, or the paragraph would get its
        // parent's alignment.
        this.terminar()
      })
    } else this.recorrer(children, propio)
  }

  /** What the element holds goes into blocks of its own, at its own place. */
  private dentro(elemento: Elemento, accion: () => void) {
    // The action has to store its own fragments: what it leaves open is overwritten by the outer
    // ones.
    const { fragmentos, lugar } = this
    this.fragmentos = []
    this.lugar = lugarDe(elemento)
    accion()
    this.fragmentos = fragmentos
    this.lugar = lugar
  }

  private imagen(src: string | undefined) {
    if (!src) return
    if (!this.enLista) this.terminar()
    this.bloques.push({ tipo: 'imagen', src, ...this.lugar })
  }

  private lista({ name, children }: Elemento, estilo: Estilo) {
    const { enLista } = this
    if (!enLista) this.terminar()
    this.enLista = true
    let numero = 0
    for (const hijo of children)
      if ('attribs' in hijo && hijo.name === 'li')
        this.renglon(hijo, estilo, name === 'ol' ? ++numero : undefined)
    this.enLista = enLista
  }

  private renglon(elemento: Elemento, estilo: Estilo, numero?: number) {
    const propio = conEstilo(estilo, elemento)
    const casilla = elemento.attribs['data-checked']
    const bloque = { tipo: 'lista', numero, marcado: casilla ? casilla === 'true' : undefined } as const
    this.dentro(elemento, () => {
      for (const hijo of elemento.children) {
        // Text before a nested list is stored first to keep the order. What follows that list gets
        // the same marker again: a, nested b, then c in item 1 give 1.a, ·.b, 1.c.
        if ('attribs' in hijo && /^[uo]l$/.test(hijo.name)) this.terminar(bloque)
        this.recorrer([hijo], propio)
      }
      this.terminar(bloque)
    })
  }
}

/** A formatted text as a flat list of blocks. Plain text is one paragraph; nothing in it can make this fail. */
export function bloquesDesdeHtml(texto: string): readonly BloqueHtmlPdf[] {
  const limpio = texto.trim()
  if (!limpio) return []
  if (!pareceHtml(limpio))
    return [{ tipo: 'parrafo', ...AL_INICIO, fragmentos: [{ texto: limpio, ...SIN_ESTILO }] }]
  const conversor = new Conversor()
  conversor.recorrer(parseDocument(limpio).children, SIN_ESTILO)
  // Stores text still open at the end, such as words after the last paragraph.
  conversor.terminar()
  return conversor.bloques
}
