import { unzipSync } from 'fflate'
import { leerEnteroFlexible } from '#data/database/valores'
import { ArchivoIlegible } from './ArchivoIlegible'
import { buscarNodos, leerXml, type NodoXml, nombreLocal } from './leerXml'
import { type FilasTabla, RecolectorFilas } from './tabla'

/** Unpacked. */
const BYTES_MAXIMOS = 209_715_200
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

/** All its runs, without the readings that Asian scripts have above them; an "é" of two characters is one. */
const textoCorrido = (nodo: NodoXml): string =>
  nodo.hijos
    .filter(({ nombre }) => nombreLocal(nombre) !== 'rPh')
    .map(hijo => (nombreLocal(hijo.nombre) === 't' ? hijo.texto : textoCorrido(hijo)))
    .join('')
    .normalize()

/** "C7" is column 2; a text without letters is none. */
function indiceColumna(referencia = ''): number | undefined {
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

/** What the cells of all its sheets refer to. */
interface Libro {
  readonly cadenas: readonly string[]
  readonly formas: Formas
}

/** How a workbook shows its numbers, by the style of a cell; of most it is of no interest. */
type Formas = readonly (((numero: number) => string) | undefined)[]

const DIAS_HASTA_1970 = 25_569

const comoDia = (numero: number) => {
  const dia = new Date((numero - DIAS_HASTA_1970) * 86_400_000)
  return Number.isNaN(dia.getTime())
    ? String(numero)
    : dia.toISOString().slice(0, 10).split('-').reverse().join('/')
}

/** Codes to which somebody gave their zeros back ("0000000000000"), and days. */
function formaDe(numero: number, codigo = ''): Formas[number] {
  if (/^0{2,}$/.test(codigo)) return cifra => String(cifra).padStart(codigo.length, '0')
  const esDia =
    (numero >= 14 && numero <= 17) ||
    // With its hour, as other programs export it.
    numero === 22 ||
    /[dy]/i.test(codigo.replace(/"[^"]*"|\[[^\]]*\]|\\./g, ''))
  return esDia ? comoDia : undefined
}

function leerFormas(estilos: NodoXml | undefined): Formas {
  if (!estilos) return []
  const codigos = new Map(
    Array.from(buscarNodos(estilos, 'numFmt'), ({ atributos }) => [atributos.numFmtId, atributos.formatCode]),
  )
  const [celdas] = buscarNodos(estilos, 'cellXfs')
  return (celdas?.hijos ?? []).map(({ atributos: { numFmtId } }) =>
    formaDe(leerEnteroFlexible(numFmtId) ?? 0, codigos.get(numFmtId)),
  )
}

/** A cell that is text runs nothing, though it may look so: "+KOTA", "-10 % Aceite". As in a CSV an apostrophe says it. */
const comoTexto = (texto: string) => (/^[+\-@].*\p{L}/u.test(texto) ? `'${texto}` : texto)

function valorCelda(celda: NodoXml, { cadenas, formas }: Libro): string {
  const hijo = (nombre: string) => celda.hijos.find(uno => nombreLocal(uno.nombre) === nombre)
  const valor = hijo('v')?.texto ?? ''
  const sinValor = hijo('f') ? '=formula' : ''
  switch (celda.atributos.t) {
    case 's':
      return comoTexto(cadenas[leerEnteroFlexible(valor) ?? -1] ?? '')
    case 'inlineStr': {
      const texto = hijo('is')
      return texto ? comoTexto(textoCorrido(texto)) : ''
    }
    case 'str':
      return valor || sinValor
    case 'b':
      return valor.trim() === '1' ? '1' : '0'
    // "#DIV/0!": whoever reads the row says that it can't be taken.
    case 'e':
      return valor
    default: {
      const forma = celda.atributos.s && formas[Number(celda.atributos.s)]
      const texto = textoNumerico(valor.trim())
      return forma && /^\d+(\.\d+)?$/.test(texto) ? forma(Number(texto)) : texto || sinValor
    }
  }
}

function leerFila(fila: NodoXml, libro: Libro): string[] {
  const celdas: string[] = []
  let siguiente = 0
  for (const celda of fila.hijos) {
    if (nombreLocal(celda.nombre) !== 'c') continue
    const columna = indiceColumna(celda.atributos.r) ?? siguiente
    if (columna >= COLUMNAS_MAXIMAS) continue
    while (celdas.length < columna) celdas.push('')
    celdas.push(valorCelda(celda, libro))
    siguiente = columna + 1
  }
  return celdas
}

function leerHoja(xml: Uint8Array, libro: Libro): FilasTabla {
  const filas = new RecolectorFilas()
  leerXml(xml, {
    de: 'row',
    recibir: fila => filas.agregar(leerFila(fila, libro), leerEnteroFlexible(fila.atributos.r)),
  })
  return filas.todas
}

/** The first sheet that holds something, the one with the preferred name before the others. */
export function leerXlsx(bytes: Uint8Array, hojaPreferida: string): FilasTabla {
  const paquete = abrirPaquete(bytes)
  const parte = (nombre: string) => paquete[nombre] && leerXml(paquete[nombre])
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

  const cadenas: string[] = []
  leerXml(paquete['xl/sharedStrings.xml'] ?? '', {
    de: 'si',
    recibir: nodo => cadenas.push(textoCorrido(nodo)),
  })
  const formas = leerFormas(parte('xl/styles.xml'))
  for (const { entrada } of hojas.sort((a, b) => Number(b.preferida) - Number(a.preferida))) {
    const hoja = paquete[entrada]
    const filas = hoja ? leerHoja(hoja, { cadenas, formas }) : []
    if (filas.length) return filas
  }
  return []
}
