/*
 * Turns a description that may be HTML into plain text. What doesn't look like markup comes back
 * merely trimmed. The rest is parsed, narrowed down to the body and walked in document order,
 * where each block adds to one shared array of lines. If that gives nothing, the bare text of the
 * same nodes is the answer.
 */
import { parseDocument } from 'htmlparser2'
import { pareceHtml } from '#ui/text/pareceHtml'

type Nodo = ReturnType<typeof parseDocument>['children'][number]

function textoDe(nodo: Nodo): string {
  if (nodo.type === 'text') return nodo.data
  if (nodo.type === 'tag' && nodo.name === 'br') return '\n'
  return 'children' in nodo && nodo.type !== 'script' && nodo.type !== 'style'
    ? nodo.children.map(textoDe).join('')
    : ''
}

function buscarCuerpo(nodos: Nodo[]): Nodo[] {
  for (const nodo of nodos) {
    if (nodo.type !== 'tag') continue
    if (nodo.name === 'body') return nodo.children
    if (nodo.name === 'html') return buscarCuerpo(nodo.children)
  }
  // A pasted fragment has neither html nor body around it, so its own nodes are the body.
  return nodos
}

/** Part of the line that it stands in, as a bold word. */
const vaEnRenglon = (nodo: Nodo): boolean =>
  nodo.type === 'text' ||
  (nodo.type === 'tag' &&
    /^(a|b|strong|i|em|u|s|span|font|small|sub|sup|mark|code)$/.test(nodo.name) &&
    nodo.children.every(vaEnRenglon))

const esLista = (nodo: Nodo): boolean => nodo.type === 'tag' && /^[uo]l$/.test(nodo.name)

const marcaDe = (marcado: string | undefined) => (marcado === 'true' ? '☑' : marcado === 'false' ? '☐' : '•')

function escribirLineas(nodos: Nodo[], lineas: string[]) {
  /** What stands in no paragraph, as people paste it from other pages. */
  let suelto = ''
  // Ends the loose line and tells whether it wrote one, which a line break needs to know.
  const terminar = () => {
    const texto = suelto.replace(/\s+/g, ' ').trim()
    suelto = ''
    if (texto) lineas.push(texto)
    return texto !== ''
  }
  for (const nodo of nodos) {
    if (vaEnRenglon(nodo)) {
      suelto += textoDe(nodo)
      continue
    }
    // Has to come before the block writes anything, or the loose text would land below it.
    const habia = terminar()
    if (nodo.type !== 'tag') continue
    if (nodo.name === 'br') {
      // A break after loose text has only ended that line. In "a", break, break, "b" the second
      // one finds nothing loose and leaves an empty line.
      if (!habia) lineas.push('')
    } else if (nodo.name === 'li') {
      // Nested lists are kept out of the item's own text, or their items would appear twice: here
      // and as lines of their own.
      const propio = nodo.children.filter(hijo => !esLista(hijo)).map(textoDe)
      lineas.push(`${marcaDe(nodo.attribs['data-checked'])} ${propio.join('').trim()}`)
      escribirLineas(nodo.children.filter(esLista), lineas)
    } else if (nodo.name === 'img') {
      const alterno = nodo.attribs.alt?.trim()
      if (alterno) lineas.push(`[Imagen: ${alterno}]`)
    } else if (/^(p|h1|h2|h3)$/.test(nodo.name)) {
      const texto = textoDe(nodo).trim()
      if (texto) lineas.push(texto)
    } else escribirLineas(nodo.children, lineas)
  }
  terminar()
}

/** A product's description without its markup: one line for each paragraph, item and picture. */
export function textoPlanoDescripcion(descripcion: string | undefined): string {
  const texto = descripcion?.trim() ?? ''
  if (!pareceHtml(texto)) return texto
  const cuerpo = buscarCuerpo(parseDocument(texto).children)
  const lineas: string[] = []
  escribirLineas(cuerpo, lineas)
  return lineas.join('\n').trim() || cuerpo.map(textoDe).join('').trim()
}
