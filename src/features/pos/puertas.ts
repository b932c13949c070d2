/** What other features may ask of the till. */
import { obtener } from '#registry'
import type { PorCobrar } from './abrirEncargo'
import { ControladorVenta } from './ControladorVenta'

/** The shop's own till, with its open documents. */
export const obtenerControladorVenta = (): ControladorVenta =>
  obtener('ControladorVenta', () => new ControladorVenta())

/** Opens the till with the sale that ends a record: a layaway, an order, a work sheet. What was paid on it before counts. */
export const cobrarEncargo = async (porCobrar: PorCobrar): Promise<void> =>
  (await import('./abrirEncargo')).abrirEncargo(porCobrar)
