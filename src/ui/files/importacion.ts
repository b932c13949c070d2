import { ceder } from '#platform/ceder'
import type { Progreso } from '../dialogs/Progreso'
import { leerDinero } from '../text/formato'
import { sinAcentos } from '../text/sinAcentos'
import { sinInvisibles } from '../text/sinInvisibles'
import type { CeldaCsv } from './escribirCsv'
import { type HojaXlsx, letrasColumna } from './escribirXlsx'
import { conDatos, type FilasTabla } from './tabla'

/** Why a row, or with `fila` 0 the whole file, can't be taken. */
export interface ErrorFila {
  /** As the spreadsheet numbers it. */
  readonly fila: number
  readonly mensaje: string
}

/** A column of the file, and the field that it is taken for. */
interface ColumnaLeida {
  readonly encabezado: string
  /** What stands in it first. */
  readonly muestra: string
  readonly campo: string
}

/** What the user says that columns are, by their place in the file; empty where one isn't to be used. */
export type ColumnasElegidas = ReadonlyMap<number, string>

export interface LecturaImportacion<F> {
  readonly filas: readonly F[]
  readonly errores: readonly ErrorFila[]
  /** Headers that mean nothing here. */
  readonly columnasSinUso: readonly string[]
  /** All columns in their order, and what each can be; the user may know better. */
  readonly columnas?: readonly ColumnaLeida[]
  readonly campos?: readonly { readonly valor: string; readonly etiqueta: string }[]
  /** What to know before it is brought in. */
  readonly avisos?: readonly string[]
  /** How the file was understood, where that is worth telling: "Eleventa (convertido)". */
  readonly formato?: string
}

interface ResultadoImportacion {
  readonly creados: number
  readonly actualizados: number
  /** Known as they are in the file. */
  readonly iguales?: number
}

/** `visto` is the record that a row means; without one it is new. */
export function contarHechos(
  cambios: readonly { readonly visto?: { readonly idUuid: string } }[],
  haCambiado: (uuid: string) => boolean,
): ResultadoImportacion {
  const vistos = cambios.flatMap(({ visto }) => visto ?? [])
  const actualizados = vistos.filter(({ idUuid }) => haCambiado(idUuid)).length
  return { creados: cambios.length - vistos.length, actualizados, iguales: vistos.length - actualizados }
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
  leer(tabla: FilasTabla, elegidas?: ColumnasElegidas): Promise<LecturaImportacion<F>>
  /** One row of the preview. */
  describir(fila: F): { titulo: string; detalle: string }
  /** Writes them, mostly by `porPorciones`; where the user stops it, the answer tells what is in already. */
  importar(filas: readonly F[], progreso: Progreso): Promise<ResultadoImportacion>
  /** Whether the last run can be taken back; observable. */
  readonly hayUltima: boolean
  /** What taking it back means, in words: somebody may have worked with it since. */
  contarUltima?(): Promise<string>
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

/** Whether an amount has VAT, as lists abbreviate it: "Costo s/IVA". */
const conIvaEntero = (normal: string): string =>
  normal.replace(/_([cs])_iva$/, (_, letra) => (letra === 'c' ? '_con_iva' : '_sin_iva'))

/** "limite_de_credito" is "limite_credito", and "precio_de_la_caja" "precio_caja". */
export const sinParticulas = (normal: string): string => normal.replace(/_(?:de|del|la|el|los|las)(?=_)/g, '')

/** "R.F.C." is "rfc", and "C.P. fiscal" "cp_fiscal". */
const conSiglas = (normal: string): string => normal.replace(/(?<=^|_)([a-z])_(?=[a-z](?:_|$))/g, '$1')

/** Other programs write "PrecioVenta", too. */
export const conJunto = (normal: string): string[] => [normal, normal.replaceAll('_', '')]

/**
 * Above the headers there may be a title, as in what the program exports. One of these names tells them; where nobody
 * used any of them, they are the first row that is as wide as the table.
 */
export function lugarEncabezados(tabla: FilasTabla, nombres: readonly string[]): number {
  const primeras = tabla.slice(0, 20)
  const buscados = nombres.flatMap(conJunto)
  const lugar = primeras.findIndex(fila => fila.some(celda => buscados.includes(normalizarEncabezado(celda))))
  if (lugar >= 0) return lugar
  const anchos = primeras.map(fila => fila.filter(celda => celda.trim()).length)
  const ancho = Math.max(...anchos)
  return ancho > 0 ? anchos.indexOf(ancho) : tabla.findIndex(conDatos)
}

/** Thrown by a reader of rows: the row is left out, and the user reads why. */
export class FilaInvalida extends Error {}

/** Refuses what a row above has already, and tells which. What is empty may be there twice. */
export function sinRepetir(): (clave: string, fila: number, mensaje: string) => void {
  const filaDe = new Map<string, number>()
  return (clave, fila, mensaje) => {
    const otra = filaDe.get(clave) ?? fila
    if (otra !== fila) throw new FilaInvalida(`${mensaje}: ya está en la fila ${otra}`)
    if (clave) filaDe.set(clave, fila)
  }
}

const FILAS_MAXIMAS = 50_000

interface ColumnaPlantilla {
  /** What the user reads; as a header it is understood, too. */
  readonly etiqueta: string
  /** Other names that people give it, all as `normalizarEncabezado` writes them. */
  readonly otros: readonly string[]
  /** Of these it takes the one that stands first in the file: "Producto" before its "Descripción". */
  readonly elPrimero?: true
  /** "No aplica" or "Ninguno" says something here, and isn't what an empty cell means. */
  readonly nadaEsDato?: true
  /** What to write into it. */
  readonly ayuda: string
  readonly ejemplo: string | number
}

type ColumnasPlantilla<C extends string> = Readonly<Record<C, ColumnaPlantilla>>

interface OpcionesPlantilla {
  /** "Productos": the sheet to fill in, and the menu that leads to the import. */
  hoja: string
  /** How one comes to the import, where that isn't under "Importar desde Excel" of that menu. */
  donde?: string
  /** "artículo" */
  uno: string
  columnas: ColumnasPlantilla<string>
  /** What else is good to know, a line each. */
  notas: readonly string[]
}

/** The workbook that somebody fills in: an example under the headers, and a sheet that explains them. */
export function hojasPlantilla({
  hoja,
  donde = `${hoja} > Importar desde Excel`,
  uno,
  columnas,
  notas,
}: OpcionesPlantilla): HojaXlsx[] {
  const descritas = Object.entries(columnas)
  return [
    {
      nombre: hoja,
      filas: [Object.keys(columnas), descritas.map(([, { ejemplo }]) => ejemplo)],
      // Between two that are filled in, a narrow one hides the end of its header.
      anchosColumna: descritas.map(
        ([nombre, { ejemplo }]) => Math.max(nombre.length, String(ejemplo).length, 8) + 3,
      ),
    },
    {
      nombre: 'Instrucciones',
      filas: [
        [`Cómo importar tus ${hoja.toLowerCase()}`],
        [`1. Llena la hoja "${hoja}": una fila por ${uno}. Puedes borrar el ejemplo.`],
        ['2. Guarda el archivo como Libro de Excel (.xlsx) o como CSV.'],
        [`3. En Tiendora abre ${donde} y elige el archivo.`],
        ['4. Revisa la vista previa y pulsa Importar. Puedes deshacer la última importación.'],
        [],
        ['Columna', 'Qué poner'],
        ...descritas.map(([nombre, { ayuda }]) => [nombre, ayuda]),
        [],
        ...notas.map(nota => [nota]),
      ],
      anchosColumna: [30, 90],
    },
  ]
}

export interface Plantilla<C extends string, F> {
  readonly columnas: ColumnasPlantilla<C>
  readonly requerida: NoInfer<C>
  /** Does as well where the other is missing. */
  readonly suplente?: NoInfer<C>
  /** What is missing without that column. */
  readonly faltaRequerida: string
  readonly elegidas?: ColumnasElegidas
  /**
   * Reads one row or throws a `FilaInvalida`. Cells are trimmed; a missing one is empty. `fila` is its number, and `hay`
   * tells whether the file has a column at all.
   */
  leerFila(celda: (columna: C) => string, fila: number, hay: (columna: C) => boolean): F
}

interface Ubicadas<C extends string> {
  readonly lugares: ReadonlyMap<C, number>
  /** Two columns have one name: nobody can tell which of them counts. */
  readonly dobles: readonly string[]
}

/**
 * Where each field stands. What the user says comes first, then a field's own names, then the others that it goes by, in
 * their order: beside "Código de barras", "Código" is the shop's own.
 */
function ubicarColumnas<C extends string>(
  encabezados: readonly string[],
  columnas: ColumnasPlantilla<C>,
  elegidas: ColumnasElegidas,
): Ubicadas<C> {
  const lugares = new Map<C, number>()
  const dobles = new Map<C, string>()
  for (const [lugar, campo] of elegidas) if (campo) lugares.set(campo as C, lugar)
  const formas = encabezados.map((texto, lugar) => {
    const normal = normalizarEncabezado(texto)
    return elegidas.has(lugar) ? [] : [normal, sinParticulas(normal), conIvaEntero(normal), conSiglas(normal)]
  })
  const ubicar = (campo: C, nombres: readonly string[]) => {
    for (const nombre of nombres.flatMap(conJunto)) {
      if (lugares.has(campo) || dobles.has(campo)) return
      const [lugar, otro] = formas.flatMap((suyas, i) => (suyas.includes(nombre) ? i : []))
      if (lugar === undefined) continue
      if (otro === undefined) lugares.set(campo, lugar)
      else
        dobles.set(
          campo,
          `«${encabezados[lugar]!.trim()}» está dos veces, en las columnas ${letrasColumna(lugar)} y ${letrasColumna(otro)}. Elige cuál se usa en «Columnas del archivo».`,
        )
      formas[lugar] = []
    }
  }
  const campos = Object.keys(columnas) as C[]
  for (const campo of campos) ubicar(campo, [campo, normalizarEncabezado(columnas[campo].etiqueta)])
  const lugarDe = (nombre: string) => {
    const lugar = formas.findIndex(suyas => conJunto(nombre).some(forma => suyas.includes(forma)))
    return lugar < 0 ? formas.length : lugar
  }
  for (const campo of campos) {
    const { otros, elPrimero } = columnas[campo]
    ubicar(campo, elPrimero ? otros.toSorted((a, b) => lugarDe(a) - lugarDe(b)) : otros)
  }
  return { lugares, dobles: [...dobles.values()] }
}

/** As somebody has written it: what looks like a formula comes behind an apostrophe, which says that it is text. */
const sinApostrofo = (celda: string) => celda.replace(/^'(?=[=+\-@])/, '')

/** So that a spreadsheet leaves a code its zeros, other programs write ="0750…" or '0750… */
const sinEnvoltura = (celda: string) => celda.replace(/^="([^"]*)"$/, '$1').replace(/^'(?=\d)/, '')

/** What sheets and other programs show for nothing: "-", "$   -", "N/A" … */
const SIN_NADA = /^(\$?\s*[-–—]+|n\/[ad])$/
/** … and what people write: "S/N", "sin código", "no tiene". */
const DICE_NADA =
  /^(s\/[cdn]|no (tiene|aplica)|ningun[oa]|sin (datos?|codigo|clave|barras|numero|sku|rfc|correo|telefono)\b.*)$/

/**
 * A code or a telephone. "0" is written for none: taken for one, it would be that of all of them. Programs that took it for a number
 * have written "7501055300013.0".
 */
export const codigoDeCelda = (celda: string): string =>
  /^0+$/.test(celda) ? '' : celda.replace(/^(\d{8,})\.0$/, '$1')

/** Reads a table whose columns people have named and ordered as they like. The page goes on meanwhile. */
export async function leerConPlantilla<C extends string, F>(
  tabla: FilasTabla,
  {
    columnas,
    requerida,
    suplente = requerida,
    faltaRequerida,
    elegidas = new Map(),
    leerFila,
  }: Plantilla<C, F>,
): Promise<LecturaImportacion<F>> {
  const { etiqueta, otros } = columnas[requerida]
  const inicio = lugarEncabezados(tabla, [requerida, normalizarEncabezado(etiqueta), ...otros])
  const encabezados = tabla[inicio]
  const soloError = (fila: number, mensaje: string) => ({
    filas: [],
    errores: [{ fila, mensaje }],
    columnasSinUso: [],
  })
  if (!encabezados) return soloError(0, 'El archivo está vacío o no tiene encabezados')
  const debajo = tabla.slice(inicio + 1, inicio + 50)
  const { lugares, dobles } = ubicarColumnas(encabezados, columnas, elegidas)
  const campoDe = new Map(Array.from(lugares, ([campo, lugar]) => [lugar, campo]))
  const leidas = encabezados.map((encabezado, lugar) => ({
    encabezado: sinApostrofo(encabezado.trim()),
    muestra: sinApostrofo(debajo.map(fila => fila[lugar]?.trim()).find(Boolean) ?? ''),
    campo: campoDe.get(lugar) ?? '',
  }))
  const deColumnas = {
    columnas: leidas,
    columnasSinUso: leidas.flatMap(({ encabezado, campo }) => (encabezado && !campo ? encabezado : [])),
    campos: (Object.keys(columnas) as C[]).map(valor => ({ valor, etiqueta: columnas[valor].etiqueta })),
  }
  const basta = lugares.has(requerida) || lugares.has(suplente)
  const falta = dobles[0] ?? (basta ? undefined : faltaRequerida)
  if (falta) return { ...soloError(inicio + 1, falta), ...deColumnas }

  const filas: F[] = []
  const errores: ErrorFila[] = []
  const hay = (columna: C) => lugares.has(columna)
  const deAbajo = tabla.slice(inicio + 1)
  // Whoever has filled in the rows below it doesn't sell the biscuits of the template.
  const sobraEjemplo = deAbajo.filter(conDatos).length > 1
  const { ejemplo } = columnas[requerida]
  for (const [i, fila] of deAbajo.entries()) {
    if (!conDatos(fila)) continue
    const numero = inicio + 2 + i
    try {
      const celda = (columna: C) => {
        const texto = sinEnvoltura(sinInvisibles(fila[lugares.get(columna) ?? -1] ?? '').trim())
        const dicho = sinAcentos(texto)
        const sinDato = SIN_NADA.test(dicho) || (!columnas[columna].nadaEsDato && DICE_NADA.test(dicho))
        return sinDato ? '' : texto
      }
      if (sobraEjemplo && /^TEST_/.test(String(ejemplo)) && celda(requerida) === ejemplo)
        throw new FilaInvalida('Es el ejemplo de la plantilla')
      filas.push(leerFila(celda, numero, hay))
    } catch (error) {
      if (!(error instanceof FilaInvalida)) throw error
      errores.push({ fila: numero, mensaje: error.message })
    }
    await ceder()
  }
  // Empty rows and the total below them are none of them.
  if (filas.length > FILAS_MAXIMAS) return soloError(0, 'Más de 50,000 filas; divide el archivo')
  return { filas, errores, ...deColumnas }
}

/** What a spreadsheet shows where it can't work out a cell, in its own language: "#N/A", "#¡DIV/0!", "#¿NOMBRE?". */
const ERROR_DE_CELDA = /^#(N\/[AD]|[¡¿]?[A-Z]+(\/0)?[!?])$/

/**
 * Text of a cell, cut to its limit. What looks like a formula is refused, as a spreadsheet would have run it; behind the
 * apostrophe that an exported list has there it is text. `deOtroPrograma`: nobody typed it into a sheet, and "-10 % Aceite" is a name.
 */
export function textoCeldaImportada(celda: string, maximo: number, { deOtroPrograma = false } = {}): string {
  if ((deOtroPrograma ? /^=/ : /^[=+\-@]/).test(celda))
    throw new FilaInvalida('La celda empieza con = + - o @ (pega solo el valor)')
  if (ERROR_DE_CELDA.test(celda)) throw new FilaInvalida(`Una celda tiene un error de la hoja: ${celda}`)
  return sinApostrofo(celda).slice(0, maximo).trim()
}

/** The figure of a cell, or nothing where there is none. `etiqueta` is what the user knows the column as. */
export function cifraImportada(
  celda: string,
  etiqueta: string,
  { conNegativos = false } = {},
): number | undefined {
  if (!celda) return undefined
  // Where no program has worked it out yet, nobody sees in the sheet that it is one.
  if (celda.startsWith('=')) throw new FilaInvalida(`${etiqueta}: pega solo el valor, sin la fórmula`)
  const valor = leerDinero(celda)
  if (valor === undefined) throw new FilaInvalida(`${etiqueta}: «${sinApostrofo(celda)}» no es un número`)
  if (valor < 0 && !conNegativos) throw new FilaInvalida(`${etiqueta}: ${celda} es menos que nada`)
  return valor
}
