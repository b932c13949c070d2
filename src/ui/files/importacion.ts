import { ceder } from '#platform/ceder'
import type { Progreso } from '../dialogs/Progreso'
import type { CeldaCsv } from './escribirCsv'
import type { HojaXlsx } from './escribirXlsx'
import { conDatos, type FilasTabla } from './tabla'

/** Why a row, or with `fila` 0 the whole file, can't be taken. */
interface ErrorFila {
  /** As the spreadsheet numbers it. */
  readonly fila: number
  readonly mensaje: string
}

export interface LecturaImportacion<F> {
  readonly filas: readonly F[]
  readonly errores: readonly ErrorFila[]
  /** Headers that mean nothing here. */
  readonly columnasSinUso: readonly string[]
  /** Which program wrote the file, where that is worth telling: "Eleventa". */
  readonly formato?: string
}

export interface ResultadoImportacion {
  readonly creados: number
  readonly actualizados: number
}

/** `visto` is the record that a row means; without one it is new. */
export function contarHechos(cambios: readonly { readonly visto?: unknown }[]): ResultadoImportacion {
  const creados = cambios.filter(({ visto }) => !visto).length
  return { creados, actualizados: cambios.length - creados }
}

/** All that `PaginaImportar` must know of an area. */
export interface Importacion<F> {
  /** "Importar clientes" */
  readonly titulo: string
  readonly ayuda: string
  readonly plantilla: {
    /** Without its extension. */
    readonly nombreArchivo: string
    /** The first sheet is the one to fill in, and the one that is read of a workbook. */
    readonly hojas: readonly HojaXlsx[]
    /** Where the CSV template differs from the first sheet. */
    readonly csv?: readonly (readonly CeldaCsv[])[]
  }
  leer(tabla: FilasTabla): Promise<LecturaImportacion<F>>
  /** One row of the preview. */
  describir(fila: F): { titulo: string; detalle: string }
  /** Writes them, mostly by `porPorciones`; where the user stops it, the answer tells what is in already. */
  importar(filas: readonly F[], progreso: Progreso): Promise<ResultadoImportacion>
  /** Whether the last run can be taken back; observable. */
  readonly hayUltima: boolean
  /** Takes it back; the answer is the number of changes. */
  deshacerUltima(progreso: Progreso): Promise<number>
  /** It may also come from the clipboard, as somebody copied it from a sheet, a mail or a web page. */
  readonly sePega?: boolean
  /** After an import: where the user finds what he has brought in. */
  alTerminar?(): unknown
}

/** "Código de barras" is "codigo_de_barras". */
export const normalizarEncabezado = (texto: string): string =>
  texto
    .trim()
    .toLowerCase()
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_|_$/g, '')

/** "limite_de_credito" is "limite_credito", and "precio_de_la_caja" "precio_caja". */
const sinParticulas = (normal: string): string => normal.replace(/_(?:de|del|la|el|los|las)(?=_)/g, '')

/** Above the headers there may be a title, as in what the program exports. One of these names tells them. */
export function lugarEncabezados(tabla: FilasTabla, nombres: readonly string[]): number {
  const lugar = tabla
    .slice(0, 20)
    .findIndex(fila => fila.some(celda => nombres.includes(normalizarEncabezado(celda))))
  return lugar < 0 ? tabla.findIndex(conDatos) : lugar
}

/** Thrown by a reader of rows: the row is left out, and the user reads why. */
export class FilaInvalida extends Error {}

const FILAS_MAXIMAS = 50_000

interface ColumnaPlantilla {
  /** Other names that people give it, all as `normalizarEncabezado` writes them. */
  readonly otros: readonly string[]
  /** What to write into it. */
  readonly ayuda: string
  readonly ejemplo: string | number
}

type ColumnasPlantilla<C extends string> = Readonly<Record<C, ColumnaPlantilla>>

interface OpcionesPlantilla {
  /** "Productos": the sheet to fill in, and the menu that leads to the import. */
  hoja: string
  /** "artículo" */
  uno: string
  columnas: ColumnasPlantilla<string>
  /** What else is good to know, a line each. */
  notas: readonly string[]
}

/** The workbook that somebody fills in: an example under the headers, and a sheet that explains them. */
export function hojasPlantilla({ hoja, uno, columnas, notas }: OpcionesPlantilla): HojaXlsx[] {
  const descritas = Object.entries(columnas)
  return [
    { nombre: hoja, filas: [Object.keys(columnas), descritas.map(([, { ejemplo }]) => ejemplo)] },
    {
      nombre: 'Instrucciones',
      filas: [
        [`Cómo importar tus ${hoja.toLowerCase()}`],
        [`1. Llena la hoja "${hoja}": una fila por ${uno}. Puedes borrar el ejemplo.`],
        ['2. Guarda el archivo como Libro de Excel (.xlsx) o como CSV.'],
        [`3. En Tiendora abre ${hoja} > Importar desde Excel y elige el archivo.`],
        ['4. Revisa la vista previa y pulsa Importar. Puedes deshacer la última importación.'],
        [],
        ['Columna', 'Qué poner'],
        ...descritas.map(([nombre, { ayuda }]) => [nombre, ayuda]),
        [],
        ...notas.map(nota => [nota]),
      ],
    },
  ]
}

interface Plantilla<C extends string, F> {
  readonly columnas: ColumnasPlantilla<C>
  readonly requerida: NoInfer<C>
  /** What is missing without that column. */
  readonly faltaRequerida: string
  /** Reads one row or throws a `FilaInvalida`. Cells are trimmed; a missing one is empty. `fila` is its number. */
  leerFila(celda: (columna: C) => string, fila: number): F
}

const soloError = (fila: number, mensaje: string, columnasSinUso: string[] = []) => ({
  filas: [],
  errores: [{ fila, mensaje }],
  columnasSinUso,
})

/** Reads a table whose columns people have named and ordered as they like. The page goes on meanwhile. */
export async function leerConPlantilla<C extends string, F>(
  tabla: FilasTabla,
  { columnas, requerida, faltaRequerida, leerFila }: Plantilla<C, F>,
): Promise<LecturaImportacion<F>> {
  const inicio = lugarEncabezados(tabla, [requerida, ...columnas[requerida].otros])
  const encabezados = tabla[inicio]
  if (!encabezados) return soloError(0, 'El archivo está vacío o no tiene encabezados')
  const nombres = Object.keys(columnas) as C[]
  const normales = encabezados.map(normalizarEncabezado)
  const lugares = new Map<C, number>()
  for (const [lugar, normal] of normales.entries()) {
    const columna = nombres.find(nombre => nombre === normal)
    if (columna && lugares.has(columna)) return soloError(inicio + 1, `Columna repetida: ${columna}`)
    if (columna) lugares.set(columna, lugar)
  }
  // Its own name comes before any other that a column may go by.
  const propios = new Set(lugares.values())
  const columnasSinUso: string[] = []
  for (const [lugar, normal] of normales.entries()) {
    if (propios.has(lugar) || !encabezados[lugar]!.trim()) continue
    const corto = sinParticulas(normal)
    const columna = nombres.find(
      nombre =>
        columnas[nombre].otros.includes(normal) || [nombre, ...columnas[nombre].otros].includes(corto),
    )
    if (columna && !lugares.has(columna)) lugares.set(columna, lugar)
    else columnasSinUso.push(encabezados[lugar]!.trim())
  }
  if (!lugares.has(requerida)) return soloError(inicio + 1, faltaRequerida, columnasSinUso)

  const filas: F[] = []
  const errores: ErrorFila[] = []
  for (const [i, fila] of tabla.slice(inicio + 1).entries()) {
    if (!conDatos(fila)) continue
    const numero = inicio + 2 + i
    try {
      filas.push(leerFila(columna => fila[lugares.get(columna) ?? -1]?.trim() ?? '', numero))
    } catch (error) {
      if (!(error instanceof FilaInvalida)) throw error
      errores.push({ fila: numero, mensaje: error.message })
    }
    await ceder()
  }
  // Empty rows and the total below them are none of them.
  if (filas.length > FILAS_MAXIMAS) return soloError(0, 'Más de 50,000 filas; divide el archivo')
  return { filas, errores, columnasSinUso }
}

/** What a spreadsheet shows where it can't work out a cell, in its own language: "#N/A", "#¡DIV/0!", "#¿NOMBRE?". */
const ERROR_DE_CELDA = /^#(N\/[AD]|[¡¿]?[A-Z]+(\/0)?[!?])$/

/**
 * Text of a cell, cut to its limit. What looks like a formula is refused, as a spreadsheet would have run it; behind the
 * apostrophe that an exported list has there it is text.
 */
export function textoCeldaImportada(celda: string, maximo: number): string {
  if (/^[=+\-@]/.test(celda)) throw new FilaInvalida('La celda empieza con = + - o @ (pega solo el valor)')
  if (ERROR_DE_CELDA.test(celda)) throw new FilaInvalida(`Una celda tiene un error de la hoja: ${celda}`)
  return celda
    .replace(/^'(?=[=+\-@])/, '')
    .slice(0, maximo)
    .trim()
}
