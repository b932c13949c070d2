import { leerRealFlexible, leerTexto, textoONulo } from '#data/database/valores'
import { guardarEspejo, type Receptor } from '#data/sync/Bajada'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscarOpcional } from '#registry'
import { anularGuardados } from './changes/anularAbono'
import { estaCancelada } from './DocumentoVenta'

/**
 * Sales as the cloud has them. Where another station changed one that was made here, this device's own copy is out of
 * date, and goes.
 */
export const recibirVentas: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    void cancelarOtraVez(filas)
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

/**
 * Nobody opens a cancelled sale again. Where the cloud has one open, an old message got there late: it is told once more.
 */
async function cancelarOtraVez(filas: readonly CambioFila[]) {
  const lista = buscarOpcional('ListaVentas')
  const abiertas = filas.filter(({ id, campos }) => {
    const conocida = leerTexto(campos.estado).toLowerCase() !== 'cancelada' && lista?.porUuid(id)
    return conocida && estaCancelada(conocida)
  })
  for (const { id, tabla } of abiertas)
    await registrarOperacion({
      tipo: 'venta.cancelar',
      descripcion: `Cancelar venta ${lista?.porUuid(id)?.folio ?? ''}`,
      filas: [{ tabla, id, campos: { estado: 'cancelada' } }],
    }).catch(traza =>
      buscarOpcional('ConsolaSistema')?.logError({
        fuente: 'Ventas',
        mensaje: 'No se pudo volver a cancelar una venta',
        traza,
      }),
    )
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
