/*
 * Wording and colour tones for a vehicle's body type, condition and odometer.
 */
import type { CARROCERIAS, CONDICIONES, Unidad } from '../ListaUnidades'

export const NOMBRES_CARROCERIA: Record<(typeof CARROCERIAS)[number], string> = {
  HATCH: 'Hatchback',
  SEDAN: 'Sedán',
  SUV: 'SUV',
  PICKUP: 'Pickup',
  VAN: 'Van',
  CAMION: 'Camión',
  MOTO: 'Moto',
  OTRO: 'Otro',
}

export const NOMBRES_CONDICION: Record<(typeof CONDICIONES)[number], string> = {
  EXCELENTE: 'Excelente',
  BUENO: 'Bueno',
  REGULAR: 'Regular',
  MALO: 'Malo',
  FUERA_SERVICIO: 'Fuera de servicio',
}

/**
 * EXCELENTE and BUENO, and whatever else isn't named here, end as 'exito'.
 */
export const tonoCondicion = ({ condicion }: Unidad) =>
  condicion === 'REGULAR'
    ? 'aviso'
    : condicion === 'MALO' || condicion === 'FUERA_SERVICIO'
      ? 'error'
      : 'exito'

/**
 * Rounded to one decimal at most: 12345.67 becomes "12,345.7 km", and 500 stays "500 km".
 */
export const textoKm = (km: number): string =>
  `${km.toLocaleString('es-MX', { maximumFractionDigits: 1 })} km`
