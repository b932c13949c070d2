import type { Articulo } from '#business/article/Articulo'
import type { Lote } from '#business/goods/Lote'
import { elegirOpcion } from '#ui/dialogs/dialogos'
import { fechaCorta, formatearCantidad } from '#ui/text/formato'
import { caducidadDe } from './frescura'

/** Batches have no other name than the day on which they came, and their last one. */
export function nombreDeLote(lote: Lote, { vidaUtilDias }: Pick<Articulo, 'vidaUtilDias'>): string {
  const caduca = caducidadDe(lote, vidaUtilDias)
  const llego = `llegó ${fechaCorta(lote.fechaEntrada)}`
  return caduca ? `Caduca ${fechaCorta(caduca)}, ${llego}` : `${llego[0]!.toUpperCase()}${llego.slice(1)}`
}

/** Out of which batch goods go, where somebody holds them in his hands. */
export const elegirLote = (articulo: Articulo, lotes: readonly Lote[]): Promise<Lote | undefined> =>
  elegirOpcion(
    `¿De qué lote? · ${articulo.nombre}`,
    lotes.map(lote => ({
      valor: lote,
      etiqueta: nombreDeLote(lote, articulo),
      detalle: [`Quedan ${formatearCantidad(lote.existencia)}`, lote.calidad].filter(Boolean).join(' · '),
    })),
  )
