import type { Articulo } from '#business/article/Articulo'
import { ajusteExistencia } from '#business/article/ajusteExistencia'
import { buscar } from '#registry'

interface Mudanza {
  readonly articulo: Articulo
  readonly variante?: string
  readonly cantidad: number
  readonly origen: string
  readonly destino: string
  /** "#1230-3201" */
  readonly folio: string
  /** Of what goes out, and of what comes in. */
  readonly uuids?: readonly [string, string]
}

/** Out of one shop and into the other: the business has as many as before, and the kardex tells where they are. */
export function moverEntreSucursales({
  articulo,
  variante,
  cantidad,
  origen,
  destino,
  folio,
  uuids,
}: Mudanza) {
  const nombre = (uuid: string) => buscar('ListaSucursales').nombreDe(uuid)
  const paso = (delta: number, sucursal: string, nota: string, uuid?: string) =>
    ajusteExistencia(articulo, delta, `${folio} ${nota}`, 'TRASPASO', { uuid, variante, sucursal }).filas
  return [
    ...paso(-cantidad, origen, `a ${nombre(destino)}`, uuids?.[0]),
    ...paso(cantidad, destino, `de ${nombre(origen)}`, uuids?.[1]),
  ]
}
