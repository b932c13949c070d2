import { type FilasTabla, RecolectorFilas } from './tabla'

const SEPARADORES = [',', ';', '\t']

const LINEAS_MIRADAS = 20

/**
 * Whichever stands outside quotes in most of the first lines, among equals the one that stands there most often: a title
 * above the headers has none, or a comma of its own.
 */
export function detectarSeparador(texto: string): string {
  const cuentas = SEPARADORES.map(separador => ({ separador, lineas: 0, veces: 0, enLinea: -1 }))
  let entreComillas = false
  let linea = 0
  for (const letra of texto) {
    if (letra === '"') entreComillas = !entreComillas
    if (entreComillas) continue
    if (letra === '\n' && ++linea === LINEAS_MIRADAS) break
    const cuenta = cuentas.find(({ separador }) => separador === letra)
    if (!cuenta) continue
    cuenta.veces++
    if (cuenta.enLinea !== linea) cuenta.lineas++
    cuenta.enLinea = linea
  }
  return cuentas.sort((a, b) => b.lineas - a.lineas || b.veces - a.veces)[0]!.separador
}

/**
 * The rows of a CSV text. Quotes around a cell may hold separators and line breaks; doubled ones stand for themselves,
 * as does one in the middle of a cell: 1/2" is half an inch.
 */
export function leerTextoSeparado(texto: string, separador = detectarSeparador(texto)): FilasTabla {
  const filas = new RecolectorFilas()
  let fila: string[] = []
  let celda = ''
  let entreComillas = false
  const cerrarFila = () => {
    fila.push(celda)
    filas.agregar(fila)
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
  return filas.todas
}
