import type { Cliente } from '#business/customer/Cliente'
import { PUBLICO_EN_GENERAL as GENERICO } from '#business/customer/datosFiscales'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import type { ImportesFactura, SolicitudTimbrado } from '#business/invoice/SolicitudTimbrado'
import { datosEmpresaDocumento } from '#business/paper/base'
import type { PedidoTimbrado } from '../ApiFacturacion'
import type { ConfiguracionFacturacion } from '../ConfiguracionFacturacion'
import { seFacturaAlPublico } from '../revisarFacturacion'
import type { EleccionFactura } from './ControladorFactura'

interface DatosSolicitud {
  readonly venta: DetalleVenta
  readonly cliente?: Cliente
  readonly emisor?: ConfiguracionFacturacion
  readonly eleccion: EleccionFactura
  readonly importes: ImportesFactura
}

function receptorDe(cliente: Cliente | undefined, lugar: string, usoCfdi: string) {
  if (!cliente || seFacturaAlPublico(cliente))
    return { ...GENERICO, regimenFiscal: GENERICO.regimen, codigoPostal: lugar }
  return {
    rfc: cliente.rfcCliente.trim().toUpperCase(),
    nombre: cliente.nombreFacturacion.trim(),
    regimenFiscal: cliente.regimenFiscalCliente.trim(),
    codigoPostal: cliente.codigoPostalFiscal.trim(),
    usoCfdi,
  }
}

/** What the cloud is asked for: whoever has an RFC gets the invoice, whatever he uses it for. */
export const pedidoDe = (
  cliente: Cliente | undefined,
  { formaPago, usoCfdi, modoIva }: EleccionFactura,
): Omit<PedidoTimbrado, 'id' | 'id_venta'> => ({
  forma_pago: formaPago,
  ...(!cliente || seFacturaAlPublico(cliente)
    ? { global: true }
    : { id_cliente: cliente.idUuid, uso_cfdi: usoCfdi }),
  ...(modoIva && { modo_iva: modoIva }),
})

/** The invoice that would be stamped, as this device knows it: for a preview. */
export function solicitudDe({
  venta,
  cliente,
  emisor,
  eleccion,
  importes,
}: DatosSolicitud): SolicitudTimbrado {
  const { nombre, rfc, direccion } = datosEmpresaDocumento()
  // Before the shop has told the tax authority's, that of its address.
  const codigoPostal = emisor?.codigoPostal || (/\b\d{5}\b/.exec(direccion)?.[0] ?? '')
  const fecha = venta.fechaDocumento ?? new Date()
  const receptor = receptorDe(cliente, codigoPostal, eleccion.usoCfdi)
  return {
    ...importes,
    // It has no number of its own yet.
    serie: '',
    folio: venta.folio,
    fecha: new Date(),
    formaPago: eleccion.formaPago,
    metodoPago: eleccion.metodoPago,
    lugarExpedicion: codigoPostal,
    emisor: {
      rfc: emisor?.rfc || rfc,
      nombre: emisor?.razonSocial || nombre,
      regimenFiscal: emisor?.regimenFiscal ?? '',
      codigoPostal,
    },
    receptor,
    global:
      receptor.rfc === GENERICO.rfc ? { mes: fecha.getMonth() + 1, anio: fecha.getFullYear() } : undefined,
  }
}
