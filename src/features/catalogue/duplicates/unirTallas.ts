import type { Articulo } from '#business/article/Articulo'
import { obtenerUniones } from '#business/article/ListaUniones'
import { detalleVariante, type VarianteProducto } from '#business/article/VarianteProducto'
import type { ParteOperacion } from '#data/records/Registros'
import { obtenerListaVariantes } from '../ListaVariantes'

const llamada = ({ talla, color }: VarianteProducto) =>
  detalleVariante(talla.trim(), color.trim()).toLowerCase()

/** Each has a barcode of its own, and both are on the shelf. */
const conDosCodigos = (una: VarianteProducto, otra: VarianteProducto) =>
  Boolean(una.codigoBarras.trim() && otra.codigoBarras.trim())

/**
 * The sizes of a product that is joined to another: they go over as they are. One that the other has, too, becomes that one, unless
 * each has a code of its own.
 */
export function unirTallas(queda: Articulo, sobra: Articulo): ParteOperacion[] {
  const lista = obtenerListaVariantes()
  const suyas = lista.guardadas(queda.idUuid)
  return lista.guardadas(sobra.idUuid).flatMap(talla => {
    const igual = suyas.find(otra => llamada(otra) === llamada(talla) && !conDosCodigos(otra, talla))
    if (!igual) return lista.cambio({ ...talla, idProducto: queda.idUuid }) ?? []
    const codigoBarras = igual.codigoBarras.trim() || talla.codigoBarras
    return [
      lista.cambio({ ...igual, codigoBarras, sku: igual.sku.trim() || talla.sku }) ?? [],
      obtenerUniones().cambio({ idUuid: talla.idUuid, queda: igual.idUuid }) ?? [],
      lista.baja([talla]),
    ].flat()
  })
}
