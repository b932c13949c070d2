/*
 * Cuts a document into lines, gathers neighbouring lines that belong together, and writes each
 * group as a block or as a list. A line takes its format from the piece that holds its line break,
 * so the cutting has to come before the grouping. Lists call themselves for the items further in,
 * and with each call the group gets smaller. Texts and addresses pass through the same escaping on
 * their way out.
 */
import {
  type Atributos,
  colorValido,
  type Documento,
  enlaceValido,
  imagenValida,
  type Pieza,
  videoValido,
} from './Documento'

interface Linea {
  piezas: Pieza[]
  formato: Atributos
}

const ENTIDADES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
  '/': '&#47;',
}
/**
 * One pass over the text, so the & of an entity just written isn't escaped a second time.
 */
const codificar = (texto: string) => texto.replace(/[&<>"'/]/g, signo => ENTIDADES[signo]!)
/** Addresses keep their slashes. */
const atributo = (nombre: string, valor: string | undefined) =>
  valor ? ` ${nombre}="${codificar(valor).replaceAll('&#47;', '/')}"` : ''

function separarLineas(documento: Documento): Linea[] {
  const lineas: Linea[] = []
  let piezas: Pieza[] = []
  for (const pieza of documento) {
    if (typeof pieza.insert !== 'string') {
      piezas.push(pieza)
      continue
    }
    const partes = pieza.insert.split('\n')
    for (const [i, parte] of partes.entries()) {
      if (parte) piezas.push({ insert: parte, attributes: pieza.attributes })
      // The part behind the last break has no end yet: it waits in `piezas` for a break in a later
      // piece. 'uno\ndos' ends the line 'uno' and leaves 'dos' open.
      if (i === partes.length - 1) continue
      lineas.push({ piezas, formato: pieza.attributes ?? {} })
      piezas = []
    }
  }
  // A document without a closing break still keeps its last line, without format.
  if (piezas.length) lineas.push({ piezas, formato: {} })
  return lineas
}

/** From the outside in. */
const MARCAS: [keyof Atributos, string][] = [
  ['bold', 'strong'],
  ['italic', 'em'],
  ['strike', 's'],
  ['underline', 'u'],
  ['code', 'code'],
]

function piezaAHtml({ insert, attributes = {} }: Pieza): string {
  const enlace = enlaceValido(attributes.link)
  // The order is that of nesting, outermost first: a bold link becomes an <a> around a <strong>.
  const etiquetas: [etiqueta: string, propios: string][] = [
    ...(enlace ? [['a', `${atributo('href', enlace)} target="_blank"`] as [string, string]] : []),
    ...(attributes.script ? [[attributes.script === 'sub' ? 'sub' : 'sup', ''] as [string, string]] : []),
    ...MARCAS.filter(([marca]) => attributes[marca]).map(([, etiqueta]): [string, string] => [etiqueta, '']),
  ]
  const clases = (['font', 'size'] as const).flatMap(n => (attributes[n] ? `ql-${n}-${attributes[n]}` : []))
  const estilos = [
    ['color', colorValido(attributes.color)],
    ['background-color', colorValido(attributes.background)],
  ].flatMap(([regla, valor]) => (valor ? `${regla}:${valor}` : []))
  const aspecto = atributo('class', clases.join(' ')) + atributo('style', estilos.join(';'))
  if (aspecto) {
    // Class and style need a tag to sit on. The outermost one carries them, and a span is made
    // only where there is no other.
    if (etiquetas.length === 0) etiquetas.push(['span', ''])
    etiquetas[0]![1] += aspecto
  }
  const contenido = typeof insert === 'string' ? codificar(insert) : objetoAHtml(insert, attributes.width)
  // Starts from the right, so that the last tag wraps the content first and the first one ends up
  // outside.
  return etiquetas.reduceRight((html, [e, propios]) => `<${e}${propios}>${html}</${e}>`, contenido)
}

const lineaAHtml = ({ piezas }: Linea) => piezas.map(piezaAHtml).join('')

function objetoAHtml({ image, video }: Exclude<Pieza['insert'], string>, ancho?: string): string {
  if (imagenValida(image))
    return `<img class="ql-image"${atributo('src', image)}${atributo('width', ancho)}/>`
  return videoValido(video)
    ? `<iframe class="ql-video" frameborder="0" allowfullscreen="true"${atributo('src', video)}></iframe>`
    : ''
}

function claseLinea({ align, direction, indent }: Atributos) {
  const clases = [
    align && `ql-align-${align}`,
    direction && 'ql-direction-rtl',
    indent && `ql-indent-${indent}`,
  ]
  return atributo('class', clases.filter(Boolean).join(' '))
}

/**
 * One line gets one tag, so a quotation wins over code and code over a heading. Header levels
 * outside 1 to 6 become a paragraph.
 */
function etiquetaBloque(formato: Atributos): string {
  if (formato.blockquote) return 'blockquote'
  if (formato['code-block']) return 'pre'
  if (formato.header && formato.header >= 1 && formato.header <= 6) return `h${formato.header}`
  return 'p'
}

/** Lines of one format are one element; its last line, if empty, needs a break of its own to be seen. */
function bloqueAHtml(lineas: Linea[]): string {
  const { formato } = lineas[0]!
  const etiqueta = etiquetaBloque(formato)
  // Breaks stand only between lines: 'uno' and an empty line give 'uno<br/>', and the second break
  // makes that empty line visible.
  const vacia = lineas.at(-1)!.piezas.length === 0 ? '<br/>' : ''
  return `<${etiqueta}${claseLinea(formato)}>${lineas.map(lineaAHtml).join('<br/>')}${vacia}</${etiqueta}>`
}

const nivelDe = ({ formato }: Linea) => formato.indent ?? 0

/** Items that are further in are a list inside the item above them. */
function listaAHtml(lineas: Linea[]): string {
  const etiqueta = lineas[0]!.formato.list === 'ordered' ? 'ol' : 'ul'
  // The lowest level and not that of the first line, as a group may begin further in than it goes
  // on.
  const nivel = Math.min(...lineas.map(nivelDe))
  let html = ''
  for (let i = 0; i < lineas.length; ) {
    const linea = lineas[i]!
    const dentro = lineas.slice(i + 1)
    const siguiente = dentro.findIndex(otra => nivelDe(otra) <= nivel)
    // The children are the lines up to the next one at this level or further out. With levels 0,
    // 1, 1, 3 the first item takes all three others.
    const hijos = siguiente < 0 ? dentro : dentro.slice(0, siguiente)
    const { list } = linea.formato
    const marcado = list === 'checked' || list === 'unchecked' ? ` data-checked="${list === 'checked'}"` : ''
    // Children of different kinds at one level become lists side by side within this item.
    const interior = agrupar(hijos, mismaLista).map(listaAHtml).join('')
    html += `<li${claseLinea(linea.formato)}${marcado}>${lineaAHtml(linea) || '<br/>'}${interior}</li>`
    // Skips the children, which were written inside the item.
    i += 1 + hijos.length
  }
  return `<${etiqueta}>${html}</${etiqueta}>`
}

/**
 * Bullets and things to tick share the tag ul, so they can stand in one list.
 */
const tipoLista = ({ formato: { list } }: Linea) => (list === 'ordered' ? 'ol' : list && 'ul')
/** What follows a list further in is none of its items, unless it is one itself. */
const mismaLista = (a: Linea, b: Linea) =>
  Boolean(a.formato.list && b.formato.list) && (tipoLista(a) === tipoLista(b) || nivelDe(b) > nivelDe(a))
/**
 * Outside of lists the formats are compared as JSON, so they have to agree in the order of their
 * keys too.
 */
const mismoBloque = (a: Linea, b: Linea) =>
  mismaLista(a, b) ||
  (!a.formato.list && !b.formato.list && JSON.stringify(a.formato) === JSON.stringify(b.formato))

function agrupar(lineas: Linea[], juntas: (primera: Linea, otra: Linea) => boolean): Linea[][] {
  const grupos: Linea[][] = []
  for (const linea of lineas) {
    const grupo = grupos.at(-1)
    // Compared with the first line of the group, not with the one before. In a list that lets
    // items return from further in to the level where it began.
    if (grupo && juntas(grupo[0]!, linea)) grupo.push(linea)
    else grupos.push([linea])
  }
  return grupos
}

/** The HTML under which a description is kept, and which documents and other stations read. */
export function documentoAHtml(documento: Documento): string {
  return agrupar(separarLineas(documento), mismoBloque)
    .map(grupo => (grupo[0]!.formato.list ? listaAHtml(grupo) : bloqueAHtml(grupo)))
    .join('')
}
