/*
 * Stands before guardarCredito: a total that isn't lower goes straight on to it, a lower one only
 * with the permission that pedirPermiso returns.
 */
import { pedirPermiso } from '#business/consent/pedirPermiso'
import { type DetalleVenta, nombreComprador } from '#business/document/DocumentoVenta'
import { formatearDinero } from '#ui/text/formato'
import type { NuevoDocumento } from '../ServicioVentas'
import { bajaLaDeuda, guardarCredito } from './guardarCredito'

/** Asks who may, where the customer would owe less. Nothing where the sale stays as it was. */
export async function guardarCreditoConPermiso(
  anterior: DetalleVenta,
  nuevo: NuevoDocumento,
): Promise<DetalleVenta | undefined> {
  if (!bajaLaDeuda(anterior, nuevo)) return guardarCredito(anterior, nuevo)
  const permiso = await pedirPermiso('acc.ventas.ajustar_saldo', {
    titulo: 'Bajar nota a crédito',
    lineas: [
      `Venta ${anterior.folio} · ${nombreComprador(anterior)}`,
      `De ${formatearDinero(anterior.total)} a ${formatearDinero(nuevo.totales.total)}`,
    ],
  })
  // Refused, this gives undefined and saves nothing. guardarCredito compares again with the sale
  // in the list, which may have changed meanwhile.
  return permiso && guardarCredito(anterior, nuevo, permiso)
}
