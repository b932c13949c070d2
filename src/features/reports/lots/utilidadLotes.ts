import { obtenerLotes } from '#business/goods/ListaLotes'
import { redondear2 } from '#data/database/valores'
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

/** Every batch of which something was sold. */
export async function leerUtilidadLotes(): Promise<UtilidadLote[]> {
  const lotes = obtenerLotes()
  await lotes.carga
  const diaDe = (uuid: string) => {
    const lote = lotes.porUuid(uuid)
    return lote ? fechaCorta(lote.fechaEntrada) : 'Sin fecha'
  }
  const sumas = await obtenerLineasVendidas().sumarNeto({ desde: DESDE_SIEMPRE, hasta: new Date() }, 'lote')
  return sumas
    .filter(({ clave }) => clave)
    .map(suma => {
      const importe = redondear2(suma.pagado - suma.iva)
      const utilidad = utilidadDe(suma)
      return {
        id: suma.clave,
        lote: diaDe(suma.clave),
        articulo: suma.nombre,
        cant: suma.cantidad,
        costo: suma.costo,
        importe,
        utilidad,
        margen: importe > 0 ? (utilidad / importe) * 100 : 0,
      }
    })
}
