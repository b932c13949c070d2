/** What other features may use of the fleet. */
export { apagarGps, gpsDesactivado } from './tracking/gpsApagado'

export const descargarRecorrido = async (): Promise<void> =>
  (await import('./gps-log/descargarRecorrido')).descargarRecorrido()
