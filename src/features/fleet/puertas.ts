/** What other features may use of the fleet. */
export { apagarGps, gpsDesactivado } from './tracking/gpsApagado'
