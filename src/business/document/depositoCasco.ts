const PREFIJO = 'DEPÓSITO CASCO: '

/** What stands on a ticket where somebody leaves money for the used part that he will bring. */
export const nombreDeDeposito = (pieza: string): string => PREFIJO + pieza

/** It goes back to him: nobody has bought it. */
export const esDeposito = (nombre: string): boolean => nombre.toUpperCase().startsWith(PREFIJO)

export const piezaDeDeposito = (nombre: string): string =>
  esDeposito(nombre) ? nombre.slice(PREFIJO.length) : nombre
