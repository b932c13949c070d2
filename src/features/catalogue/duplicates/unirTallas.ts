import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import { parteMovida } from '#business/goods/moverMercancia'
import { uuidDeNombre } from '#data/database/ids'
import type { ParteOperacion } from '#data/records/Registros'
import { obtenerListaVariantes } from '../ListaVariantes'
import type { EnSucursales } from '../partesArticulo'

const llamada = ({ talla, color }: VarianteProducto) =>
  detalleVariante(talla.trim(), color.trim()).toLowerCase()

/** Each has a barcode of its own, and both are on the shelf. */
const conDosCodigos = (una: VarianteProducto, otra: VarianteProducto) =>
  Boolean(una.codigoBarras.trim() && otra.codigoBarras.trim())

/**
 * The sizes of a product that is joined to another: they go over with what there is of them. One that the other has, too, becomes
 * that one, unless each has a code of its own. Also tells how many pieces have gone over by that, in each branch.
 */
export function unirTallas(queda: Articulo, sobra: Articulo, enSucursales: EnSucursales) {
  const lista = obtenerListaVariantes()
  const suyas = lista.deArticulo(queda.idUuid)
  const pasadas = new Map<string | undefined, number>()
  const partes = lista.deArticulo(sobra.idUuid).flatMap((talla): (ParteOperacion | undefined)[] => {
    const igual = suyas.find(otra => llamada(otra) === llamada(talla) && !conDosCodigos(otra, talla))
    if (!igual) return [lista.cambio({ ...talla, idProducto: queda.idUuid })]
    const mercancias = enSucursales(talla).flatMap(({ sucursal, stock }) => {
      pasadas.set(sucursal, (pasadas.get(sucursal) ?? 0) + stock)
      const uuid = (que: string) =>
        uuidDeNombre(`union:${que}:${talla.idUuid}:${igual.idUuid}:${sucursal ?? ''}`)
      return [
        { articulo: sobra.idUuid, variante: talla.idUuid, cantidad: -stock, sucursal, uuid: uuid('sale') },
        { articulo: queda.idUuid, variante: igual.idUuid, cantidad: stock, sucursal, uuid: uuid('entra') },
      ]
    })
    const codigoBarras = igual.codigoBarras.trim() || talla.codigoBarras
    return [
      parteMovida(mercancias, { motivo: 'CORRECCION', nota: `${sobra.nombre} unido con ${queda.nombre}` }),
      lista.cambio({ ...igual, codigoBarras, sku: igual.sku.trim() || talla.sku }),
      obtenerUniones().cambio({ idUuid: talla.idUuid, queda: igual.idUuid }),
      lista.baja([talla]),
    ]
  })
  return { partes: partes.filter(parte => parte !== undefined), pasadas }
}
