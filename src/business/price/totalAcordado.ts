import { buscar } from '#registry'
import { calcularTotales, IVA_GENERAL } from '../document/totales'
import { netoDeLista, precioSinIva, tasaPropia } from './precioConIva'

interface Acordada {
  /** UUID of the product; the catalogue may lack it. */
  readonly articulo?: string
  readonly cantidad: number
  /** What the customer pays for one. */
  readonly precio: number
}

/** What the till will ask for what was agreed: it rounds the whole ticket, not each line of 0.335 kg. */
export const totalAcordado = (lineas: readonly Acordada[]): number =>
  calcularTotales(
    lineas.map(({ articulo: uuid, cantidad, precio }) => {
      const articulo = uuid ? buscar('ListaArticulos').porUuid(uuid) : undefined
      const neto = precioSinIva(precio)
      return articulo
        ? { cantidad, precioUnitario: netoDeLista(neto, articulo), tasaIva: tasaPropia(articulo) }
        : { cantidad, precioUnitario: neto }
    }),
    { aplicaIva: true, tasaIva: IVA_GENERAL },
  ).total
