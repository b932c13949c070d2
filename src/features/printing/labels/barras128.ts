/** Widths of three bars and three gaps for each value, from 0 on. */
const ANCHOS =
  '212222222122222221121223121322131222122213122312132212221213221312231212112232122132122231113222123122123221' +
  '223211221132221231213212223112312131311222321122321221312212322112322211212123212321232121111323131123131321' +
  '112313132113132311211313231113231311112133112331132131113123113321133121313121211331231131213113213311213131' +
  '311123311321331121312113312311332111314111221411431111111224111422121124121421141122141221112214112412122114' +
  '122411142112142211241211221114413111241112134111111242121142121241114212124112124211411212421112421211212141' +
  '214121412121111143111341131141114113114311411113411311113141114131311141411131211412211214211232'
const FIN = '2331112'
const [A_C, A_B, INICIO_B, INICIO_C] = [99, 100, 104, 105]

/** White that a scanner needs before and after the bars, in widths of the thinnest one. */
const SILENCIO = 10

interface Barras {
  /** Widths of bar, gap, bar … */
  readonly anchos: readonly number[]
  readonly total: number
}

/** Digits go two by two where that is shorter, all else letter by letter. */
function valores(codigo: string): number[] {
  const salida: number[] = []
  let pares = false
  let resto = codigo
  while (resto) {
    const cifras = /^\d*/.exec(resto)![0].length
    const alBorde = resto === codigo || cifras === resto.length
    const conviene = pares ? cifras >= 2 : cifras >= (alBorde ? 4 : 6) || /^\d\d$/.test(codigo)
    // Of an odd number the first one goes alone.
    if (conviene && (pares || cifras % 2 === 0)) {
      if (!pares) salida.push(salida.length ? A_C : INICIO_C)
      pares = true
      salida.push(Number(resto.slice(0, 2)))
      resto = resto.slice(2)
    } else {
      if (pares || !salida.length) salida.push(pares ? A_B : INICIO_B)
      pares = false
      salida.push(resto.charCodeAt(0) - 32)
      resto = resto.slice(1)
    }
  }
  return salida
}

/** A code as Code 128, in widths of its thinnest bar; nothing where scanners wouldn't read the same letters again. */
export function barras128(codigo: string): Barras | undefined {
  if (!/^[\x20-\x7e]+$/.test(codigo)) return undefined
  const todos = valores(codigo)
  const control = todos.reduce((suma, valor, i) => suma + valor * Math.max(i, 1), 0) % 103
  const patron = [...todos, control].map(valor => ANCHOS.slice(valor * 6, valor * 6 + 6)).join('') + FIN
  const anchos = Array.from(patron, Number)
  return { anchos, total: anchos.reduce((suma, ancho) => suma + ancho, 0) }
}

interface LugarBarras extends Barras {
  readonly x: number
  /** Of the thinnest bar: two, which any scanner reads, or one. */
  readonly puntos: 1 | 2
}

/**
 * Where the bars of a code begin, in points; nothing where they don't fit. From `desde` to `hasta` the label is white, and at
 * `x` its other texts begin.
 */
export function ubicarBarras(
  codigo: string,
  { desde, hasta, x }: { desde: number; hasta: number; x: number },
): LugarBarras | undefined {
  const barras = barras128(codigo)
  if (!barras) return undefined
  return ([2, 1] as const)
    .map(puntos => ({ ...barras, puntos, x: Math.max(x, desde + SILENCIO * puntos) }))
    .find(({ puntos, x, total }) => x + (total + SILENCIO) * puntos <= hasta)
}
