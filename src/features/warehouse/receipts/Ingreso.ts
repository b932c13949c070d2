import {
  leerFechaFlexible,
  leerRealFlexible,
  leerTexto,
  redondear2,
  redondear3,
  textoONulo,
} from '#data/database/valores'

import type { VinculoPrecarga } from '../puertas'

/** Goods that have arrived, as they were written down. */
export interface Ingreso {
  readonly idUuid: string
  /** Its number for life. */
  readonly idIngreso: number
  /** UUID; empty where nobody keeps suppliers. */
  readonly idProveedor: string
  readonly referencia: string
  readonly observaciones: string
  readonly fecha?: Date
  readonly folioProveedor: string
  readonly uuidCfdi: string
  readonly aCredito: boolean
  /** UUID of the supplier order that it came of. */
  readonly idPedido?: string
  readonly totalPiezas: number
  readonly totalCosto: number
  /** What is owed for it; without VAT in the costs that is more than they come to. */
  readonly montoCredito: number
  readonly cancelado: boolean
  readonly canceladoEn?: Date
}

export interface LineaIngreso {
  readonly idUuid: string
  readonly idIngreso: string
  /** UUID of the product. */
  readonly idArticulo: string
  /** As it was called then. */
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** Of one piece. */
  readonly costo: number
  readonly nota: string
}

type Fila = Readonly<Record<string, unknown>>
const numero = (valor: unknown) => leerRealFlexible(valor) ?? 0

/** Bought on credit, as any station may have written it. */
const compraACredito = ({ a_credito, forma_pago, saldo, monto_credito }: Fila): boolean =>
  a_credito === true || /cr[eé]dito/i.test(leerTexto(forma_pago)) || numero(saldo ?? monto_credito) > 0.009

export const ingresoDesdeFila = (fila: Fila, idIngreso: number): Ingreso => ({
  idUuid: leerTexto(fila.id),
  idIngreso,
  idProveedor: leerTexto(fila.id_proveedor),
  referencia: leerTexto(fila.folio),
  observaciones: leerTexto(fila.nota),
  fecha: leerFechaFlexible(fila.fecha_compra),
  folioProveedor: leerTexto(fila.folio_proveedor),
  uuidCfdi: leerTexto(fila.uuid_cfdi),
  aCredito: compraACredito(fila),
  idPedido: textoONulo(fila.id_pedido),
  totalPiezas: numero(fila.piezas),
  totalCosto: numero(fila.total),
  montoCredito: numero(fila.monto_credito ?? fila.saldo) || (compraACredito(fila) ? numero(fila.total) : 0),
  cancelado: /^cancel/i.test(leerTexto(fila.estado)),
  canceladoEn: leerFechaFlexible(fila.cancelada_en),
})

export const ingresoAFila = (ingreso: Ingreso) => ({
  id_proveedor: ingreso.idProveedor || null,
  folio: ingreso.referencia,
  nota: ingreso.observaciones,
  fecha_compra: ingreso.fecha?.toISOString(),
  folio_proveedor: ingreso.folioProveedor,
  uuid_cfdi: ingreso.uuidCfdi,
  a_credito: ingreso.aCredito,
  id_pedido: ingreso.idPedido,
  piezas: ingreso.totalPiezas,
  total: ingreso.totalCosto,
  monto_credito: ingreso.montoCredito,
  estado: ingreso.cancelado ? 'cancelada' : 'recibida',
  cancelada_en: ingreso.canceladoEn?.toISOString(),
})

export const lineaDesdeFila = (fila: Fila): LineaIngreso => {
  const cantidad = numero(fila.cantidad)
  return {
    idUuid: leerTexto(fila.id),
    idIngreso: leerTexto(fila.id_compra),
    idArticulo: leerTexto(fila.id_producto),
    nombre: leerTexto(fila.nombre ?? fila.nombre_producto),
    sku: leerTexto(fila.sku),
    cantidad,
    costo: fila.costo === undefined ? numero(fila.costo_total) / (cantidad || 1) : numero(fila.costo),
    nota: leerTexto(fila.nota),
  }
}

export const lineaAFila = (linea: LineaIngreso) => ({
  id_compra: linea.idIngreso,
  id_producto: linea.idArticulo,
  nombre: linea.nombre,
  sku: linea.sku,
  cantidad: linea.cantidad,
  costo: linea.costo,
  costo_total: costoLinea(linea),
  nota: linea.nota,
})

export const costoLinea = ({ cantidad, costo }: Pick<LineaIngreso, 'cantidad' | 'costo'>) =>
  redondear2(cantidad * costo)

/** Costs are kept to the ten-thousandth: a peso apart from the paper is rounding, and the paper is what will be paid. */
export function porPagar(
  costo: number,
  { porPagar = 1, totalDocumento = 0 }: Pick<VinculoPrecarga, 'porPagar' | 'totalDocumento'> = {},
): number {
  const debido = redondear2(costo * porPagar)
  return Math.abs(debido - totalDocumento) <= 1 ? totalDocumento : debido
}

/** What a receipt comes to. */
export const sumarLineas = (lineas: readonly Pick<LineaIngreso, 'cantidad' | 'costo'>[]) => ({
  totalPiezas: redondear3(lineas.reduce((suma, { cantidad }) => suma + cantidad, 0)),
  totalCosto: redondear2(lineas.reduce((suma, linea) => suma + costoLinea(linea), 0)),
})
