/** What other features may ask of the till. */
import { obtener } from '#registry'
import { ControladorVenta } from './ControladorVenta'

/** The shop's own till, with its open documents. */
export const obtenerControladorVenta = (): ControladorVenta =>
  obtener('ControladorVenta', () => new ControladorVenta())
