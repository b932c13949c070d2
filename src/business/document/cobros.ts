import { redondear2 } from '#data/database/valores'
import { formatearDinero } from '#ui/text/formato'
import { esCredito, fiado, normalizarFormaPago, type ResumenVenta } from './DocumentoVenta'
import { anticipoDe } from './EncargoVenta'
import type { PartePago } from './FormaPagoElegida'

/** In the drawer, or on its way to the bank. */
export type FormaCobro = 'EFECTIVO' | 'TARJETA' | 'TRANSFERENCIA'

/** Under which column the cloud keeps each part of a mixed sale. */
export const COLUMNAS_PAGO: readonly [forma: FormaCobro, columna: string][] = [
  ['EFECTIVO', 'pago_efectivo'],
  ['TARJETA', 'pago_tarjeta'],
  ['TRANSFERENCIA', 'pago_transferencia'],
]

/** "TARJETA_DEBITO" is a card, a deposit is a transfer, and what isn't known is cash. */
export function formaDeCobro(texto: string): FormaCobro {
  const forma = texto.trim().toUpperCase()
  if (forma.startsWith('TARJETA')) return 'TARJETA'
  return forma === 'TRANSFERENCIA' || forma === 'DEPOSITO' ? 'TRANSFERENCIA' : 'EFECTIVO'
}

export const sumarPartes = (partes: readonly PartePago[], forma: FormaCobro): number =>
  redondear2(
    partes.reduce(
      (suma, { tipoCobro, monto }) => (formaDeCobro(tipoCobro) === forma ? suma + monto : suma),
      0,
    ),
  )

/**
 * "MIXTO: efectivo $100.00 · tarjeta $82.00", any other form by its word; "Anticipo $600.00 · tarjeta $600.00" after a deposit. What a
 * cash sale left on his account he owes, or had paid for before.
 */
export function textoFormaPago(venta: ResumenVenta): string {
  const { formaPago, partes } = venta
  const anticipo = anticipoDe(venta)
  const aCuenta = esCredito(venta) ? 0 : fiado(venta)
  if (!partes && !anticipo && !aCuenta) return formaPago
  const montos = COLUMNAS_PAGO.map(([forma]) => [forma.toLowerCase(), cobradoEn(venta, forma)] as const)
  const fiados = [
    ['a su cuenta', aCuenta],
    ['a crédito', aCuenta ? 0 : anticipo && fiado(venta)],
  ] as const
  const textos = [...montos, ...fiados].flatMap(([nombre, monto]) =>
    monto > 0 ? `${nombre} ${formatearDinero(monto)}` : [],
  )
  if (anticipo) return [`Anticipo ${formatearDinero(anticipo)}`, ...textos].join(' · ')
  return textos.length > 0 ? `${formaPago}: ${textos.join(' · ')}` : formaPago
}

/** What was paid at once in that form. */
export function cobradoEn(venta: ResumenVenta, forma: FormaCobro): number {
  if (venta.partes) return sumarPartes(venta.partes, forma)
  const suya = formaDeCobro(normalizarFormaPago(venta.formaPago))
  return suya === forma ? redondear2(venta.total - fiado(venta) - anticipoDe(venta)) : 0
}
