import { unzipSync } from 'fflate'
import { leerEnteroFlexible } from '#data/database/valores'
import { ArchivoIlegible } from './ArchivoIlegible'
import { buscarNodos, leerXml, type NodoXml, nombreLocal } from './leerXml'
import { conDatos, type FilasTabla } from './tabla'

const BYTES_MAXIMOS = 41_943_040
const COLUMNAS_MAXIMAS = 60

/** An unpacked entry can't grow beyond the size that it declares, so that these can be added up first. */
function abrirPaquete(bytes: Uint8Array): Record<string, Uint8Array> {
  let total = 0
  try {
    return unzipSync(bytes, {
      filter({ name, originalSize }) {
        total += originalSize
        if (total > BYTES_MAXIMOS) throw new ArchivoIlegible('xlsx_demasiado_grande')
        return /^xl\/.*\.(xml|rels)$/.test(name)
      },
    })
  } catch (error) {
    throw error instanceof ArchivoIlegible ? error : new ArchivoIlegible('xlsx_invalido')
  }
}

const textoDe = (bytes: Uint8Array) => new TextDecoder().decode(bytes).normalize()

/** All its runs, without the readings that Asian scripts have above them. */
const textoCorrido = (nodo: NodoXml): string =>
  nodo.hijos
    .filter(({ nombre }) => nombreLocal(nombre) !== 'rPh')
    .map(hijo => (nombreLocal(hijo.nombre) === 't' ? hijo.texto : textoCorrido(hijo)))
    .join('')

/** "C7" is column 2; a text without letters is none. */
export function indiceColumna(referencia = ''): number | undefined {
  const letras = /^[a-z]+/i.exec(referencia)?.[0].toUpperCase()
  if (!letras) return undefined
  return [...letras].reduce((suma, letra) => suma * 26 + letra.charCodeAt(0) - 64, 0) - 1
}

/** A number as somebody would write it. */
export function textoNumerico(texto: string): string {
  const numero = Number(texto)
  if (/^-?\d+$/.test(texto) || texto === '' || !Number.isFinite(numero)) return texto
  const corto = String(numero)
  if (corto.includes('e')) return numero.toFixed(6).replace(/(\.\d*?)0+$/, '$1')
  return Number.isInteger(numero) && Math.abs(numero) >= 1e15 ? `${corto}.0` : corto
}

function valorCelda(celda: NodoXml, cadenas: readonly string[]): string {
  const hijo = (nombre: string) => celda.hijos.find(uno => nombreLocal(uno.nombre) === nombre)
  const valor = hijo('v')?.texto ?? ''
  const sinValor = hijo('f') ? '=formula' : ''
  switch (celda.atributos.t) {
    case 's':
      return cadenas[leerEnteroFlexible(valor) ?? -1] ?? ''
    case 'inlineStr': {
      const texto = hijo('is')
      return texto ? textoCorrido(texto) : ''
    }
    case 'str':
      return valor || sinValor
    case 'b':
      return valor.trim() === '1' ? '1' : '0'
    // "#DIV/0!": whoever reads the row says that it can't be taken.
    case 'e':
      return valor
    default:
      return textoNumerico(valor.trim()) || sinValor
  }
}

function leerFila(fila: NodoXml, cadenas: readonly string[]): string[] {
  const celdas: string[] = []
  let siguiente = 0
  for (const celda of fila.hijos) {
    if (nombreLocal(celda.nombre) !== 'c') continue
    const columna = indiceColumna(celda.atributos.r) ?? siguiente
    if (columna >= COLUMNAS_MAXIMAS) continue
    while (celdas.length < columna) celdas.push('')
    celdas.push(valorCelda(celda, cadenas))
    siguiente = columna + 1
  }
  return celdas
}

function leerHoja(xml: string, cadenas: readonly string[], filasMaximas: number): FilasTabla {
  let numero = 0
  const numeroDe = (atributos: Readonly<Record<string, string>>) =>
    leerEnteroFlexible(atributos.r) ?? numero + 1
  const hoja = leerXml(xml, {
    basta: (nombre, atributos) => {
      if (nombreLocal(nombre) !== 'row') return false
      numero = numeroDe(atributos)
      return numero > filasMaximas
    },
  })
  const filas: string[][] = []
  numero = 0
  for (const fila of buscarNodos(hoja, 'row')) {
    numero = numeroDe(fila.atributos)
    while (filas.length < numero - 1) filas.push([])
    filas.push(leerFila(fila, cadenas))
  }
  return filas
}

/** The first sheet that holds something, the one with the preferred name before the others. */
export function leerXlsx(bytes: Uint8Array, hojaPreferida: string, filasMaximas: number): FilasTabla {
  const paquete = abrirPaquete(bytes)
  const parte = (nombre: string) => paquete[nombre] && leerXml(textoDe(paquete[nombre]))
  const libro = parte('xl/workbook.xml')
  if (!libro) throw new ArchivoIlegible('xlsx_invalido')

  const entradas = new Map<string, string>()
  const relaciones = parte('xl/_rels/workbook.xml.rels')
  for (const { atributos } of relaciones ? buscarNodos(relaciones, 'Relationship') : [])
    if (atributos.Id && atributos.Target)
      entradas.set(
        atributos.Id,
        atributos.Target.startsWith('/') ? atributos.Target.slice(1) : `xl/${atributos.Target}`,
      )
  const hojas = [...buscarNodos(libro, 'sheet')].flatMap(({ atributos }) => {
    const id = Object.entries(atributos).findLast(([nombre]) => nombreLocal(nombre) === 'id')?.[1]
    const entrada = entradas.get(id ?? '')
    return entrada
      ? [{ entrada, preferida: atributos.name?.toLowerCase() === hojaPreferida.toLowerCase() }]
      : []
  })
  if (!hojas.length) throw new ArchivoIlegible('xlsx_invalido')

  const compartidas = parte('xl/sharedStrings.xml')
  const cadenas = compartidas ? [...buscarNodos(compartidas, 'si')].map(textoCorrido) : []
  for (const { entrada } of hojas.sort((a, b) => Number(b.preferida) - Number(a.preferida))) {
    const hoja = paquete[entrada]
    const filas = hoja ? leerHoja(textoDe(hoja), cadenas, filasMaximas) : []
    if (filas.some(conDatos)) return filas
  }
  return []
}
