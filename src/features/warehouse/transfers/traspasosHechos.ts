import { exigirBase } from '#data/database/BaseLocal'
import { leerFechaFlexible, leerTexto, redondear3 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

const ULTIMOS = 100
const SALIDAS = "cuenta = 'articulo' AND motivo = 'TRASPASO' AND cantidad < 0 AND vale = 1"

export interface TraspasoHecho {
  /** "#1230-3201 a Norte" */
  readonly nota: string
  readonly idSucursal: string
  readonly fecha?: Date
  readonly usuario: string
  readonly lineas: readonly { readonly articulo: string; readonly cantidad: number }[]
}

/** What went from one branch to another, wherever that was done; the newest first, each with all that was in it. */
export async function leerTraspasos(): Promise<TraspasoHecho[]> {
  const filas = await exigirBase().consultar(
    `WITH ultimos AS (
       SELECT nota FROM libro WHERE ${SALIDAS} GROUP BY nota ORDER BY MAX(fecha) DESC LIMIT ${ULTIMOS}
     )
     SELECT nota, sucursal, fecha, usuario, de, -cantidad cantidad FROM libro
     WHERE ${SALIDAS} AND nota IN (SELECT nota FROM ultimos) ORDER BY fecha DESC`,
  )
  const porNota = new Map<string, FilaSql[]>()
  for (const fila of filas) {
    const nota = leerTexto(fila.nota)
    porNota.set(nota, [...(porNota.get(nota) ?? []), fila])
  }
  return Array.from(porNota, ([nota, suyas]) => ({
    nota,
    idSucursal: leerTexto(suyas[0]!.sucursal),
    fecha: leerFechaFlexible(suyas[0]!.fecha),
    usuario: leerTexto(suyas[0]!.usuario),
    lineas: suyas.map(({ de, cantidad }) => ({
      articulo: leerTexto(de),
      cantidad: redondear3(Number(cantidad)),
    })),
  }))
}
