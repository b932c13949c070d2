import { fechaDeUuid } from '#data/database/ids'
import { redondear2 } from '#data/database/valores'
import { fechaIso } from '#ui/text/formato'
import type { ResumenVenta } from './DocumentoVenta'

/** The local day on which a sale got the lines that it has now. */
export const diaDeLineas = ({ edicion, yaVendido, fechaDocumento }: ResumenVenta): string =>
  fechaIso(edicion && yaVendido ? fechaDeUuid(edicion) : fechaDocumento)

/**
 * What a sale sold on each day: what a credit sale has grown by counts on the day when it was added. What the notes that were
 * joined into it had sold counts with them.
 */
export function vendidoPorDia(venta: ResumenVenta): ReadonlyMap<string, number> {
  const { total, yaVendido = [] } = venta
  const dias = new Map<string, number>()
  const anotar = (dia: string, monto: number) => dias.set(dia, redondear2((dias.get(dia) ?? 0) + monto))
  anotar(
    diaDeLineas(venta),
    yaVendido.reduce((suma, { pagado }) => suma - pagado, total),
  )
  for (const { dia, pagado } of yaVendido) if (dia) anotar(dia, pagado)
  return dias
}
