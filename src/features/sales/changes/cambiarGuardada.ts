import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { isoLocal } from '#data/database/tiempo'
import type { Cambios } from '#data/sync/Cambios'

/** Null takes a member away. */
export type CamposGuardados = { [C in keyof DetalleVenta]?: DetalleVenta[C] | null }

/** Changes some members of a document that this device keeps. One of another station has only its rows of the cloud. */
export function cambiarGuardada(tx: Cambios, uuid: string, campos: CamposGuardados): void {
  tx.actualizarCon(
    'venta_local',
    `UPDATE venta_local SET payloadJson = json_patch(payloadJson, ?), updatedAt = ?,
       estadoSync = iif(tipoDocumento = 'VENTA', 'pendiente_confirmar', estadoSync)
     WHERE localId = ? AND json_valid(payloadJson)`,
    [JSON.stringify(campos), isoLocal(), uuid],
  )
}
