import { redondear2 } from '#data/database/valores'
import type { LineaCambio } from './ListaCambios'

const importe = (linea?: Pick<LineaCambio, 'precio' | 'cantidad'>) =>
  linea ? redondear2(linea.precio * linea.cantidad) : 0

/** Above 0 the customer owes it, below 0 the shop does. */
export const diferenciaDe = (
  entra?: Pick<LineaCambio, 'precio' | 'cantidad'>,
  sale?: Pick<LineaCambio, 'precio' | 'cantidad'>,
): number => redondear2(importe(sale) - importe(entra))
