import { textoONulo } from '#data/database/valores'
import { buscarOpcional } from '#registry'
import type { Articulo } from './Articulo'

/**
 * What every movement of stock keeps, for the reports of later days: what a piece cost the shop at that time, without VAT, and the
 * branch where it happened.
 */
export function costoYSucursal({
  idUuid,
  precioCompra = buscarOpcional('ListaArticulos')?.porUuid(idUuid)?.precioCompra,
}: Pick<Articulo, 'idUuid'> & Partial<Pick<Articulo, 'precioCompra'>>) {
  return {
    // Nobody knows what something without a cost had cost.
    costo_unitario: precioCompra || undefined,
    id_sucursal: textoONulo(buscarOpcional('PreferenciasApp')?.sucursalOperativa),
  }
}
