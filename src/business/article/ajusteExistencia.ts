import { nuevoUuid } from '#data/database/ids'
import { isoUtc } from '#data/database/tiempo'
import type { ParteOperacion } from '#data/records/Registros'
import { nombreUsuario } from '#data/session/nombreUsuario'
import { documentoLocal } from '#data/sync/operaciones'
import { formatearCantidad } from '#ui/text/formato'
import type { Articulo } from './Articulo'
import { costoDePieza } from './costoDePieza'

interface OpcionesAjuste {
  /** Of its movement: written again, it counts once. */
  uuid?: string
  /** UUID of the size or colour whose pieces these are. */
  variante?: string
  /** Where that isn't the branch of this till. */
  sucursal?: string
}

/** What an operation needs to change a product's stock, and to keep the reason for it in the kardex. Its row is what counts. */
export function ajusteExistencia(
  articulo: Pick<Articulo, 'idArticulo' | 'idUuid' | 'nombre'> & Partial<Pick<Articulo, 'precioCompra'>>,
  delta: number,
  nota: string,
  motivo = 'CORRECCION',
  { uuid = nuevoUuid(), variante, sucursal }: OpcionesAjuste = {},
): ParteOperacion {
  if (delta === 0) return { enEquipo: () => {}, filas: [] }
  const { idArticulo, idUuid, nombre } = articulo
  const descripcion = `${nombre} (${delta > 0 ? '+' : ''}${formatearCantidad(delta)})`
  return {
    enEquipo: tx =>
      tx.guardar(
        'ajuste_local',
        documentoLocal('inventario.ajuste', uuid, descripcion, { body: { idArticulo, delta, motivo, nota } }),
      ),
    filas: [
      {
        tabla: 'movimientos_inventario',
        id: uuid,
        campos: {
          id_producto: idUuid,
          id_variante: variante,
          cantidad: delta,
          motivo,
          nota,
          nombre_usuario: nombreUsuario(),
          fecha_movimiento: isoUtc(),
          costo_unitario: costoDePieza(articulo),
          ...(sucursal && { id_sucursal: sucursal }),
        },
      },
    ],
  }
}
