/*
 * Makes sales for tests through the real sales service, so they are stored as the service stores
 * them.
 */
import type { EncargoVenta } from '#business/document/EncargoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { nuevoUuid } from '#data/database/ids'
import { buscar } from '#registry'

export const pago = (tipoCobro: string): FormaPagoElegida => ({
  tipoCobro,
  formaPagoSat: '',
  terminacionTarjeta: '',
  folioPago: '',
})

/** A sale of that much, for tests of the drawer; on credit where no form is given. */
export async function vender(
  total: number,
  forma: string | FormaPagoElegida = 'EFECTIVO',
  encargo?: EncargoVenta,
  idCliente?: number,
) {
  // Only an empty string means credit: a payment object passed as forma counts as paid, even if
  // its tipoCobro is empty.
  const documento = {
    uuid: nuevoUuid(),
    lineas: [],
    totales: { subtotal: total, tasaIva: 0, iva: 0, descuento: 0, total } as never,
    idCliente,
    nombreCliente: '',
    descripcion: '',
    notas: '',
    aCredito: forma === '',
    encargo,
  }
  const { idUuid } = await buscar('ServicioVentas').crearVenta(
    documento,
    typeof forma === 'string' ? pago(forma) : forma,
  )
  // Read back by the UUID that the service returned, so tests get the stored sale and not this
  // input.
  return (await buscar('ServicioVentas').cargarVentaLocal(idUuid))!
}
