import { paginaLista } from '#nav/routes/lugares'

/** Whether this business keeps supplier orders. */
export const seHacenPedidos = (): boolean => paginaLista('/pedidos-proveedor')
