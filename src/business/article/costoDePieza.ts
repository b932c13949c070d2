import { buscarOpcional } from '#registry'
import type { Articulo } from './Articulo'

/** What a piece costs the shop now, without VAT: every movement of stock keeps it for the reports of later days. */
export function costoDePieza(
  {
    idUuid,
    precioCompra = buscarOpcional('ListaArticulos')?.porUuid(idUuid)?.precioCompra,
  }: Pick<Articulo, 'idUuid'> & Partial<Pick<Articulo, 'precioCompra'>>,
  /** UUID of its size or colour. */
  variante?: string,
): number | undefined {
  const propio = variante ? buscarOpcional('ListaVariantes')?.costoPropio(variante) : undefined
  // Nobody knows what something without a cost had cost.
  return (propio ?? precioCompra) || undefined
}
