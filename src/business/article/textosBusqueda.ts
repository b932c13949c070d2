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

/** How a word sounds: "oya" is "olla", "valbula" "válvula", and "shampu" "champú". Of a normalised word. */
export const sonido = (palabra: string): string =>
  palabra
    .replace(/ch|sh/g, 'X')
    .replace(/ll/g, 'y')
    .replace(/oo/g, 'u')
    .replace(/v/g, 'b')
    .replace(/c(?=[ei])|z/g, 's')
    .replace(/g(?=[ei])/g, 'j')
    .replace(/gu(?=[ei])/g, 'g')
    .replace(/qu|c/g, 'k')
    .replace(/h/g, '')
    .replace(/n(?=[bp])/g, 'm')
    .replace(/([a-zX])\1/g, '$1')

/** "oyas" and "olla" are one thing. Words with other signs than letters are what they are. */
export function singularDe(palabra: string): string {
  if (palabra.length < 3 || /[^a-z]/.test(palabra)) return palabra
  const oido = sonido(palabra)
  return /[aeiou]s$/.test(palabra) ? oido.replace(/(?<=[^aeiou])es$|s$/, '') : oido
}

/** What "chico", "chica" and "chicas" have in common. */
export function raizDe(palabra: string): string {
  const singular = singularDe(palabra)
  const raiz = /\d/.test(singular) ? singular : singular.replace(/[aeo]$/, '')
  return raiz.length >= 3 ? raiz : singular
}

/** How many letters are wrong, missing, too many, or two in the wrong order: "tusru" is one slip away from "tsuru". */
export function distanciaEdicion(a: string, b: string): number {
  if (a === b) return 0
  if (!a || !b) return a.length || b.length
  let antes: number[] = []
  let anterior = Array.from({ length: b.length + 1 }, (_, i) => i)
  let actual = new Array<number>(b.length + 1).fill(0)
  for (let i = 1; i <= a.length; i++) {
    actual[0] = i
    const letra = a.charCodeAt(i - 1)
    for (let j = 1; j <= b.length; j++) {
      const igual = letra === b.charCodeAt(j - 1)
      let menor = Math.min(anterior[j]! + 1, actual[j - 1]! + 1, anterior[j - 1]! + (igual ? 0 : 1))
      if (
        !igual &&
        i > 1 &&
        j > 1 &&
        letra === b.charCodeAt(j - 2) &&
        a.charCodeAt(i - 2) === b.charCodeAt(j - 1)
      )
        menor = Math.min(menor, antes[j - 2]! + 1)
      actual[j] = menor
    }
    ;[antes, anterior, actual] = [anterior, actual, antes]
  }
  return anterior[b.length]!
}
