/** Text forms in which a search and the fields of a product are compared. Pure: the same text, the same answer. */

// Letters whose base letter isn't found by taking their accents off.
const LETRAS_SIN_DESCOMPOSICION =
  'ƀb ƃb ɓb ƈc ȼc đd ƌd ɖd ɗd ðd ɇe ƒf ǥg ɠg ħh ɨi ıi ɉj ƙk łl ƚl ɫl ɱm ɯm ƞn ɲn øo ɔo ɵo ƥp ɋq ɍr ɽr ßs ȿs ŧt ƭt ʈt ʉu ʋv ƴy ɏy ƶz ȥz ɀz ' +
  'ƁB ƂB ɃB ƇC ȻC ĐD ƋD ƉD ƊD ÐD ɆE ƎE ƐE ƑF ǤG ƓG ĦH ƗI ɈJ ƘK ŁL ȽL ƜM ƝN ȠN ØO ƆO ƟO ƤP ɊQ ɌR ẞS ŦT ƬT ƮT ȾT ɄU ƲV ƳY ɎY ƵZ ȤZ ' +
  'æae Æae œoe Œoe ȣou'
const TRAMOS_LATINOS = [
  [0xc0, 0x24f],
  [0x1e00, 0x1eff],
  [0x24b6, 0x24e9],
  [0xfb00, 0xfb06],
  [0xff21, 0xff5a],
] as const

let tablaAcentos: Map<string, string> | undefined

function crearTablaAcentos(): Map<string, string> {
  const tabla = new Map<string, string>()
  for (const [desde, hasta] of TRAMOS_LATINOS) {
    for (let codigo = desde; codigo <= hasta; codigo++) {
      const letra = String.fromCharCode(codigo)
      const base = letra.normalize('NFKD').replace(/[\u0300-\u036f]/g, '')
      if (base !== letra && /^[a-z]+$/i.test(base)) tabla.set(letra, base)
    }
  }
  for (const par of LETRAS_SIN_DESCOMPOSICION.split(' ')) tabla.set(par.charAt(0), par.slice(1))
  return tabla
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: the test is for plain ASCII
const SOLO_ASCII = /^[\x00-\x7f]*$/

export function quitarAcentos(texto: string): string {
  if (SOLO_ASCII.test(texto)) return texto
  tablaAcentos ??= crearTablaAcentos()
  let limpio = ''
  for (let i = 0; i < texto.length; i++) {
    const letra = texto.charAt(i)
    if (letra >= '\u0300' && letra <= '\u036f') continue
    limpio += tablaAcentos.get(letra) ?? letra
  }
  return limpio
}

export const normalizarTexto = (texto: string): string => quitarAcentos(texto.trim().toLowerCase())

export const compactarCodigo = (texto: string): string => normalizarTexto(texto).replace(/[^a-z0-9]/g, '')

/** "BAL-77" is also "bal77"; a key of signs alone is what it is. */
export const formaClave = (clave: string): string => compactarCodigo(clave) || clave.trim()

/** "1080" is a camera's "1080p". */
export function formaResolucion(texto: string): string {
  const limpio = normalizarTexto(texto)
  return /^\d{3,4}$/.test(limpio) ? `${limpio}p` : limpio
}

const sinPunto = (numero: string) => numero.replace('.', '')

/**
 * Sizes, gauges and schedules in one spelling: "1 1/2 pulgadas" → "112pulg", "cal. 12" → "cal12". Each rule reads
 * what the one before it wrote, so their order counts.
 */
export function reescribirMedidas(texto: string): string {
  let t = normalizarTexto(texto)
  if (!/\d/.test(t)) return t
  if (t.includes('/')) {
    t = t
      .replace(/\b(\d+)[\s-]+(\d+)\s*\/\s*(\d+)(?:\s*(?:"|pulg(?:adas?)?\b|in\b))?/g, '$1$2$3pulg')
      .replace(/(?<![\d/])(\d+)\s*\/\s*(\d+)(?:\s*(?:"|pulg(?:adas?)?\b|in\b))?(?!\d)/g, '$1$2pulg')
  }
  return t
    .replace(/\b(\d+(?:\.\d+)?)\s*(?:"|pulg(?:adas?)?\b|in\b)/g, (_, n: string) => `${sinPunto(n)}pulg`)
    .replace(/\b(\d+(?:\.\d+)?)\s*mm\b/g, (_, n: string) => `${sinPunto(n)}mm`)
    .replace(/\b(?:cal(?:ibre)?\.?\s*)(\d{1,2})\b/g, 'cal$1')
    .replace(/\b(\d{1,2})\s*awg\b/g, 'cal$1')
    .replace(/\b(?:ced(?:ula)?|sch)\.?\s*(40|80)\b/g, 'ced$1')
}

export const UNIDADES_MEGAPIXEL = ['mp', 'mpx', 'mpix', 'mega', 'megapixel', 'megapixels'] as const
const unidades = new Set<string>(UNIDADES_MEGAPIXEL)

/** The unit word, its misspellings mended; any other word as it is. */
function unidadMegapixel(texto: string): string {
  const limpio = normalizarTexto(texto)
  return !unidades.has(limpio) && limpio.startsWith('megapix') ? 'megapixel' : limpio
}

export const esUnidadMegapixel = (texto: string): boolean => unidades.has(unidadMegapixel(texto))

/** "4mp" → "4". */
export function baseMegapixeles(texto: string): string | undefined {
  const partes = /^(\d+(?:\.\d+)?)([a-z]+)$/.exec(normalizarTexto(texto))
  return partes?.[2] && esUnidadMegapixel(partes[2]) ? partes[1] : undefined
}

export function variantesMegapixeles(texto: string): string[] {
  const base = baseMegapixeles(texto)
  return base === undefined ? [] : UNIDADES_MEGAPIXEL.map(unidad => base + unidad)
}

export function tokenizarBusqueda(texto: string): string[] {
  const piezas = reescribirMedidas(texto)
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
  const tokens: string[] = []
  for (let i = 0; i < piezas.length; i++) {
    const pieza = piezas[i]!
    const siguiente = piezas[i + 1]
    if (siguiente?.startsWith('m') && /^\d+$/.test(pieza) && esUnidadMegapixel(siguiente)) {
      tokens.push(pieza + unidadMegapixel(siguiente))
      i++
    } else tokens.push(pieza)
  }
  return tokens
}

const ENLACES = new Set('de del para por con la el las los un una'.split(' '))

/**
 * The words that a product must have. "Disco de corte" is also the "DISCO CORTE": a word that only joins two others
 * isn't asked for. The last one may be the beginning of a longer word that is still being typed.
 */
export const terminosDeConsulta = (texto: string): string[] =>
  tokenizarBusqueda(texto).filter((termino, i, todos) => i === todos.length - 1 || !ENLACES.has(termino))

/** Levenshtein over code units. */
export function distanciaEdicion(a: string, b: string): number {
  if (a === b) return 0
  if (!a || !b) return a.length || b.length
  let anterior = Array.from({ length: b.length + 1 }, (_, i) => i)
  let actual = new Array<number>(b.length + 1).fill(0)
  for (let i = 1; i <= a.length; i++) {
    actual[0] = i
    const letra = a.charCodeAt(i - 1)
    for (let j = 1; j <= b.length; j++) {
      actual[j] = Math.min(
        anterior[j]! + 1,
        actual[j - 1]! + 1,
        anterior[j - 1]! + (letra === b.charCodeAt(j - 1) ? 0 : 1),
      )
    }
    ;[anterior, actual] = [actual, anterior]
  }
  return anterior[b.length]!
}
