/** All that a till of the month needs, in modules of its own. */
export { fechaDeUuid, nuevoUuid } from '#data/database/ids'
export { revisarLibro } from '#data/ledger/revisarLibro'
export { leerEstadoResultados } from '#features/reports/income/estadoResultados'
export { leerCuentas } from '../leerCuentas'
export { actos } from './actos'
export { compararLibreta } from './compararLibreta'
export { abrirPuesto } from './Puesto'
