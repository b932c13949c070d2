import type { Articulo } from '#business/article/Articulo'
import { folioDeUuid } from '#data/database/ids'
import { redondear3 } from '#data/database/valores'
import { columna, type RegistroDe } from '#data/records/columna'

/** ABIERTO: lines can be added and changed. */
const ESTADOS_PEDIDO = ['ABIERTO', 'COMPLETADO', 'CANCELADO'] as const
export type EstadoPedidoProveedor = (typeof ESTADOS_PEDIDO)[number]

/** An order is a purchase that hasn't arrived: its lines count for no stock. */
const ESTADO_FILA: Record<EstadoPedidoProveedor, string> = {
  ABIERTO: 'pedido',
  COMPLETADO: 'pedido_completado',
  CANCELADO: 'pedido_cancelado',
}

export const COLUMNAS_PEDIDO = {
  idPedido: columna.numeroPropio(),
  titulo: columna.texto('folio'),
  notas: columna.texto('nota'),
  estado: {
    leer: (valor: unknown) => ESTADOS_PEDIDO.find(estado => ESTADO_FILA[estado] === valor) ?? 'ABIERTO',
    escribir: (estado: EstadoPedidoProveedor) => ESTADO_FILA[estado],
  },
  creadoEn: columna.fecha('fecha_compra'),
}

/** What is to be bought, from however many suppliers. */
export type PedidoProveedor = RegistroDe<typeof COLUMNAS_PEDIDO>

export const COLUMNAS_LINEA = {
  /** UUIDs; without a supplier it is empty. */
  idPedido: columna.referencia('id_compra'),
  idArticulo: columna.referencia('id_producto'),
  /** UUID of the size or colour that is wanted. */
  idVariante: columna.referencia('id_variante'),
  idProveedor: columna.referencia('id_proveedor'),
  /** As he was called when it was ordered from him. */
  nombreProveedor: columna.texto('nombre_proveedor'),
  /** As the product was called then, for when it is gone. */
  nombre: columna.texto(),
  sku: columna.texto(),
  cantidad: columna.numero(),
  /** Of one piece; missing where nobody knows it. */
  costoUnitario: columna.numeroOpcional('costo'),
  /** Ordered or received: ticked off. */
  marcado: columna.siNo(),
  /** How much of it has come; the row only holds what was counted before each receipt told it, see `LlegadaPedido`. */
  recibida: { ...columna.numero('cantidad_recibida'), escribir: undefined },
}

export type LineaPedido = RegistroDe<typeof COLUMNAS_LINEA>

/** How much of it is still to come, to the gram: 800 g that came as 100 and 700 are all of them. */
export const porLlegar = ({ cantidad, recibida }: LineaPedido): number =>
  redondear3(Math.max(0, cantidad - recibida))

/** What people call it. */
export const nombrePedido = ({ titulo, idUuid }: PedidoProveedor): string =>
  titulo.trim() || `Pedido #${folioDeUuid(idUuid)}`

/** Something to be ordered. */
export interface EntradaPedido {
  readonly articulo: Articulo
  /** UUID of the size or colour; without it the line doesn't say yet. */
  readonly idVariante?: string
  readonly cantidad: number
}
