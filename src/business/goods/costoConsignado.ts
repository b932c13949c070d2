import { redondear4 } from '#data/database/valores'
import { buscar, buscarOpcional } from '#registry'
import { netoDeLista } from '../price/precioConIva'
import { type Consignacion, obtenerConsignaciones } from './ListaConsignaciones'
import type { Lote } from './Lote'

/** What one of a batch costs the shop is what its producer gets: the commission is what it earns by it. */
export function costoConsignado(
  { articulo: uuid, variante }: Pick<Lote, 'articulo' | 'variante'>,
  { comision }: Pick<Consignacion, 'comision'>,
): number | undefined {
  const articulo = buscar('ListaArticulos').porUuid(uuid)
  const precio = buscarOpcional('ListaVariantes')?.porUuid(variante)?.precio || articulo?.precioVenta
  return articulo && precio ? redondear4(netoDeLista(precio, articulo) * (1 - comision / 100)) : undefined
}

/** To whom it belongs, where that isn't the shop. */
export const consignacionDe = ({ idConsignacion }: Pick<Lote, 'idConsignacion'>): Consignacion | undefined =>
  idConsignacion ? obtenerConsignaciones().porUuid(idConsignacion) : undefined

/** What is sold for another price than on the day when it came costs the shop something else, too. */
export function conCostoDeHoy(lote: Lote): Lote {
  const suya = consignacionDe(lote)
  const costoUnitario = suya && costoConsignado(lote, suya)
  return costoUnitario === undefined ? lote : { ...lote, costoUnitario }
}
