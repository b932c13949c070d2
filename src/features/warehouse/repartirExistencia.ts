import { redondear3 } from '#data/database/valores'

/**
 * Of the change to a stock that somebody names, what came in and what is a correction: only goods above none are bought,
 * and nobody bought those that were sold before they stood in the books.
 */
export function repartirExistencia(stock: number, objetivo: number) {
  const recibidas = redondear3(Math.max(0, objetivo - Math.max(stock, 0)))
  return { recibidas, correccion: redondear3(objetivo - stock - recibidas) }
}
