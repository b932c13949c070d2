/*
 * Judges whether an article goes on a customer's vehicle by matching its recorded applications on
 * vehicle, year and position.
 */
import type { Articulo } from '#business/article/Articulo'
import type { VehiculoVenta } from '#business/document/VehiculoVenta'
import type { IndiceRefacciones } from './IndiceRefacciones'
import type { AplicacionVehicular } from './registrosRefacciones'

type EstadoFitPieza = 'compatible' | 'revisarNotas' | 'universal'

/**
 * A vehicle with no position set takes a part for any position.
 */
const mismaPosicion = ({ posicion }: AplicacionVehicular, vehiculo: VehiculoVenta) =>
  !vehiculo.posicion || posicion === 'unica' || posicion === vehiculo.posicion

/** Does the part fit the vehicle? Nothing when nobody knows. Missing years are the vehicle's own. */
export function evaluarFitPieza(
  articulo: Articulo,
  vehiculo: VehiculoVenta,
  indice: IndiceRefacciones,
): EstadoFitPieza | undefined {
  // Asked first, so a universal part needs no vehicle.
  if (indice.fichaDe(articulo)?.es_universal) return 'universal'
  if (!vehiculo.idVehiculo) return undefined
  const propio = indice.vehiculos.porUuid(vehiculo.idVehiculo)
  const { anio } = vehiculo
  const sirven = indice.aplicacionesDe(articulo).filter(a => {
    // Each bound falls back by itself: an application from 2005 with no end, on a vehicle recorded
    // until 2017, holds for 2005 to 2017.
    const [desde, hasta] = [
      a.anioDesde ?? propio?.anioDesde ?? 1950,
      a.anioHasta ?? propio?.anioHasta ?? 2100,
    ]
    const enAnio = anio === undefined || (anio >= desde && anio <= hasta)
    return a.idVehiculo === vehiculo.idVehiculo && enAnio && mismaPosicion(a, vehiculo)
  })
  if (sirven.length === 0) return undefined
  // One matching application with notes is enough to ask for a look at them.
  return sirven.some(a => a.notas) ? 'revisarNotas' : 'compatible'
}
