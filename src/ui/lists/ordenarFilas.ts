import { sinAcentos } from '../text/sinAcentos'

/** "Cal.8" before "Cal.10"; what follows a decimal point counts digit by digit. */
const porCifras = (texto: string) =>
  /\d/.test(texto) ? texto.replace(/(?<!\d\.?)\d+/g, cifras => cifras.padStart(15, '0')) : texto

const enOrden = (valor: unknown) => {
  if (typeof valor === 'number') return valor
  if (valor instanceof Date) return valor.getTime()
  if (typeof valor === 'boolean') return Number(valor)
  const texto = String(valor ?? '').trim()
  return texto === '' ? undefined : porCifras(sinAcentos(texto))
}

/**
 * A sorted copy: texts without regard to case and accents, numbers by size, what is empty always last. Each value is
 * made comparable once, so that fifty thousand rows take no longer than a blink.
 */
export function ordenarFilas<T>(filas: readonly T[], valor: (fila: T) => unknown, descendente = false): T[] {
  const signo = descendente ? -1 : 1
  return filas
    .map(fila => ({ fila, orden: enOrden(valor(fila)) }))
    .sort(({ orden: a }, { orden: b }) => {
      if (a === b) return 0
      if (a === undefined) return 1
      if (b === undefined) return -1
      return a < b ? -signo : signo
    })
    .map(({ fila }) => fila)
}
