import { type DetalleVenta, estaCancelada } from '#business/document/DocumentoVenta'
import type { EncargoVenta } from '#business/document/EncargoVenta'
import { uuidDeNombre } from '#data/database/ids'
import { buscar } from '#registry'

/**
 * The sale with which a record ends: its identity follows from the record's, so that two tills, or two clicks, make one. What was
 * cancelled doesn't count.
 */
export async function ventaDeEncargo({
  tipo,
  id,
}: Pick<EncargoVenta, 'tipo' | 'id'>): Promise<{ uuid: string; documento?: DetalleVenta }> {
  for (let vez = 0; ; vez++) {
    const uuid = uuidDeNombre(`encargo:${tipo}:${id}:${vez}`)
    const documento = await buscar('ServicioVentas').cargarVentaLocal(uuid)
    if (!documento || !estaCancelada(documento)) return { uuid, documento }
  }
}
