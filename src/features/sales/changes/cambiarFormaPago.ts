import { COLUMNAS_PAGO } from '#business/document/cobros'
import {
  type DetalleVenta,
  esCredito,
  estaCancelada,
  estaTimbrada,
  esVenta,
  type ResumenVenta,
} from '#business/document/DocumentoVenta'
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import { registrarOperacion } from '#data/sync/operaciones'
import { filasDeVenta } from '../filasVenta'
import { armarDocumento } from '../ServicioVentas'
import { cambiarGuardada } from './cambiarGuardada'

export function fallaAlCambiarPago(venta: ResumenVenta): string | undefined {
  if (estaTimbrada(venta))
    return 'Cancele el CFDI, cancele la venta y cree una nueva para cambiar la forma de pago'
  if (!esVenta(venta) || estaCancelada(venta) || esCredito(venta))
    return 'No se puede cambiar la forma de pago de este documento'
  return undefined
}

/** Corrects how a sale was paid; what it cost stays. */
export async function cambiarFormaPago(venta: DetalleVenta, pago: FormaPagoElegida): Promise<void> {
  const falla = fallaAlCambiarPago(venta)
  if (falla) throw new Error(falla)
  const { formaPago, formaPagoSat, terminacionTarjeta, folioPago, tipoCobro, partes } = armarDocumento(
    {
      uuid: venta.idUuid,
      lineas: [],
      totales: { subtotal: 0, tasaIva: 0, iva: 0, descuento: 0, total: 0 },
      nombreCliente: '',
      descripcion: '',
      notas: '',
      aCredito: false,
    },
    'VENTA',
    pago,
  )
  const campos = { formaPago, formaPagoSat, terminacionTarjeta, folioPago, tipoCobro }
  const [fila] = filasDeVenta({ ...venta, ...campos, partes, items: [] })
  const { forma_pago, forma_pago_sat } = fila!.campos
  // A sale that isn't mixed any more has no parts left, here or in the cloud.
  const pagos = Object.fromEntries(COLUMNAS_PAGO.map(([, columna]) => [columna, fila!.campos[columna] ?? 0]))
  await registrarOperacion({
    tipo: 'venta.crear',
    descripcion: `Forma de pago de ${venta.folio}`,
    registro: venta.idUuid,
    enEquipo: tx => cambiarGuardada(tx, venta.idUuid, { ...campos, partes: partes ?? null }),
    filas: [{ tabla: 'ventas', id: venta.idUuid, campos: { forma_pago, forma_pago_sat, ...pagos } }],
  })
}
