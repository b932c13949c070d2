import { redondear2 } from '#data/database/valores'
import { formatearDinero } from '#ui/text/formato'

/** How the shop stands with a supplier. Below 0 he owes us: goods that were paid for went back, or were paid twice. */
export const textoSaldo = (deuda: number): string =>
  deuda > 0
    ? `Debes ${formatearDinero(deuda)}`
    : deuda < 0
      ? `Te debe ${formatearDinero(-deuda)}`
      : 'Sin deuda'

/** What becomes of a debt when a purchase on credit is taken back, of which some may have been paid. */
export function textoSinCompra(nombre: string, deuda: number, comprado: number): string {
  const queda = redondear2(deuda - comprado)
  if (queda > 0) return `Debes ${formatearDinero(deuda)} a ${nombre}: quedan ${formatearDinero(queda)}.`
  const yaNo = deuda > 0 ? `Ya no debes ${formatearDinero(deuda)} a ${nombre}.` : ''
  const aFavor = queda < 0 ? `${nombre} te queda a deber ${formatearDinero(-queda)}.` : ''
  return [yaNo, aFavor].filter(Boolean).join('\n')
}
