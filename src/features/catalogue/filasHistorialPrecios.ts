import type { Articulo } from '#business/article/Articulo'
import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import { mismoPrecio } from '#data/database/valores'
import { nombreUsuario } from '#data/session/nombreUsuario'
import type { CambioFila } from '#data/sync/filasPendientes'

type Precios = Pick<Articulo, 'idUuid' | 'precioVenta' | 'precioCompra'>

/**
 * The row of "historial_precios" for a product that is sold for something else from now on, or costs the shop something else;
 * with `variante` for that size or colour of it alone.
 */
export function filasHistorialPrecios(antes: Precios, ahora: Precios, variante?: string): CambioFila[] {
  const cambiaCosto = !mismoPrecio(antes.precioCompra, ahora.precioCompra)
  if (!cambiaCosto && mismoPrecio(antes.precioVenta, ahora.precioVenta)) return []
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
