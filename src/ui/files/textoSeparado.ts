import type { FilasTabla } from './tabla'

const SEPARADORES = [',', ';', '\t']

/** Whichever stands most often in the first line, outside quotes. */
export function detectarSeparador(texto: string): string {
  const cuentas = SEPARADORES.map(() => 0)
  let entreComillas = false
  for (const letra of texto) {
    if (letra === '"') entreComillas = !entreComillas
    else if (!entreComillas && letra === '\n') break
    else if (!entreComillas && SEPARADORES.includes(letra)) cuentas[SEPARADORES.indexOf(letra)]! += 1
  }
  return SEPARADORES[cuentas.indexOf(Math.max(...cuentas))]!
}

/**
 * The rows of a CSV text. Quotes around a cell may hold separators and line breaks; doubled ones stand for themselves,
 * as does one in the middle of a cell: 1/2" is half an inch.
 */
export function leerTextoSeparado(texto: string, separador = detectarSeparador(texto)): FilasTabla {
  const filas: string[][] = []
  let fila: string[] = []
  let celda = ''
  let entreComillas = false
  const cerrarFila = () => {
    filas.push([...fila, celda])
    fila = []
    celda = ''
  }
  for (let i = 0; i < texto.length; i++) {
    const letra = texto[i]!
    if (letra === '"' && (entreComillas || !celda.trim())) {
      if (entreComillas && texto[i + 1] === '"') celda += texto[++i]
      else entreComillas = !entreComillas
    } else if (entreComillas) celda += letra
    else if (letra === separador) {
      fila.push(celda)
      celda = ''
    } else if (letra === '\n') cerrarFila()
    else if (letra !== '\r') celda += letra
  }
  if (celda || fila.length) cerrarFila()
  return filas
}
