import { loteDesdeMapa } from '#business/article/lotes'
import { exigirBase } from '#data/database/BaseLocal'
import { leerJson, redondear2 } from '#data/database/valores'
import { obtenerLineasVendidas, utilidadDe } from '#features/sales/LineasVendidas'
import { fechaCorta } from '#ui/text/formato'

/** What one batch has brought in so far. */
export interface UtilidadLote {
  readonly id: string
  /** The day on which it came in: batches have no other name. */
  readonly lote: string
  readonly articulo: string
  readonly cant: number
  readonly costo: number
  /** Without VAT, as its cost is. */
  readonly importe: number
  readonly utilidad: number
  /** Of what it was sold for. */
  readonly margen: number
}

const DESDE_SIEMPRE = new Date(2000, 0, 1)

async function diasDeEntrada(): Promise<ReadonlyMap<string, string>> {
  const filas = await exigirBase().consultar<{ json: string }>(
    'SELECT json FROM lotes_local WHERE idEmpresa = 0 AND json_valid(json)',
  )
  return new Map(
    filas.flatMap(({ json }) => {
      const lote = loteDesdeMapa(leerJson(json))
      return lote ? [[lote.id, fechaCorta(lote.fechaEntrada)] as const] : []
    }),
  )
}

/** Every batch of which something was sold. */
export async function leerUtilidadLotes(): Promise<UtilidadLote[]> {
  const dias = await diasDeEntrada()
  const sumas = await obtenerLineasVendidas().sumar({ desde: DESDE_SIEMPRE, hasta: new Date() }, 'lote')
  return sumas
    .filter(({ clave }) => clave)
    .map(suma => {
      const importe = redondear2(suma.pagado - suma.iva)
      const utilidad = utilidadDe(suma)
      return {
        id: suma.clave,
        lote: dias.get(suma.clave) ?? 'Sin fecha',
        articulo: suma.nombre,
        cant: suma.cantidad,
        costo: suma.costo,
        importe,
        utilidad,
        margen: importe > 0 ? (utilidad / importe) * 100 : 0,
      }
    })
}
