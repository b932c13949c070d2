import type { CambioDocumento } from '#business/document/CambioDocumento'
import { redondear2 } from '#data/database/valores'
import { formatearDinero, leerDinero } from '#ui/text/formato'
import type { AcuerdoVenta, InstantaneaVenta } from './InstantaneaVenta'

/** How it stands in the record once somebody has agreed to it. */
export const textoDescuento = (descuento: number, total: number): string =>
  `Descuento de ${formatearDinero(descuento)} en ${formatearDinero(total + descuento)}`

interface ConTotal {
  readonly venta: InstantaneaVenta
  readonly total: number
}

/** How much may be taken off it without asking: its seller needed nobody, or somebody agreed. */
function descuentoAcordado({ venta, total }: ConTotal): number {
  const { acuerdo, autorizaciones, descuentoOpcional } = venta
  const descuento = leerDinero(descuentoOpcional) ?? 0
  const dicho = textoDescuento(descuento, total)
  return Math.max(acuerdo?.descuento ?? 0, autorizaciones.some(({ que }) => que === dicho) ? descuento : 0)
}

/** What was agreed for several documents holds for the one that they become, and for no more than that. */
export function unirAcuerdos(
  ventas: readonly ConTotal[],
): Pick<InstantaneaVenta, 'acuerdo' | 'autorizaciones'> {
  const acuerdos = ventas.flatMap(({ venta }) => venta.acuerdo ?? [])
  const descuento = redondear2(ventas.reduce((suma, una) => suma + descuentoAcordado(una), 0))
  const acuerdo: AcuerdoVenta = {
    lineas: acuerdos.flatMap(({ lineas }) => lineas),
    sinIva: acuerdos.some(({ sinIva }) => sinIva),
    descuento,
  }
  const autorizaciones = new Map<string, CambioDocumento>()
  for (const hecha of ventas.flatMap(({ venta }) => venta.autorizaciones)) {
    const { monto } = autorizaciones.get(hecha.que) ?? {}
    autorizaciones.set(hecha.que, monto && hecha.monto ? { ...hecha, monto: monto + hecha.monto } : hecha)
  }
  return {
    autorizaciones: [...autorizaciones.values()],
    acuerdo: acuerdos.length > 0 || descuento > 0 ? acuerdo : undefined,
  }
}
