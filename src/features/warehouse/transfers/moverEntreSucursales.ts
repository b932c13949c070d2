import { type Mercancia, moverMercancia, uuidMovimiento } from '#business/goods/moverMercancia'
import { folioDeUuid } from '#data/database/ids'
import { type ParteOperacion, unirPartes } from '#data/records/Registros'
import { buscar } from '#registry'

interface Mudanza {
  /** UUID of the transfer. */
  readonly documento: string
  /** "#1230-3201", where it belongs to one that was made before. */
  readonly folio?: string
  readonly origen: string
  readonly destino: string
}

/** Goods as they travel: never less than none of them. */
export type EnCamino = Pick<Mercancia, 'articulo' | 'cantidad' | 'variante' | 'lote' | 'series' | 'costo'>

/** Out of one shop and into the other: the business has as many as before, and the kardex tells where they are. */
export async function moverEntreSucursales(
  lineas: readonly EnCamino[],
  { documento, folio = `#${folioDeUuid(documento)}`, origen, destino }: Mudanza,
): Promise<ParteOperacion> {
  const nombre = (uuid: string) => buscar('ListaSucursales').nombreDe(uuid)
  const movimiento = { documento, motivo: 'TRASPASO' }
  const salen = await moverMercancia(
    lineas.map(({ series: _, cantidad, ...linea }, lugar) => ({
      ...linea,
      cantidad: -cantidad,
      sucursal: origen,
      uuid: uuidMovimiento(documento, 2 * lugar),
    })),
    { ...movimiento, nota: `${folio} a ${nombre(destino)}` },
  )
  const llegan = await moverMercancia(
    lineas.map((linea, lugar) => ({
      ...linea,
      sucursal: destino,
      uuid: uuidMovimiento(documento, 2 * lugar + 1),
    })),
    { ...movimiento, nota: `${folio} de ${nombre(origen)}` },
  )
  return unirPartes([salen, llegan])
}
