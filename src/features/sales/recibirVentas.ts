import { isoLocal } from '#data/database/tiempo'
import { leerRealFlexible, leerTexto, textoONulo } from '#data/database/valores'
import { guardarEspejo, type Receptor } from '#data/sync/Bajada'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import { buscarOpcional } from '#registry'
import { anularGuardados } from './changes/anularAbono'
import type { FormaCobro } from './cobros'
import { estaCancelada } from './DocumentoVenta'
import { cabeceraDeFilaNube } from './ventaGuardada'

const enPartes = (forma: FormaCobro) =>
  `(SELECT COALESCE(SUM(value ->> 'monto'), 0) FROM json_each(payloadJson, '$.partes') WHERE value ->> 'tipoCobro' LIKE '${forma}%')`

const PROPIA =
  "localId = ? AND tipoDocumento = 'VENTA' AND estadoSync = 'sincronizado' AND json_valid(payloadJson)"

/** The money lies in this drawer: another station may say in which form, but the sale stays one of this device. */
function corregirPago(tx: Cambios, { id, campos }: CambioFila) {
  if (!textoONulo(campos.forma_pago)) return
  const { formaPago, formaPagoSat, partes = null } = cabeceraDeFilaNube({ ...campos, id })
  const pago = { formaPago, formaPagoSat, partes, tipoCobro: '', terminacionTarjeta: '', folioPago: '' }
  const monto = (columna: string) => leerRealFlexible(campos[columna]) ?? 0
  tx.actualizarCon(
    'venta_local',
    `UPDATE venta_local SET payloadJson = json_patch(payloadJson, ?), updatedAt = ? WHERE ${PROPIA}
       AND (payloadJson ->> '$.formaPago' <> ? OR ?
         AND (ABS(${enPartes('EFECTIVO')} - ?) > 0.005 OR ABS(${enPartes('TARJETA')} - ?) > 0.005))`,
    [
      ...[JSON.stringify(pago), isoLocal(), id, formaPago, Number(formaPago === 'MIXTO' && partes !== null)],
      ...[monto('pago_efectivo'), monto('pago_tarjeta')],
    ],
  )
}

/**
 * Sales as the cloud has them. Where another station gave one that was made here other lines, this device's own copy is
 * out of date, and goes.
 */
export const recibirVentas: Receptor = {
  tabla: 'sync_hecho',
  recibir(tx, filas) {
    guardarEspejo(tx, filas)
    void cancelarOtraVez(filas)
    for (const fila of filas) {
      tx.borrarCon(
        'venta_local',
        // A row that tells no total says nothing about ours.
        `DELETE FROM venta_local WHERE ${PROPIA} AND ABS(payloadJson ->> '$.total' - ?) > 0.005`,
        [fila.id, leerRealFlexible(fila.campos.total) ?? null],
      )
      corregirPago(tx, fila)
    }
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
