import { leerFechaFlexible } from '#data/database/valores'

/** As boxes have them, in Spanish or English. */
const MESES = [
  /^ene|^jan/,
  /^feb/,
  /^mar/,
  /^abr|^apr/,
  /^may/,
  /^jun/,
  /^jul/,
  /^ago|^aug/,
  /^sep/,
  /^oct/,
  /^nov/,
  /^dic|^dec/,
]

const ultimoDia = (anio: number, mes: number) => new Date(anio, mes, 0)

function fecha(anio: number, mes: number, dia: number): Date | undefined {
  const existe = mes >= 1 && mes <= 12 && dia >= 1 && dia <= ultimoDia(anio, mes).getDate()
  return existe ? new Date(anio, mes - 1, dia) : undefined
}

/** Who writes no year means the next such day. */
function proxima(mes: number, dia: number, hoy: Date): Date | undefined {
  const anio = hoy.getFullYear()
  const pronto = fecha(anio, mes, dia)
  const paso = pronto && pronto < new Date(anio, hoy.getMonth(), hoy.getDate())
  return paso ? fecha(anio + 1, mes, dia) : pronto
}

/** `m` after a number: it was a month in words. */
function partir(texto: string): string[] {
  const enCifras = texto.toLowerCase().replace(/\p{L}+/gu, palabra => {
    const mes = MESES.findIndex(forma => forma.test(palabra))
    return palabra === 'de' ? ' ' : mes < 0 ? '?' : ` ${mes + 1}m `
  })
  const deCorrido = /^\s*(\d\d)(\d\d)(\d\d|\d{4})?\s*$/.exec(enCifras)
  return (deCorrido ? deCorrido.slice(1) : enCifras.split(/[\s/.-]+/)).filter(Boolean)
}

/**
 * A day as boxes have it and hands type it: 15/03/27 · 15-3-2027 · 150327 · 15 mar 27 · 15/3. Of a month alone (03/27, mar 2027)
 * it is the last one.
 */
export function leerDia(texto: string, hoy = new Date()): Date | undefined {
  if (/^\s*\d{4}-\d\d-\d\d\s*$/.test(texto)) return leerFechaFlexible(texto)
  const partes = partir(texto)
  const [a = '', b = '', c] = partes
  if (partes.length < 2 || partes.length > 3) return undefined
  if (![a, b].every(parte => /^(\d{1,2}m?|\d{4})$/.test(parte)) || !/^(\d\d|\d{4})$/.test(c ?? '00'))
    return undefined
  const [uno, dos] = [Number.parseInt(a, 10), Number.parseInt(b, 10)]
  const anioDe = (parte: string) => Number(parte) + (parte.length === 2 ? 2000 : 0)
  const mesPrimero = a.endsWith('m')
  if (c !== undefined) return mesPrimero ? fecha(anioDe(c), uno, dos) : fecha(anioDe(c), dos, uno)
  if (b.endsWith('m')) return proxima(dos, uno, hoy)
  const deAnio = b.length > 1 && (mesPrimero || dos > 12) && anioDe(b) >= hoy.getFullYear() - 1
  if (deAnio) return uno >= 1 && uno <= 12 ? ultimoDia(anioDe(b), uno) : undefined
  return mesPrimero || dos > 12 ? proxima(uno, dos, hoy) : proxima(dos, uno, hoy)
}
