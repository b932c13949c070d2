/** What other features may ask of auto parts, beside the lists in this folder. */
export { BusquedaVehiculo } from './vehicles/BusquedaVehiculo'
export { ChipVehiculoVenta } from './vehicles/ChipVehiculoVenta'
export type { ResultadoFitPieza } from './vehicles/FitVehiculo'
export { MarcaFit } from './vehicles/MarcaFit'
export { PistasVehiculo } from './vehicles/PistasVehiculo'
