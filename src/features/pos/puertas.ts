/** What other features may ask of the till. */
import { obtener } from '#registry'
import type { PorCobrar } from './abrirEncargo'
import { ControladorVenta } from './ControladorVenta'
import type { cobrarConcepto as cobrar } from './cobrarConcepto'
import type { CotizacionPorCobrar } from './cobrarCotizacion'
import type { cotizar } from './cotizar'

export { avisarCobrado } from './avisarCobrado'

/** The shop's own till, with its open documents. */
export const obtenerControladorVenta = (): ControladorVenta =>
  obtener('ControladorVenta', () => new ControladorVenta())

/** Opens the till with the sale that ends a record: a layaway, an order, a work sheet. What was paid on it before counts. */
export const cobrarEncargo = async (porCobrar: PorCobrar): Promise<void> =>
  (await import('./abrirEncargo')).abrirEncargo(porCobrar)

/** Opens the till with a quote whose sale ends a record. */
export const cobrarCotizacion = async (porCobrar: CotizacionPorCobrar): Promise<void> =>
  (await import('./cobrarCotizacion')).cobrarCotizacion(porCobrar)

/** Charges one thing that isn't in the catalogue, beside whatever is open on the till. Tells how it was paid; nothing where it wasn't. */
export const cobrarConcepto = async (...de: Parameters<typeof cobrar>): ReturnType<typeof cobrar> =>
  (await import('./cobrarConcepto')).cobrarConcepto(...de)

/** A new quote with these lines, beside whatever is open on the till. */
export const cotizarLineas = async (...de: Parameters<typeof cotizar>): ReturnType<typeof cotizar> =>
  (await import('./cotizar')).cotizar(...de)
