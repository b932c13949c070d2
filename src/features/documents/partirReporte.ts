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

type Seccion = DocumentoReporte['secciones'][number]

/** Its tables in their order, cut wherever so many rows are full; the sums of each stand under its last piece. */
function enPartes(secciones: readonly Seccion[], porParte: number): Seccion[][] {
  const partes: Seccion[][] = [[]]
  let caben = porParte
  for (const seccion of secciones)
    for (let desde = 0; desde === 0 || desde < seccion.filas.length; ) {
      if (!caben) {
        partes.push([])
        caben = porParte
      }
      const filas = seccion.filas.slice(desde, desde + caben)
      desde += filas.length || 1
      caben -= filas.length
      const termina = desde >= seccion.filas.length
      partes.at(-1)!.push({ ...seccion, filas, totales: termina ? seccion.totales : undefined })
    }
  return partes
}

/** A long report in pieces, each a report of its own; its sums stand under the last one. */
export function partirReporte(reporte: DocumentoReporte, porParte = POR_PARTE): ParteReporte[] {
  const { secciones, subtitulo = '', nombreArchivo, resumen } = reporte
  if (contarFilas(reporte) <= porParte) return [{ de: '', reporte }]
  const partes = enPartes(secciones, porParte)
  return partes.map((suyas, i) => {
    // What comes before a long table is a few lines.
    const { filas, columnas } = suyas.reduce((una, otra) =>
      otra.filas.length > una.filas.length ? otra : una,
    )
    const [primera] = columnas
    const extremos = [filas[0], filas.at(-1)].map(
      fila => (primera && textoCelda(fila?.[primera.clave], primera.formato)) || '…',
    )
    return {
      de: `${extremos.join(' a ')} · ${contar(filas.length, ['renglón', 'renglones'])}`,
      reporte: {
        ...reporte,
        subtitulo: `${subtitulo} · ${i + 1} de ${partes.length}`,
        nombreArchivo: `${nombreArchivo}_${i + 1}`,
        secciones: suyas,
        resumen: i === partes.length - 1 ? resumen : undefined,
      },
    }
  })
}
