import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import type { IndiceRefacciones } from './IndiceRefacciones'
import type { AplicacionVehicular } from './registrosRefacciones'

type EstadoFitPieza = 'compatible' | 'revisarNotas' | 'universal'

const mismaPosicion = (a: AplicacionVehicular, vehiculo: VehiculoVenta) =>
  !vehiculo.posicion || !a.posicion || a.posicion === vehiculo.posicion

/** Does the part fit the vehicle? Nothing when nobody knows. Missing years are the vehicle's own. */
export function evaluarFitPieza(
  idArticulo: number,
  vehiculo: VehiculoVenta,
  indice: IndiceRefacciones,
): EstadoFitPieza | undefined {
  if (indice.fichas.get(idArticulo)?.es_universal) return 'universal'
  if (!vehiculo.idVehiculo.trim()) return undefined
  const propio = indice.vehiculos.get(vehiculo.idVehiculo)
  const { anio } = vehiculo
  const sirven = indice.aplicacionesDe(idArticulo).filter(a => {
    const [desde, hasta] = [
      a.anioDesde ?? propio?.anioDesde ?? 1950,
      a.anioHasta ?? propio?.anioHasta ?? 2100,
    ]
    const enAnio = anio === undefined || (anio >= desde && anio <= hasta)
    return a.idVehiculo === vehiculo.idVehiculo && enAnio && mismaPosicion(a, vehiculo)
  })
  if (sirven.length === 0) return undefined
  return sirven.some(a => a.notas.trim()) ? 'revisarNotas' : 'compatible'
}

/** The filter of the list is kinder: missing years exclude nothing. */
export function admiteVehiculo(
  idArticulo: number,
  vehiculo: VehiculoVenta,
  indice: IndiceRefacciones,
): boolean {
  if (!vehiculo.idVehiculo.trim() || indice.fichas.get(idArticulo)?.es_universal) return true
  const { anio } = vehiculo
  return indice.aplicacionesDe(idArticulo).some(a => {
    const enAnio = anio === undefined || !((a.anioDesde ?? anio) > anio || (a.anioHasta ?? anio) < anio)
    return a.idVehiculo === vehiculo.idVehiculo && enAnio && mismaPosicion(a, vehiculo)
  })
}
