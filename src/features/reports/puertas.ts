/** What other features may ask of the reports: the same figures, whoever shows them. */
export { leerEstadoResultados } from './income/estadoResultados'
export { enExistencia, porCobrar, porPagar, porPagarAOtros } from './menu/resumenNegocio'
export { deQuien, losMasVendidos } from './top-sellers/articulosMasVendidos'
