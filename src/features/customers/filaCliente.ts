import { type Cliente, leerCliente } from '#business/customer/Cliente'
import { asignarNumero, uuidONulo } from '#data/database/ids'

/** The columns of the cloud table "clientes". What a customer owes is none: the cloud works it out. */
const COLUMNAS = {
  nombre: 'nombreCliente',
  alias: 'aliasCliente',
  nombre_facturacion: 'nombreFacturacion',
  direccion: 'direccionCliente',
  telefono: 'telefonoCliente',
  eliminado: 'eliminadoCliente',
  credito: 'creditoCliente',
  rfc: 'rfcCliente',
  regimen_fiscal: 'regimenFiscalCliente',
  codigo_postal_fiscal: 'codigoPostalFiscal',
  uso_cfdi: 'usoCfdiCliente',
  email: 'emailCliente',
  enviar_factura_email: 'enviarFacturaEmail',
  enviar_cotizacion_email: 'enviarCotizacionEmail',
  enviar_venta_email: 'enviarVentaEmail',
  borrado_en: 'borradoEn',
} as const satisfies Record<string, keyof Cliente>

type Fila = Record<string, unknown>

export function clienteAFila(cliente: Cliente): Fila {
  const fila = Object.fromEntries(
    Object.entries(COLUMNAS).map(([columna, campo]) => [columna, cliente[campo]]),
  )
  return {
    ...fila,
    // No row is without a name.
    nombre: cliente.nombreCliente.trim() || cliente.aliasCliente.trim(),
    borrado_en: cliente.borradoEn || null,
  }
}

/** From a row of the cloud. What such a row can't carry stays as `guardado` has it. */
export function leerClienteFila(fila: Fila, guardado?: Cliente): Cliente {
  const idUuid = uuidONulo(fila.id) ?? ''
  const presentes = Object.entries(COLUMNAS).filter(([columna]) => fila[columna] !== undefined)
  return {
    ...leerCliente({
      ...guardado,
      ...Object.fromEntries(presentes.map(([columna, campo]) => [campo, fila[columna]])),
    }),
    idUuid,
    idCliente: asignarNumero('cliente', idUuid),
    soloEnEquipo: false,
  }
}
