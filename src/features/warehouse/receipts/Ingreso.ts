import { columnasMovidas } from '#business/goods/LineaMovida'
import type { VinculoPrecarga } from '#business/supplier/recepcion'
import {
  leerFechaFlexible,
  leerNumero,
  leerRealFlexible,
  leerTexto,
  redondear2,
  redondear3,
  textoONulo,
} from '#data/database/valores'
import { compraACredito, debidoDeCompra } from '#data/ledger/debidoDeCompra'

/** Goods that have arrived, as they were written down. */
export interface Ingreso {
  readonly idUuid: string
  /** Its number for life. */
  readonly idIngreso: number
  /** UUID; empty where nobody keeps suppliers. */
  readonly idProveedor: string
  /** As he was called then; older receipts don't say. */
  readonly nombreProveedor: string
  /** Who wrote it down, and who agreed where he may not by himself. */
  readonly usuario: string
  readonly autorizacion: string
  readonly referencia: string
  readonly observaciones: string
  readonly fecha?: Date
  readonly folioProveedor: string
  readonly uuidCfdi: string
  readonly aCredito: boolean
  /** UUID of the supplier order that it came of. */
  readonly idPedido?: string
  /** Whether the costs of its lines include VAT; else it comes on top, as on an invoice. */
  readonly conIva: boolean
  readonly totalPiezas: number
  /** What the supplier asks for all of it, VAT included. */
  readonly totalCosto: number
  /** So much of it is owed. */
  readonly montoCredito: number
  /** Paid with cash out of the drawer. */
  readonly deCaja?: boolean
  readonly cancelado: boolean
  readonly canceladoEn?: Date
}

/** What its papers say, of goods that came without any. */
export const SIN_PAPELES = { referencia: '', observaciones: '', folioProveedor: '', uuidCfdi: '' }

export interface LineaIngreso {
  readonly idUuid: string
  readonly idIngreso: string
  /** UUID of the product. */
  readonly idArticulo: string
  /** UUID of its size or colour, where that was said, and of the batch that it is. */
  readonly idVariante?: string
  readonly idLote?: string
  /** Freight, or the deposit for bottles: it costs and has no stock. */
  readonly esServicio?: boolean
  /** As it was called then. */
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** Of one piece, as the receipt says: with VAT or without. */
  readonly costo: number
  /** The rate of that VAT. */
  readonly iva: number
  /** The same cost without VAT, and the branch (UUID) that received it: the ledger keeps both. */
  readonly costoNeto?: number
  readonly idSucursal?: string
  /** What its size had cost before, where that doesn't go by its product. */
  readonly costoAnterior?: number
  readonly nota: string
}

type Fila = Readonly<Record<string, unknown>>

export const ingresoDesdeFila = (fila: Fila, idIngreso: number): Ingreso => ({
  idUuid: leerTexto(fila.id),
  idIngreso,
  idProveedor: leerTexto(fila.id_proveedor),
  nombreProveedor: leerTexto(fila.nombre_proveedor),
  usuario: leerTexto(fila.nombre_usuario),
  autorizacion: leerTexto(fila.autorizacion),
  referencia: leerTexto(fila.folio),
  observaciones: leerTexto(fila.nota),
  fecha: leerFechaFlexible(fila.fecha_compra),
  folioProveedor: leerTexto(fila.folio_proveedor),
  uuidCfdi: leerTexto(fila.uuid_cfdi),
  aCredito: compraACredito(fila),
  idPedido: textoONulo(fila.id_pedido),
  conIva: fila.con_iva !== false,
  totalPiezas: leerNumero(fila.piezas),
  totalCosto: leerNumero(fila.total),
  montoCredito: debidoDeCompra(fila),
  deCaja: fila.pagado_de === 'CAJA',
  cancelado: /^cancel/i.test(leerTexto(fila.estado)),
  canceladoEn: leerFechaFlexible(fila.cancelada_en),
})

export const ingresoAFila = (ingreso: Ingreso) => ({
  id_proveedor: ingreso.idProveedor || null,
  nombre_proveedor: ingreso.nombreProveedor,
  nombre_usuario: ingreso.usuario,
  autorizacion: ingreso.autorizacion,
  folio: ingreso.referencia,
  nota: ingreso.observaciones,
  fecha_compra: ingreso.fecha?.toISOString(),
  folio_proveedor: ingreso.folioProveedor,
  uuid_cfdi: ingreso.uuidCfdi,
  a_credito: ingreso.aCredito,
  id_pedido: ingreso.idPedido,
  con_iva: ingreso.conIva,
  piezas: ingreso.totalPiezas,
  total: ingreso.totalCosto,
  monto_credito: ingreso.montoCredito,
  pagado_de: ingreso.deCaja ? 'CAJA' : undefined,
  estado: ingreso.cancelado ? 'cancelada' : 'recibida',
  cancelada_en: ingreso.canceladoEn?.toISOString(),
})

/** "costo" is that of one piece where "costo_total" stands beside it; alone it is that of the whole line. */
function costoDeUna({ costo, costo_total }: Fila, cantidad: number): number {
  const [una, todas] = [leerRealFlexible(costo), leerRealFlexible(costo_total)]
  return todas !== undefined && una !== undefined ? una : (todas ?? una ?? 0) / (cantidad || 1)
}

export const lineaDesdeFila = (fila: Fila): LineaIngreso => {
  const cantidad = leerNumero(fila.cantidad)
  return {
    idUuid: leerTexto(fila.id),
    idIngreso: leerTexto(fila.id_compra),
    idArticulo: leerTexto(fila.id_producto ?? fila.id_servicio),
    esServicio: Boolean(fila.id_servicio),
    idVariante: textoONulo(fila.id_variante),
    idLote: textoONulo(fila.id_lote),
    nombre: leerTexto(fila.nombre ?? fila.nombre_producto),
    sku: leerTexto(fila.sku),
    cantidad,
    costo: costoDeUna(fila, cantidad),
    iva: leerNumero(fila.tasa_iva) / 100,
    costoNeto: leerRealFlexible(fila.costo_unitario),
    costoAnterior: leerRealFlexible(fila.costo_anterior),
    idSucursal: textoONulo(fila.id_sucursal),
    nota: leerTexto(fila.nota),
  }
}

export const lineaAFila = (linea: LineaIngreso) => ({
  id_compra: linea.idIngreso,
  // The ledger counts what names a product.
  ...(linea.esServicio ? { id_servicio: linea.idArticulo } : { id_producto: linea.idArticulo }),
  ...columnasMovidas({
    variante: linea.idVariante,
    lote: linea.idLote,
    sucursal: linea.idSucursal,
    costo: linea.costoNeto,
  }),
  nombre: linea.nombre,
  sku: linea.sku,
  cantidad: linea.cantidad,
  costo: linea.costo,
  costo_total: costoLinea(linea),
  costo_anterior: linea.costoAnterior,
  tasa_iva: linea.iva * 100,
  nota: linea.nota,
})

export const costoLinea = ({ cantidad, costo }: Pick<LineaIngreso, 'cantidad' | 'costo'>) =>
  redondear2(cantidad * costo)

/** What these lines cost without VAT, and their VAT: on their paper costs may stand with it or without. */
export function costoSinIva(lineas: readonly LineaIngreso[], { conIva }: Pick<Ingreso, 'conIva'>) {
  const neto = ({ costo, cantidad, iva, costoNeto }: LineaIngreso) =>
    (costoNeto ?? (conIva ? costo / (1 + iva) : costo)) * cantidad
  return {
    neto: redondear2(lineas.reduce((suma, linea) => suma + neto(linea), 0)),
    iva: redondear2(lineas.reduce((suma, linea) => suma + neto(linea) * linea.iva, 0)),
  }
}

type Costo = Pick<LineaIngreso, 'cantidad' | 'costo' | 'iva'>

/**
 * What a receipt comes to. Costs are kept to the ten-thousandth: a peso apart from what its paper says is rounding, and
 * the paper is what will be paid. So it is where taxes are withheld.
 */
export function sumarLineas(
  lineas: readonly Costo[],
  conIva: boolean,
  { totalDocumento = 0, retenido = 0 }: Pick<VinculoPrecarga, 'totalDocumento' | 'retenido'> = {},
) {
  const sumar = (de: (linea: Costo) => number) => lineas.reduce((suma, linea) => suma + de(linea), 0)
  const subtotal = redondear2(sumar(costoLinea))
  const suma = redondear2(subtotal + (conIva ? 0 : sumar(linea => costoLinea(linea) * linea.iva)))
  const cuadra = totalDocumento > 0 && Math.abs(suma - retenido - totalDocumento) <= 1
  // Whoever corrects a line is still asked for that much less.
  const totalCosto = cuadra ? totalDocumento : redondear2(Math.max(0, suma - retenido))
  return { totalPiezas: redondear3(sumar(({ cantidad }) => cantidad)), subtotal, totalCosto }
}
