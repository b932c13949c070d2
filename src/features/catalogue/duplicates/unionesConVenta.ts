import { obtenerUniones } from '#business/article/ListaUniones'
import type { ConVenta } from '#business/document/conVentas'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { sucursalDeLinea } from '#business/document/sucursalDeLineas'
import { filasMovidas } from '#business/goods/moverMercancia'
import { buscarLocalId, uuidDeNombre } from '#data/database/ids'
import { redondear6 } from '#data/database/valores'
import { buscarOpcional } from '#registry'

/** What a sale took of products that are no longer in the catalogue, by product, size and branch. */
function sinFicha(venta: DetalleVenta | undefined): Map<string, number> {
  const salieron = new Map<string, number>()
  for (const linea of venta?.items ?? [])
    for (const { idArticulo, idVariante = '', cantidad } of linea.componentesKit ?? [linea]) {
      if (idArticulo === undefined || buscarOpcional('ListaArticulos')?.porNumero(idArticulo)) continue
      const uuid = buscarLocalId('articulo', idArticulo)
      const clave = `${uuid} ${sucursalDeLinea(linea, venta!)}${idVariante && ` ${idVariante}`}`
      if (uuid) salieron.set(clave, redondear6((salieron.get(clave) ?? 0) + cantidad))
    }
  return salieron
}

/** An old sale of a product that has been joined to another since: what comes back belongs to the one that stayed. */
export const unionesConVenta: ConVenta = {
  async parte({ antes, ahora }) {
    const salieron = sinFicha(antes)
    if (!antes || !salieron.size) return undefined
    const quedan = sinFicha(ahora)
    const uniones = obtenerUniones()
    await uniones.carga
    const filas = [...salieron].flatMap(([clave, cantidad]) => {
      const [articulo = '', sucursal, variante = ''] = clave.split(' ')
      const vuelven = redondear6(cantidad - (quedan.get(clave) ?? 0))
      const queda = uniones.quedaDe(articulo)
      if (!queda || !vuelven) return []
      // A size that went over as it was is still itself.
      const talla = uniones.quedaDe(variante)
      const uuid = (que: string) =>
        uuidDeNombre(`union:${que}:${antes.idUuid}:${antes.edicion ?? ''}:${clave}`)
      return filasMovidas(
        [
          {
            articulo,
            variante: talla && variante,
            cantidad: -vuelven,
            sucursal,
            uuid: uuid('sale'),
          },
          { articulo: queda, variante: talla, cantidad: vuelven, sucursal, uuid: uuid('entra') },
        ],
        { documento: antes.idUuid, motivo: 'CORRECCION', nota: `Artículos unidos · ${antes.folio}` },
      )
    })
    return { filas }
  },
}
