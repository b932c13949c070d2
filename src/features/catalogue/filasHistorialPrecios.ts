import type { Articulo } from '#business/article/Articulo'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { nombreUsuario } from '#data/session/nombreUsuario'
import type { CambioFila } from '#data/sync/filasPendientes'

type Precios = Pick<Articulo, 'idUuid' | 'precioVenta' | 'precioCompra'>

/** What is rounding changes no price. */
const otro = (antes: number, ahora: number) => Math.abs(antes - ahora) >= 0.005

/**
 * The row of "historial_precios" for a product that is sold for something else from now on, or costs the shop something else;
 * with `variante` for that size or colour of it alone.
 */
export function filasHistorialPrecios(antes: Precios, ahora: Precios, variante?: string): CambioFila[] {
  const cambiaCosto = otro(antes.precioCompra, ahora.precioCompra)
  if (!cambiaCosto && !otro(antes.precioVenta, ahora.precioVenta)) return []
  return [
    {
      tabla: 'historial_precios',
      id: nuevoUuid(),
      nueva: true,
      campos: {
        id_producto: ahora.idUuid,
        ...(variante && { id_variante: variante }),
        precio_anterior: antes.precioVenta,
        precio: ahora.precioVenta,
        ...(cambiaCosto && { costo_anterior: antes.precioCompra, costo: ahora.precioCompra }),
        fecha: isoUtc(),
        nombre_usuario: nombreUsuario(),
      },
    },
  ]
}
