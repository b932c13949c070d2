import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { numeroReporte } from '#data/database/valores'
import type { ColumnaTabla } from '#ui/lists/TablaVirtual'
import { archivoDeDias } from './archivoDeDias'

/** As a table on the screen has it, so that one list of columns can serve both. */
type Columna<T> = Pick<ColumnaTabla<T>, 'etiqueta' | 'clave' | 'formato' | 'ancho' | 'valor'> & {
  /** Added up at the foot. */
  suma?: boolean
}

export interface OpcionesReporteLista<T> {
  /** "Clientes" */
  titulo: string
  /** What it tells of them, on paper. */
  subtitulo?: string
  /** Without its day and extension; the title where missing. */
  nombreArchivo?: string
  columnas: readonly Columna<T>[]
}

/** A list on paper: a line for each record, and what some columns come to. */
export function reporteDeLista<T extends object>(
  registros: readonly T[],
  { titulo, subtitulo, nombreArchivo = titulo.toLowerCase(), columnas }: OpcionesReporteLista<T>,
): DocumentoReporte {
  const valorDe = ({ clave, valor }: Columna<T>, registro: T) =>
    valor ? valor(registro) : (registro as Record<string, unknown>)[clave]
  const sumar = (columna: Columna<T>) =>
    registros.reduce((suma, registro) => suma + numeroReporte(valorDe(columna, registro)), 0)
  const sumadas = columnas.filter(({ suma }) => suma)
  // Under a date or a number the word would vanish.
  const rotulo = columnas.find(({ formato = 'texto', suma }) => formato === 'texto' && !suma)
  return {
    titulo: titulo.toUpperCase(),
    subtitulo,
    nombreArchivo: archivoDeDias(nombreArchivo),
    secciones: [
      {
        titulo,
        columnas: columnas.map(({ etiqueta, clave, formato = 'texto', ancho = 1 }) => ({
          etiqueta,
          clave,
          formato,
          ancho,
        })),
        filas: registros.map(registro =>
          Object.fromEntries(columnas.map(columna => [columna.clave, valorDe(columna, registro)])),
        ),
        totales: sumadas.length
          ? {
              ...(rotulo && { [rotulo.clave]: 'Total' }),
              ...Object.fromEntries(sumadas.map(c => [c.clave, sumar(c)])),
            }
          : undefined,
      },
    ],
  }
}
