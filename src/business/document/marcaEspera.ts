/** A sale on hold is an open quote whose description begins with this word. */
const MARCA = 'EN_ESPERA'

export const esEnEspera = (descripcion: string): boolean =>
  /^EN_ESPERA($|[ ·])/.test(descripcion.trim().toUpperCase())

export const sinMarcaEspera = (descripcion: string): string =>
  esEnEspera(descripcion)
    ? descripcion
        .trim()
        .slice(MARCA.length)
        .replace(/^[ ·]+/, '')
    : descripcion

export const conMarcaEspera = (nota: string): string => `${MARCA} ${sinMarcaEspera(nota)}`.trim()
