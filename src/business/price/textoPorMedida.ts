import { formatearDinero } from '#ui/text/formato'
import { medidaDePrecio } from '../article/claveDeMedida'

/** "$220.00/kg": a price that isn't that of a piece says of what. */
export function textoPorMedida(pagado: number, articulo: { readonly unidadMedida: string }): string {
  const medida = medidaDePrecio(articulo)
  return medida ? `${formatearDinero(pagado)}/${medida}` : formatearDinero(pagado)
}
