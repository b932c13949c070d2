import type { EncargoVenta } from '#business/document/EncargoVenta'
import type { NuevoDocumento } from '#features/sales/ServicioVentas'
import { instantaneaAJson } from './InstantaneaVenta'
import type { PestanaVenta } from './PestanaVenta'

/** What is saved of an open document. */
export function datosDocumento(pestana: PestanaVenta): NuevoDocumento {
  const { comprador } = pestana
  return {
    uuid: pestana.uuid,
    lineas: pestana.lineas,
    totales: pestana.totales,
    idCliente: comprador.idCliente,
    nombreCliente: comprador.nombreDocumento,
    telefono: comprador.telefonoPropio,
    descripcion: pestana.nota,
    notas: pestana.notas,
    aCredito: comprador.esCredito,
    vence: pestana.vence,
    autorizaciones: pestana.autorizaciones,
    encargo: encargoDe(pestana),
    // The lines are kept with the document itself.
    mostrador: instantaneaAJson({ ...pestana.instantanea, lineas: [] }),
  }
}

/** The sale keeps whose it was, not what had been agreed. */
function encargoDe({ encargo }: PestanaVenta): EncargoVenta | undefined {
  if (!encargo) return undefined
  const { acordado, pedido, ...vendido } = encargo
  return vendido
}
