/** What other features may ask of the till. */
import { buscarOpcional, obtener, registrar } from '#registry'
import { ControladorVenta } from './ControladorVenta'

/** The shop's own till, with its open documents. */
export const obtenerControladorVenta = (): ControladorVenta =>
  obtener('ControladorVenta', () => new ControladorVenta())

/** A till apart, for a work sheet or another page; it keeps no drafts. */
export const crearControladorEtiquetado = (etiqueta: string): ControladorVenta =>
  buscarOpcional('ControladorVenta', etiqueta) ??
  registrar('ControladorVenta', new ControladorVenta({ propia: false }), { etiqueta })
