/**
 * The search rules word for word, without any of the index's short cuts: far too slow for a till, and the measure
 * for `IndiceBusqueda` in its test.
 */
import type { Articulo } from '#business/article/Articulo'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import {
  coincideMegapixeles,
  coincidenPalabras,
  estaJunta,
  pareceCodigo,
  pareceModelo,
} from './coincidencias'
import { esMarca, formasPropias, obtenerNormalizadorBusqueda } from './NormalizadorBusqueda'
import { esPropia, PUNTOS_PROPIOS } from './puntuacion'
import {
  baseMegapixeles,
  compactarCodigo,
  distanciaEdicion,
  normalizarTexto,
  terminosDeConsulta,
  tokenizarBusqueda,
} from './textosBusqueda'

const expandir = (termino: string) => obtenerNormalizadorBusqueda().expandirTermino(termino)

/**
 * Up to three letters, an expansion must be a word of the text or lack one letter of it: "cam"
 * meets "cams" but not "camara". Longer ones may stand anywhere. The tokens are needed besides the
 * text because sizes are rewritten in them: "38pulg" isn't in "3/8 pulg" until it is split.
 */
function expansionEnTexto(texto: string, e: string): boolean {
  const tokens = tokenizarBusqueda(texto)
  if (!e || !texto) return false
  return e.length <= 3
    ? tokens.some(t => t === e || (t.startsWith(e) && t.length <= e.length + 1))
    : texto.includes(e) || tokens.some(t => t === e || t.startsWith(e))
}

/**
 * One must begin with the other and be at most two letters shorter: "tornillo" and "tornillos"
 * pass, "cam" and "camara" differ by three and don't.
 */
const casiIgual = (a: string, b: string) =>
  a.length >= 3 && b.length >= 3 && (a.startsWith(b) || b.startsWith(a)) && Math.abs(a.length - b.length) <= 2

function terminoEnTexto(termino: string, texto: string, terminos: string[] = []): boolean {
  const s = normalizarTexto(termino)
  const t = normalizarTexto(texto)
  if (!s || !t) return false
  if (t.includes(s)) return true
  // With several words, an expansion that was itself typed doesn't count: if "cctv" stands for
  // "camara", the search "cctv camara" can't have "cctv" met by the word "camara".
  const otros = terminos.length >= 2 ? terminos.filter(otro => otro !== s) : []
  if (expandir(s).some(e => e !== s && !otros.includes(e) && expansionEnTexto(t, e))) return true
  for (const k of tokenizarBusqueda(t)) {
    // Two megapixel figures are left to `coincideMegapixeles` at the end; otherwise "12mp" would
    // pass for "13mp", one edit away.
    if (baseMegapixeles(s) !== undefined && baseMegapixeles(k) !== undefined) continue
    if (k === s || casiIgual(k, s)) return true
    // Makes are excused no slip here, nor are words under four letters, where one edit easily
    // gives another word.
    if (!esMarca(s) && s.length >= 4 && k.length >= 4 && distanciaEdicion(s, k) <= 1) return true
  }
  return coincideMegapixeles(s, t)
}

/**
 * Stricter than in a name: in a code, synonyms and slips count only when the word is a make.
 */
function terminoEnCodigo(termino: string, campo: string, terminos: string[]): boolean {
  const s = normalizarTexto(termino)
  const f = normalizarTexto(campo)
  if (!s || !f) return false
  if (f.includes(s) || coincideMegapixeles(s, f)) return true
  if (esMarca(s)) return terminoEnTexto(s, f, terminos)
  return tokenizarBusqueda(f).some(k => k === s || casiIgual(k, s))
}

/**
 * The most words that can each have a field word of their own, by trying every choice. For [[0,
 * 1], [0]] it is 2, as the first gives way and takes 1; for [[0], [0]] it is 1. The set is copied
 * for each branch so that one choice doesn't block another. The cost grows exponentially with the
 * words.
 */
function mayorAsignacion(candidatas: number[][], i = 0, usadas = new Set<number>()): number {
  if (i === candidatas.length) return 0
  let mejor = mayorAsignacion(candidatas, i + 1, usadas)
  for (const c of candidatas[i]!) {
    if (!usadas.has(c))
      mejor = Math.max(mejor, 1 + mayorAsignacion(candidatas, i + 1, new Set([...usadas, c])))
  }
  return mejor
}

function camposDe(a: Articulo) {
  // Names and values are paired by position, so both lists must keep the same order.
  const [nom = '', sku = '', skuP = '', cveP = '', ubi = '', sat = '', barras = ''] = [
    a.nombre,
    a.sku,
    a.skuProveedor,
    a.claveProveedor,
    a.ubicacion,
    a.claveProdServ,
    a.codigoBarras,
  ].map(normalizarTexto)
  return { nom, sku, skuP, cveP, ubi, sat, barras }
}

/**
 * With `juntando` the question is turned round: it accepts only articles that lack some word,
 * provided that each missing one passes `estaJunta`. `buscarLiteral` asks so only after the plain
 * pass found nothing.
 */
function coincideArticulo(
  a: Articulo,
  q: string,
  terminos: string[],
  conDescripcion: boolean,
  juntando = false,
): boolean {
  const { nom, sku, skuP, cveP, ubi, sat } = camposDe(a)
  const desc = conDescripcion ? normalizarTexto(textoPlanoDescripcion(a.descripcion)) : ''
  const extra = [ubi, desc].filter(Boolean).join(' ')
  const completo = [nom, sku, skuP, cveP].join(' ') + (extra && ` ${extra}`)
  if (sat && sat === q) return true
  const presente = (t: string) =>
    terminoEnTexto(t, nom, terminos) ||
    [sku, skuP, cveP].some(f => terminoEnCodigo(t, f, terminos)) ||
    terminoEnTexto(t, extra, terminos) ||
    terminoEnTexto(t, completo, terminos)
  const faltan = terminos.filter(t => !presente(t))
  if (juntando) return faltan.length > 0 && faltan.every(t => estaJunta(completo, t))
  if (faltan.length) return false
  // The whole search within a single field settles it. Beyond this line the words must be matched
  // among name, codes and location, as `campos` leaves the description out.
  if ([nom, sku, skuP, cveP, ubi, desc].some(f => f.includes(q))) return true
  const campos = tokenizarBusqueda([nom, sku, skuP, cveP, ubi].join(' '))
  if (!terminos.length || !campos.length) return false
  const candidatas = terminos.map(t =>
    campos.flatMap((campo, j) => (expandir(t).some(e => coincidenPalabras(e, campo)) ? [j] : [])),
  )
  if (candidatas.some(c => !c.length)) return false
  // Two searched words can't normally share one field word; they may if all of them stand
  // literally in the joined text.
  return mayorAsignacion(candidatas) === terminos.length || terminos.every(t => completo.includes(t))
}

/**
 * A code must equal a field whole, with blanks or punctuation aside for the three codes. Only
 * something that looks like a model may also be a part of the name, compared without punctuation.
 */
function coincideCodigo(a: Articulo, q: string): boolean {
  const { nom, sku, skuP, cveP, sat, barras } = camposDe(a)
  const compacta = compactarCodigo(q)
  const junta = q.replace(/\s/g, '')
  if (sat && /^\d{8}$/.test(q) && sat === q) return true
  if (barras && (barras === q || barras === junta)) return true
  if ([sku, skuP, cveP].some(f => f === q || f === junta || compactarCodigo(f) === compacta)) return true
  return pareceModelo(q) && compactarCodigo(nom).includes(compacta)
}

/**
 * For an article in stock named just like the one-word search "martillo": 50 + 600 + 130 + 250 +
 * 80 + 8 = 1118, plus `PUNTOS_PROPIOS` if the word counts as its own form.
 */
function puntuarArticulo(a: Articulo, q: string, terminos: string[]): number {
  const { nom, sku, skuP, cveP, sat } = camposDe(a)
  const codigos = [sku, skuP, cveP]
  let puntos = a.stock > 0 ? 50 : -30
  puntos += nom === q ? 600 : nom.includes(q) ? 480 : 0
  if (codigos.includes(q)) puntos += 380
  if (sat && sat === q) puntos += 360
  let enNombre = 0
  for (const t of terminos) {
    // A word scores in the first place that has it: name, a single code, or all of them joined.
    // The other words aren't passed, so unlike in the matching an expansion that was typed too
    // does count.
    if (terminoEnTexto(t, nom)) {
      puntos += 130
      enNombre++
    } else if (codigos.some(f => terminoEnTexto(t, f))) puntos += 75
    else if (terminoEnTexto(t, [nom, ...codigos].join(' '))) puntos += 35
  }
  if (terminos.length && enNombre === terminos.length) puntos += 250
  // A second round rates how well each word fits its best counterpart in the name; only the best
  // pair counts, not their sum.
  for (const t of terminos) {
    let mejor = 0
    const propias = formasPropias(t)
    if (tokenizarBusqueda(nom).some(w => esPropia(propias, w))) puntos += PUNTOS_PROPIOS
    for (const w of tokenizarBusqueda(nom)) {
      for (const e of expandir(t)) {
        if (e === w) mejor = Math.max(mejor, 80)
        else if (e.startsWith(w) || w.startsWith(e)) mejor = Math.max(mejor, 55)
        else if (coincidenPalabras(w, e)) {
          // One edit gives 29, two give 23, and from five on it stays at 8.
          mejor = Math.max(mejor, Math.min(35, Math.max(8, 35 - 6 * distanciaEdicion(w, e))))
        }
      }
    }
    puntos += mejor + (t.length >= 4 && mejor >= 55 ? 8 : 0)
  }
  return puntos
}

/** The products found with their relevance, in the order of the list. */
export function buscarLiteral(lista: readonly Articulo[], consulta: string, conDescripcion = false) {
  const q = normalizarTexto(consulta)
  const terminos = terminosDeConsulta(q)
  // An empty search gives a copy of the whole list. A code that finds nothing isn't tried again as
  // words.
  let hallados = !q
    ? [...lista]
    : pareceCodigo(consulta)
      ? lista.filter(a => coincideCodigo(a, q))
      : lista.filter(a => coincideArticulo(a, q, terminos, conDescripcion))
  if (!hallados.length && !pareceCodigo(consulta))
    hallados = lista.filter(a => coincideArticulo(a, q, terminos, conDescripcion, true))
  // `puntajes` runs parallel to `articulos`, or is empty when there are no words to score by.
  return {
    articulos: hallados,
    puntajes: terminos.length ? hallados.map(a => puntuarArticulo(a, q, terminos)) : [],
  }
}
