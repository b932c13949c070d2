import { leerRealFlexible, leerTexto, textoONulo } from '#data/database/valores'
import { guardarEspejo, type Receptor } from '#data/sync/Bajada'
import { anularGuardados } from './changes/anularAbono'

/**
 * Sales as the cloud has them. Where another station changed one that was made here, this device's own copy is out of
 * date, and goes.
 */
export const recibirVentas: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    for (const { id, campos } of filas)
      tx.borrarCon(
        'venta_local',
        `DELETE FROM venta_local WHERE localId = ? AND tipoDocumento = 'VENTA' AND estadoSync = 'sincronizado'
           AND json_valid(payloadJson) AND (ABS(payloadJson ->> '$.total' - ?) > 0.005
             OR replace(lower(payloadJson ->> '$.formaPago'), 'contado', 'efectivo') <> ?)`,
        [id, leerRealFlexible(campos.total) ?? 0, leerTexto(campos.forma_pago).trim().toLowerCase()],
      )
  },
}

/** Payments as the cloud has them. One that was taken back elsewhere is taken back here, too. */
export const recibirAbonos: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    anularGuardados(
      tx,
      filas.filter(fila => textoONulo(fila.campos.borrado_en)).map(fila => ({ idUuid: fila.id })),
    )
  },
}
