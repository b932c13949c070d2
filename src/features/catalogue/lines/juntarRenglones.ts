import { redondear3 } from '#data/database/valores'
import type { Renglon } from './Renglon'

/** One line for each product: what is there already becomes more and stays what it was otherwise, the rest follows it. */
export function juntarRenglones<R extends Renglon>(lineas: readonly R[], nuevas: readonly R[]): readonly R[] {
  const juntas = [...lineas]
  for (const nueva of nuevas) {
    const lugar = juntas.findIndex(({ articulo }) => articulo === nueva.articulo)
    const igual = juntas[lugar]
    if (igual) juntas[lugar] = { ...igual, cantidad: redondear3(igual.cantidad + nueva.cantidad) }
    else juntas.push(nueva)
  }
  return juntas
}
