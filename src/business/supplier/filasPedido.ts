import { leerTexto } from '#data/database/valores'

type Fila = Readonly<Record<string, unknown>>

/** Whether a row of "compras" is an order, and no receipt. */
export const esPedido = ({ estado }: Fila): boolean => /^pedido/.test(leerTexto(estado))

/** Whether a row of "compra_detalle" belongs to an order. */
export const esLineaDePedido = (fila: Fila): boolean => 'marcado' in fila
