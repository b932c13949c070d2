import { leerCantidad, leerObjeto, leerTexto } from '#data/database/valores'
import { formatearDinero } from '#ui/text/formato'

/** The record that ends with a sale, such as a layaway, and what was paid on it before. */
export interface EncargoVenta {
  /** Its kind, see `encargoConVenta`. */
  readonly tipo: string
  /** UUID. */
  readonly id: string
  /** "Apartado A-12", for whoever reads the till or the ticket. */
  readonly titulo: string
  readonly anticipo: number
}

export function leerEncargo(valor: unknown): { encargo?: EncargoVenta } {
  const { tipo, id, titulo, anticipo } = leerObjeto(valor)
  if (typeof tipo !== 'string' || typeof id !== 'string') return {}
  return { encargo: { tipo, id, titulo: leerTexto(titulo), anticipo: leerCantidad(anticipo) } }
}

/** What was paid before the sale: no drawer hears of it when it is sold. */
export const anticipoDe = ({ encargo }: { readonly encargo?: EncargoVenta }): number => encargo?.anticipo ?? 0

/** "Anticipo · Apartado A-12", as bills name it. */
export const nombrarAnticipo = ({ titulo }: EncargoVenta): string => `Anticipo · ${titulo}`

/** What the bill says below its total; nothing where nothing was paid before. */
export function renglonesAnticipo(
  venta: { readonly encargo?: EncargoVenta; readonly total: number },
  resto = 'Resto',
): [etiqueta: string, importe: string][] {
  const { encargo, total } = venta
  if (!encargo?.anticipo) return []
  return [
    [nombrarAnticipo(encargo), formatearDinero(-encargo.anticipo)],
    [resto, formatearDinero(total - encargo.anticipo)],
  ]
}
