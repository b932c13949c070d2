import { leerBandera, leerFechaFlexible, leerRealFlexible, leerTexto } from '#data/database/valores'

/** ABIERTO: lines can be added and changed. */
export const ESTADOS_PEDIDO = ['ABIERTO', 'COMPLETADO', 'CANCELADO'] as const
export type EstadoPedidoProveedor = (typeof ESTADOS_PEDIDO)[number]

/** What is to be bought, from however many suppliers. */
export interface PedidoProveedor {
  readonly idUuid: string
  /** Its number for life. */
  readonly idPedido: number
  readonly titulo: string
  readonly notas: string
  readonly estado: EstadoPedidoProveedor
  readonly creadoEn?: Date
}

export interface LineaPedido {
  readonly idUuid: string
  /** UUIDs; without a supplier it is empty. */
  readonly idPedido: string
  readonly idArticulo: string
  readonly idProveedor: string
  /** As the product was called then, for when it is gone. */
  readonly nombre: string
  readonly sku: string
  readonly cantidad: number
  /** Of one piece; missing where nobody knows it. */
  readonly costoUnitario?: number
  /** Ordered or received: ticked off. */
  readonly marcado: boolean
  /** How much of it has come. */
  readonly recibida: number
}

type Fila = Readonly<Record<string, unknown>>

/** An order is a purchase that hasn't arrived: its lines count for no stock. */
const ESTADO_FILA: Record<EstadoPedidoProveedor, string> = {
  ABIERTO: 'pedido',
  COMPLETADO: 'pedido_completado',
  CANCELADO: 'pedido_cancelado',
}

/** Whether a row of "compras" is an order, and no receipt. */
export const esPedido = ({ estado }: Fila): boolean => /^pedido/.test(leerTexto(estado))

export const pedidoDesdeFila = (fila: Fila, idPedido: number): PedidoProveedor => ({
  idUuid: leerTexto(fila.id),
  idPedido,
  titulo: leerTexto(fila.folio),
  notas: leerTexto(fila.nota),
  estado: ESTADOS_PEDIDO.find(estado => ESTADO_FILA[estado] === fila.estado) ?? 'ABIERTO',
  creadoEn: leerFechaFlexible(fila.fecha_compra),
})

export const pedidoAFila = ({ titulo, notas, estado, creadoEn }: PedidoProveedor) => ({
  folio: titulo,
  nota: notas,
  estado: ESTADO_FILA[estado],
  fecha_compra: creadoEn?.toISOString(),
})

export const lineaDesdeFila = (fila: Fila): LineaPedido => ({
  idUuid: leerTexto(fila.id),
  idPedido: leerTexto(fila.id_compra),
  idArticulo: leerTexto(fila.id_producto),
  idProveedor: leerTexto(fila.id_proveedor),
  nombre: leerTexto(fila.nombre),
  sku: leerTexto(fila.sku),
  cantidad: leerRealFlexible(fila.cantidad) ?? 0,
  costoUnitario: leerRealFlexible(fila.costo),
  marcado: leerBandera(fila.marcado),
  recibida: leerRealFlexible(fila.cantidad_recibida) ?? 0,
})

/** Whether a row of "compra_detalle" belongs to an order. */
export const esLineaDePedido = (fila: Fila): boolean => 'marcado' in fila

export const lineaAFila = (linea: LineaPedido) => ({
  id_compra: linea.idPedido,
  id_producto: linea.idArticulo,
  id_proveedor: linea.idProveedor || null,
  nombre: linea.nombre,
  sku: linea.sku,
  cantidad: linea.cantidad,
  costo: linea.costoUnitario ?? null,
  marcado: linea.marcado,
  cantidad_recibida: linea.recibida || null,
})

/** How much of it is still to come. */
export const porLlegar = ({ cantidad, recibida }: LineaPedido): number => Math.max(0, cantidad - recibida)

/** What people call it. */
export const nombrePedido = ({ titulo, idPedido }: PedidoProveedor): string =>
  titulo.trim() || `Pedido #${idPedido}`
