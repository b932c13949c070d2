import { parseDocument } from 'htmlparser2'
import { pareceHtml } from '#ui/text/pareceHtml'

type Nodo = ReturnType<typeof parseDocument>['children'][number]

function textoDe(nodo: Nodo): string {
  if (nodo.type === 'text') return nodo.data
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
  return nodos
}

function escribirLineas(nodos: Nodo[], lineas: string[]) {
  for (const nodo of nodos) {
    if (nodo.type !== 'tag') continue
    if (nodo.name === 'br') lineas.push('')
    else if (nodo.name === 'li') lineas.push(`• ${textoDe(nodo).trim()}`)
    else if (nodo.name === 'img') {
      const alterno = nodo.attribs.alt?.trim()
      if (alterno) lineas.push(`[Imagen: ${alterno}]`)
    } else if (/^(p|h1|h2|h3)$/.test(nodo.name)) {
      const texto = textoDe(nodo).trim()
      if (texto) lineas.push(texto)
    } else escribirLineas(nodo.children, lineas)
  }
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
