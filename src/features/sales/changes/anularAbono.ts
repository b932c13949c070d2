import { type AbonoVenta, deSaldoFavor } from '#business/document/AbonoVenta'
import { isoLocal, isoUtc } from '#data/database/tiempo'
import type { Cambios } from '#data/sync/Cambios'
import type { CambioFila } from '#data/sync/filasPendientes'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Permiso } from '#features/access/pedirPermiso'
import { devolverSaldoFavor } from '#features/accounts/saldoFavor'
import { formatearDinero } from '#ui/text/formato'

export const complementoTimbrado = ({ estadoFacturaPago, uuidCfdiPago }: AbonoVenta): boolean =>
  estadoFacturaPago.trim().toUpperCase() === 'TIMBRADA' && uuidCfdiPago.trim() !== ''

/** Strikes out payments that this device keeps; `filasAnuladas` does it for everybody. */
export function anularGuardados(tx: Cambios, abonos: readonly Pick<AbonoVenta, 'idUuid'>[]): void {
  for (const { idUuid } of abonos)
    tx.actualizarCon(
      'abono_local',
      `UPDATE abono_local SET updatedAt = ?, payloadJson = json_set(payloadJson,
         iif(json_type(payloadJson, '$.body') IS NULL, '$.eliminado', '$.body.eliminado'), 'S')
       WHERE uuid = ? AND json_valid(payloadJson)`,
      [isoLocal(), idUuid],
    )
}

export const filasAnuladas = (abonos: readonly AbonoVenta[]): CambioFila[] =>
  abonos.flatMap(abono => [
    { tabla: 'abonos', id: abono.idUuid, campos: { borrado_en: isoUtc() } },
    ...(deSaldoFavor(abono) ? [devolverSaldoFavor(abono.idUuid)] : []),
  ])

/** Takes a payment back: what it had paid is owed again. */
export async function anularAbono(
  abono: AbonoVenta,
  _permiso: Permiso<'acc.ventas.eliminar_abono'>,
): Promise<void> {
  if (complementoTimbrado(abono))
    throw new Error('No se puede eliminar: el complemento de pago ya está timbrado')
  await registrarOperacion({
    tipo: 'venta.abono',
    descripcion: `Eliminar abono ${formatearDinero(abono.montoAbono + abono.montoDescuento)}`,
    registro: abono.idUuid,
    enEquipo: tx => anularGuardados(tx, [abono]),
    filas: filasAnuladas([abono]),
  })
}
