import { obtenerLotes } from '#business/goods/ListaLotes'
import { type Parte, repartirEnLotes } from '#business/goods/Lote'
import { exigirBase } from '#data/database/BaseLocal'
import { MATRIZ } from '#data/database/matriz'
import { redondear6 } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

interface Diferencia {
  /** UUID of the product, and of its size where that was counted by itself. */
  readonly articulo: string
  readonly variante?: string
  /** Above 0 there was more than the system knew. */
  readonly cantidad: number
}

/** What earlier counts missed of these batches. */
async function faltaronDe(lotes: readonly string[], sucursal: string): Promise<Parte[]> {
  return exigirBase().consultar<FilaSql & { lote: string; cantidad: number }>(
    `SELECT de lote, -sum(cantidad) cantidad FROM libro
     WHERE de IN (SELECT value FROM json_each(?)) AND cuenta = 'lote' AND motivo = 'CONTEO' AND vale = 1
       AND coalesce(sucursal, ?) = ? GROUP BY de HAVING -sum(cantidad) > 0`,
    [JSON.stringify(lotes), MATRIZ, sucursal],
  )
}

/**
 * Whose pieces a count in this branch missed: the shop's own first, and a producer is owed his, as if somebody had noted that they got
 * lost. What turns up again is his, too. The first part of each is the shop's, if any is.
 */
export async function repartirEnConteo(
  diferencias: readonly Diferencia[],
  sucursal: string,
): Promise<readonly (readonly Parte[])[]> {
  const lista = obtenerLotes()
  await lista.carga
  const deProductores = ({ articulo, variante }: Diferencia) =>
    lista
      .por('articulo', articulo)
      .filter(lote => lote.idConsignacion && (!variante || !lote.variante || lote.variante === variante))
      .map(({ idUuid }) => idUuid)
  const conAjenas = diferencias.filter(una => deProductores(una).length > 0)
  if (!conAjenas.length) return diferencias.map(({ cantidad }) => [{ cantidad }])
  const partesDe = await lista.partesEn(conAjenas, sucursal)
  return Promise.all(
    diferencias.map(async diferencia => {
      const { articulo, variante, cantidad } = diferencia
      const ajenos = deProductores(diferencia)
      if (!ajenos.length) return [{ cantidad }]
      const de = cantidad < 0 ? partesDe(articulo, variante) : await faltaronDe(ajenos, sucursal)
      const signo = Math.sign(cantidad)
      const partes = repartirEnLotes(de)(Math.abs(cantidad)).map(parte => ({
        ...parte,
        cantidad: signo * parte.cantidad,
      }))
      const suyas = partes.filter(({ lote = '' }) => ajenos.includes(lote))
      const propias = suyas.reduce((queda, parte) => redondear6(queda - parte.cantidad), cantidad)
      return propias ? [{ cantidad: propias }, ...suyas] : suyas
    }),
  )
}
