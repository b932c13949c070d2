import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { textoCelda } from '#ui/lists/celdas'
import { contar } from '#ui/lists/NombreRegistros'

/** Some 140 sheets: more of them nobody prints at once, and no small computer draws. */
const POR_PARTE = 5000

export const contarFilas = ({ secciones }: DocumentoReporte): number =>
  secciones.reduce((suma, { filas }) => suma + filas.length, 0)

interface ParteReporte {
  /** Where it begins and ends, in the words of its first column. */
  readonly de: string
  readonly reporte: DocumentoReporte
}

/** A long table in pieces, each a report of its own; its sums stand under the last one. */
export function partirReporte(reporte: DocumentoReporte, porParte = POR_PARTE): ParteReporte[] {
  const { secciones, subtitulo = '', nombreArchivo, resumen } = reporte
  const [seccion, otra] = secciones
  if (!seccion || otra || seccion.filas.length <= porParte) return [{ de: '', reporte }]
  const { filas, columnas, totales } = seccion
  const cuantas = Math.ceil(filas.length / porParte)
  const [primera] = columnas
  return Array.from({ length: cuantas }, (_, i) => {
    const suyas = filas.slice(i * porParte, (i + 1) * porParte)
    const esUltima = i === cuantas - 1
    const extremos = [suyas[0], suyas.at(-1)].map(
      fila => (primera && textoCelda(fila?.[primera.clave], primera.formato)) || '…',
    )
    return {
      de: `${extremos.join(' a ')} · ${contar(suyas.length, ['renglón', 'renglones'])}`,
      reporte: {
        ...reporte,
        subtitulo: `${subtitulo} · ${i + 1} de ${cuantas}`,
        nombreArchivo: `${nombreArchivo}_${i + 1}`,
        secciones: [{ ...seccion, filas: suyas, totales: esUltima ? totales : undefined }],
        resumen: esUltima ? resumen : undefined,
      },
    }
  })
}
