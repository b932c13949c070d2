import { vistaPerezosa } from '#ui/vistaPerezosa'

/** What other features may ask of auto parts, beside the lists in this folder. */
export { BusquedaVehiculo } from './vehicles/BusquedaVehiculo'
export { ChipVehiculoVenta } from './vehicles/ChipVehiculoVenta'
export { textoFitPieza } from './vehicles/FitVehiculo'
export { MarcaFit } from './vehicles/MarcaFit'
export { PistasVehiculo } from './vehicles/PistasVehiculo'

/** A part's sheet, in the form of its article … */
export const SeccionFicha = vistaPerezosa(async () => (await import('./sheet/SeccionFicha')).SeccionFicha)
/** … and on its page, and beside the list. */
export const TarjetaFichaRefaccion = vistaPerezosa(
  async () => (await import('./sheet/TarjetaFichaRefaccion')).TarjetaFichaRefaccion,
)
export { hallarVehiculo } from './vehicles/leerIntencion'
