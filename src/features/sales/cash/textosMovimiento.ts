import { esGasto } from '#business/drawer/categoriasGasto'
import type { ImportesCaja, MovimientoCaja } from '#business/drawer/MovimientoCaja'
import { formatearDinero } from '#ui/text/formato'
import { hayDinero } from './renglonesCaja'

type QueFue = Pick<MovimientoCaja, 'tipo' | 'categoria' | 'concepto' | 'efectivo'>

/** What it was, and what more there is to say of it. */
export function textosDe({ tipo, categoria, concepto, efectivo }: QueFue): [titulo: string, detalle: string] {
  if (tipo === 'entrega') return ['Entrega', concepto]
  if (tipo === 'entrada') {
    const entrada = hayDinero(efectivo) ? 'Entrada de efectivo' : 'Entrada'
    return [categoria === 'Anticipos' ? 'Anticipo' : entrada, concepto]
  }
  if (tipo === 'salida')
    return [
      `${esGasto(categoria) ? 'Gasto · ' : ''}${categoria || concepto}`,
      concepto === categoria ? '' : concepto,
    ]
  return [concepto, '']
}

type Formas = readonly (readonly [forma: string, monto: number])[]

/** `deContado`: its sale was on credit only until the customer's balance had paid that part. */
export const formasDe = (
  { efectivo, tarjeta, transferencia, credito }: Omit<ImportesCaja, 'saldoFavor' | 'anticipo'>,
  { deContado = false } = {},
) =>
  (
    [
      ['efectivo', efectivo],
      ['tarjeta', tarjeta],
      ['transferencia', transferencia],
      [deContado ? 'saldo a favor' : 'crédito', credito],
    ] as const
  ).filter(([, monto]) => hayDinero(monto))

/** Among movements of a drawer only what isn't cash alone has to say how it was paid. */
export function textoFormas(formas: Formas): string {
  if (formas.length > 1)
    return formas.map(([forma, monto]) => `${forma} ${formatearDinero(monto)}`).join(', ')
  const [forma = ''] = formas[0] ?? []
  return forma === 'efectivo' ? '' : forma
}
