import type { Cambio } from './ListaCambios'

/** What his card is to get of the money that goes back. */
export const devueltoATarjeta = ({ devuelto }: Pick<Cambio, 'devuelto'>): number =>
  devuelto.find(({ forma }) => forma === 'TARJETA')?.monto ?? 0
