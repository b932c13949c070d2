import { formatearDinero } from './formato'

/** What one piece costs the shop: below a peso by its ten-thousandths, or screws would come for a cent. */
export const formatearCosto = (costo: number): string =>
  formatearDinero(costo, { decimales: costo > 0 && costo < 1 && Math.round(costo * 10_000) % 100 ? 4 : 2 })
