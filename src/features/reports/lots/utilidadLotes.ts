import { nombreConVariante } from '#business/article/VarianteProducto'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { redondear2 } from '#data/database/valores'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { obtenerLineasVendidas, utilidadDe } from '#features/sales/LineasVendidas'
import { buscar } from '#registry'
import { fechaCorta } from '#ui/text/formato'

/** What one batch has brought in so far. */
export interface UtilidadLote {
  readonly id: string
  /** The day on which it came in, and its grade once some of it was sorted out: batches have no other name. */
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
  const [lotes, articulos, variantes] = [obtenerLotes(), buscar('ListaArticulos'), obtenerListaVariantes()]
  await Promise.all([lotes, articulos, variantes].map(({ carga }) => carga))
  const nombreDe = (uuid: string) => {
    const lote = lotes.porUuid(uuid)
    return lote ? [fechaCorta(lote.fechaEntrada), lote.calidad].filter(Boolean).join(' · ') : 'Sin fecha'
  }
  // It may have been sold as a part of something that is called otherwise.
  const articuloDe = (uuid: string) => {
    const { articulo = '', variante = '' } = lotes.porUuid(uuid) ?? {}
    const suyo = articulos.porUuid(articulo)
    return suyo && nombreConVariante(suyo.nombre, variantes.porUuid(variante))
  }
  const sumas = await obtenerLineasVendidas().sumarNeto({ desde: DESDE_SIEMPRE, hasta: new Date() }, 'lote')
  return sumas
    .filter(({ clave }) => clave)
    .map(suma => {
      const importe = redondear2(suma.pagado - suma.iva)
      const utilidad = utilidadDe(suma)
      return {
        id: suma.clave,
        lote: nombreDe(suma.clave),
        articulo: articuloDe(suma.clave) ?? suma.nombre,
        cant: suma.cantidad,
        costo: suma.costo,
        importe,
        utilidad,
        margen: importe > 0 ? (utilidad / importe) * 100 : 0,
      }
    })
}
